/*
 * Paints a landscape from a single tone, back to front: gradient sky, rays, stars, clouds, then
 * the far and the near hill. Shapes are stored as shares of the area, and Paint multiplies them by
 * the current width and height, so the scene fits any size. The tone can change later and then
 * asks for a repaint, while the raising of the hills is fixed at creation.
 */
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>A background with clear sky over two hills, in a game's colour.</summary>
public sealed class Scenery : PaintedGraphic
{
    /// <summary>
    /// Outlines in shares of width and height. They reach down to 1.3, so hills raised by up to 0.3
    /// still cover the lower edge: 1.3 - 0.3 = 1.
    /// </summary>
    private const string FarHill = "M0 .83C.14 .74 .3 .76 .46 .83 .62 .9 .82 .82 1 .76V1.3H0Z",
        NearHill = "M0 .9C.2 .83 .38 .87 .55 .89 .74 .91 .86 .87 1 .85V1.3H0Z";

    // Position as shares of the width and height, and size as a share of the height.
    private static readonly (float X, float Y, float Size)[] Clouds = [(-0.03f, 0.56f, 0.1f), (0.8f, 0.36f, 0.12f), (0.7f, 0.76f, 0.09f)];
    private static readonly SKPoint[] Stars =
    [
        new(0.1f, 0.2f),
        new(0.17f, 0.3f),
        new(0.24f, 0.2f),
        new(0.78f, 0.21f),
        new(0.91f, 0.19f),
        new(0.88f, 0.3f),
        new(0.05f, 0.42f),
        new(0.5f, 0.05f),
    ];

    private Rgba _tone = Velmora.Look.Violet;

    public Scenery() => Hits = false;

    public Rgba Tone
    {
        get => _tone;
        set
        {
            if (_tone == value)
                return;
            _tone = value;
            Repaint();
        }
    }

    /// <summary>Raises the hills by this share of the height, to have space for texts on them.</summary>
    public float Raised { get; init; }

    /// <summary>
    /// Holds both instance values that Paint reads. Its name hides the colour class here, hence the
    /// full Velmora.Look.
    /// </summary>
    protected override object Look => (typeof(Scenery), _tone, Raised);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var paint = new SKPaint { IsAntialias = true };
        var sky = new Gradient([
            new(Shapes.Dusk(_tone, 0.5f), 0),
            new(Shapes.Dusk(_tone, 0.12f), 0.62f),
            new(Rgba.Lerp(_tone, Velmora.Look.Cream, 0.3f), 1),
        ]);
        paint.Shader = sky.Down(canvas, height);
        canvas.DrawRect(0, 0, width, height, paint);
        // The paint is used again for the stars, and a shader left in place would override their
        // white.
        paint.Shader = null;
        Shapes.TentRays(canvas, width, height, 0.07f);

        paint.Color = SKColors.White.WithAlpha(190);
        foreach (var star in Stars)
            canvas.DrawCircle(star.X * width, star.Y * height, 2.4f, paint);
        foreach (var (x, y, size) in Clouds)
            Cloud(canvas, x * width, y * height, size * height);
        canvas.Save();
        // Clipped before the shift, so that the clip stays on the picture's area while the hills
        // move up.
        canvas.ClipRect(new SKRect(0, 0, width, height));
        canvas.Translate(0, -Raised * height);
        Hill(canvas, FarHill, width, height, Shapes.Dusk(_tone, 0.5f).WithAlpha(0.75f));
        Hill(canvas, NearHill, width, height, Shapes.Dusk(_tone, 0.85f));
        canvas.Restore();
    }

    // One outline for the whole cloud: separate shapes would show through each other.
    internal static void Cloud(SKCanvas canvas, float x, float y, float size)
    {
        using var puffs = new SKPathBuilder();
        // For a size of 100, the body is 310 wide and 70 high, and the larger puff rises 77 above
        // y.
        puffs.AddRoundRect(new SKRect(x, y, x + size * 3.1f, y + size * 0.7f), size * 0.35f, size * 0.35f);
        puffs.AddCircle(x + size * 1.1f, y + size * 0.02f, size * 0.52f);
        puffs.AddCircle(x + size * 1.85f, y - size * 0.05f, size * 0.72f);
        using var cloud = puffs.Detach();
        using var air = new SKPaint { Color = SKColors.White.WithAlpha(46), IsAntialias = true };
        canvas.DrawPath(cloud, air);
    }

    internal static void Hill(SKCanvas canvas, string outline, float width, float height, Rgba color)
    {
        using var hill = SKPath.ParseSvgPathData(outline);
        using var paint = new SKPaint { Color = color.ToSkColor(), IsAntialias = true };
        canvas.Save();
        // Stretches the unit outline to the area: at 200 by 100, the point (0.46, 0.83) lands on
        // (92, 83).
        canvas.Scale(width, height);
        canvas.DrawPath(hill, paint);
        canvas.Restore();
    }
}
