using SkiaSharp;

namespace Velmora;

/// <summary>Fills the ground under a curve, which runs from 0 to 1 across the rectangle and up its height.</summary>
public sealed class UICurve : Shape
{
    public UICurve() => Outline = Area;

    public Curve Curve
    {
        get;
        set
        {
            field = value;
            Redraw();
        }
    } = new();

    /// <summary>Straight pieces that the curve is drawn with.</summary>
    public int Divisions
    {
        get;
        set
        {
            field = value;
            Redraw();
        }
    } = 100;

    private SKPath Area(float width, float height)
    {
        using var path = new SKPathBuilder();
        if (Divisions < 1)
            return path.Detach();
        path.MoveTo(0, height);
        for (var i = 0; i <= Divisions; i++)
        {
            var time = (float)i / Divisions;
            path.LineTo(time * width, height * (1 - Curve.At(time)));
        }
        path.LineTo(width, height);
        path.Close();
        return path.Detach();
    }
}
