using SkiaSharp;

namespace Velmora;

/// <summary>
/// Draws a sprite as high as its rectangle. Only the middle part is stretched in width; both ends keep their proportions.
/// </summary>
public sealed class AutoPPUImage : Graphic
{
    public Sprite? Sprite
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Width of each end in the sprite's own units.</summary>
    public float Border
    {
        get;
        set => Change(ref field, value);
    }

    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (Sprite is not { } sprite || width <= 0 || height <= 0)
            return;
        var natural = sprite.Width * height / sprite.Height;
        var end = MathF.Min(Border * height / sprite.Height, MathF.Min(width, natural) / 2);
        var middle = natural - 2 * end;
        var stretch = middle <= 0 ? 1 : (width - 2 * end) / middle;
        Part(0, end, 0, natural);
        Part(end, width - end, end - end * stretch, natural * stretch);
        Part(width - end, width, width - natural, natural);

        // Draws the whole sprite, clipped to the strip.
        void Part(float from, float to, float left, float across)
        {
            if (to <= from)
                return;
            canvas.Save();
            canvas.ClipRect(new SKRect(from, 0, to, height));
            canvas.Translate(left, 0);
            sprite.Paint(canvas, across, height, Color.WithAlpha(Color.A * alpha));
            canvas.Restore();
        }
    }
}
