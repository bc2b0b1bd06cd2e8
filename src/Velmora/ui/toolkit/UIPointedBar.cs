using SkiaSharp;

namespace Velmora;

/// <summary>A bar that ends in a point at its top.</summary>
public sealed class UIPointedBar : Shape
{
    public UIPointedBar() => Outline = Bar;

    /// <summary>Width of the point divided by its height.</summary>
    public float PointAspectRatio
    {
        get;
        set
        {
            field = value;
            Redraw();
        }
    } = 1;

    private SKPath Bar(float width, float height)
    {
        var shoulder = MathF.Min(width / PointAspectRatio, height);
        using var path = new SKPathBuilder();
        path.AddPoly([new(0, height), new(0, shoulder), new(width / 2, 0), new(width, shoulder), new(width, height)], close: true);
        return path.Detach();
    }
}
