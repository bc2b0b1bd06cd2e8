using SkiaSharp;

namespace Velmora;

/// <summary>Fills the area under a curve, whose values from 0 to 1 are scaled to the rectangle.</summary>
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

    /// <summary>Number of straight lines that approximate the curve.</summary>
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
