using SkiaSharp;

namespace Velmora;

/// <summary>A disc that opens like a clock's hand runs and shows what lies behind it.</summary>
public sealed class PhotoReveal : Graphic
{
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    public PhotoReveal()
    {
        Color = Look.Night7;
        Hits = false;
    }

    /// <summary>The share of the disc that still covers, 0 to 1.</summary>
    public float ArcLength { get; set; } = 1;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        Paint.Color = Color.ToSkColor(alpha);
        canvas.DrawArc(new SKRect(0, 0, width, height), -90, -360 * ArcLength, true, Paint);
    }
}
