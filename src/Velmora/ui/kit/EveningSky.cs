/*
 * Paints a sunset with stars, clouds and two hills. Paint works from back to front, so each layer
 * covers the ones before it. OnStart passes the positions of the same stars to Twinkle, so the
 * painted dots and the twinkling ones coincide.
 */
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>A background with a sunset over hills, for screens where two players meet.</summary>
public sealed class EveningSky : PaintedGraphic
{
    /// <summary>
    /// Both axes are shares of the picture's size. The shapes go down to 1.3, below the lower edge,
    /// and Paint clips the rest.
    /// </summary>
    private const string FarHill = "M0 .80C.14 .70 .3 .73 .46 .80 .62 .87 .82 .79 1 .73V1.3H0Z",
        NearHill = "M0 .90C.2 .81 .38 .86 .55 .88 .74 .90 .86 .85 1 .82V1.3H0Z";

    /// <summary>
    /// Each colour belongs to the gradient stop at the same place in Paint, so both lists need the
    /// same length.
    /// </summary>
    private static readonly SKColor[] Air =
    [
        new(0x2C, 0x2A, 0x86),
        new(0x5B, 0x43, 0xAE),
        new(0xB6, 0x5B, 0xA6),
        new(0xF0, 0x8A, 0x8C),
        new(0xFF, 0xB9, 0x78),
    ];

    // Distance from the left, share of the height, size.
    private static readonly (float X, float Y, float Size)[] Stars =
    [
        (60, 0.2f, 2.5f),
        (154, 0.3f, 2),
        (248, 0.17f, 2.5f),
        (522, 0.19f, 2),
        (614, 0.15f, 2.5f),
        (708, 0.27f, 2),
        (22, 0.42f, 2),
        (732, 0.46f, 2),
    ];

    public EveningSky() => Hits = false;

    /// <summary>
    /// Inside this class the name Look means this property and not the palette, so the colours here
    /// are written out.
    /// </summary>
    protected override object Look => typeof(EveningSky);

    protected override void OnStart() => Twinkle.Over(Node, [.. Stars.Select(star => new SKPoint(star.X, star.Y * Node.Box.Height))]);

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var paint = new SKPaint { IsAntialias = true };
        paint.Shader = SKShader.CreateLinearGradient(default, new(0, height), Air, [0, 0.34f, 0.62f, 0.78f, 0.9f], SKShaderTileMode.Clamp);
        canvas.DrawRect(0, 0, width, height, paint);
        // A shader takes precedence over the paint's colour, so without this the stars would get
        // the gradient.
        paint.Shader = null;
        Shapes.TentRays(canvas, width, height);
        Shapes.Glow(canvas, width / 2, height * 0.47f, width * 0.5f, "#FFB36B", 0.35f);
        paint.Color = SKColors.White.WithAlpha(230);
        foreach (var (x, y, size) in Stars)
            canvas.DrawCircle(x, y * height, size, paint);
        canvas.Save();
        canvas.ClipRect(new SKRect(0, 0, width, height));
        Scenery.Cloud(canvas, -60, height * 0.62f, 72);
        Scenery.Cloud(canvas, width - 150, height * 0.72f, 80);
        Scenery.Hill(canvas, FarHill, width, height, "#6D3F8C");
        Scenery.Hill(canvas, NearHill, width, height, "#3A2670");
        canvas.Restore();
    }
}
