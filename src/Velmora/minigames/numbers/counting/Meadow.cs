/*
 * Paints three overlapping hills whose sizes are fractions of the area, so they scale with it.
 * Each outline runs down to the bottom edge, so the lower hills lie over the faded parts of the
 * upper ones.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Three transparent white hills in front of any background.</summary>
public sealed class Meadow : PaintedGraphic
{
    private const int Hills = 3;
    private const float First = 0.26f,
        Apart = 0.29f,
        Bend = 0.03f,
        Height = 0.052f,
        Fades = 0.26f;

    public Meadow() => Hits = false;

    protected override object Look => typeof(Meadow);

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var paint = new SKPaint { IsAntialias = true };
        canvas.ClipRect(new SKRect(0, 0, width, height));
        for (var i = 0; i < Hills; i++)
        {
            // Gives 0.26, 0.55 and 0.84 of the height.
            var y = height * (First + i * Apart);
            var bend = height * (i % 2 == 0 ? Bend : -Bend);
            var top = y - height * Height;
            // Invariant formatting keeps the decimal point in every culture; a decimal comma would
            // split a number in two in the path data.
            using var hill = SKPath.ParseSvgPathData(
                FormattableString.Invariant($"M0 {y + bend}C{width * 0.3f} {top} {width * 0.7f} {top} {width} {y - bend}V{height}H0Z")
            );
            paint.Shader = SKShader.CreateLinearGradient(
                new(0, y - height * 0.04f),
                new(0, y + height * Fades),
                [SKColors.White.WithAlpha(130), SKColors.White.WithAlpha(10)],
                SKShaderTileMode.Clamp
            );
            canvas.DrawPath(hill, paint);
        }
    }
}
