using SkiaSharp;

namespace Engine;

/// <summary>
/// A graphic whose painting is made once for its size and kept as a picture. While size or look change from frame to frame
/// it is painted directly.
/// </summary>
public abstract class PaintedGraphic : Graphic
{
    private static readonly SKPaint Blend = new();

    private CachedBitmap? _painting;
    private TurnedPicture _turned;
    private float _width,
        _height,
        _scale;
    private bool _dirty,
        _moving;
    private long _changed = -10;

    /// <summary>Everything the painting depends on except the size; equal values share a picture.</summary>
    protected abstract object Look { get; }

    protected abstract void Paint(SKCanvas canvas, float width, float height);

    /// <summary>Drawn over the painting in every frame: lights that breathe. It waits for no painting of its own.</summary>
    protected virtual void DrawOver(SKCanvas canvas, float width, float height, float alpha) { }

    /// <summary>
    /// True when <see cref="Paint"/> uses nothing that others use too, such as a paint kept for all: then it may run beside others
    /// on another thread, and a screen with many such things opens faster.
    /// </summary>
    protected virtual bool PaintsApart => false;

    /// <summary>Call when something that <see cref="Look"/> holds has changed.</summary>
    public void Repaint()
    {
        _dirty = true;
        Touch();
    }

    protected override bool TellsChanges => true;

    public sealed override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (width > 0 && height > 0 && DrawPainting(canvas, width, height, alpha))
            DrawOver(canvas, width, height, alpha);
    }

    /// <returns>False when the painting was ordered: all is drawn when it is ready.</returns>
    private bool DrawPainting(SKCanvas canvas, float width, float height, float alpha)
    {
        var reach = MathF.Ceiling(Overflow);
        var scale = Renderer.PixelScale * Detail();
        while (!PaintCache.HasRoom(width, height, scale))
            scale /= 2;
        if (_painting is { IsGone: true })
            _painting = null;
        if (_painting != null && scale != _scale && !_dirty && width == _width && height == _height && PaintsApart)
            scale = Refine(width, height, reach, scale);
        var changed = _dirty || width != _width || height != _height || scale != _scale;
        if (changed || _painting == null)
        {
            // Drawn again in the same frame it is as it was.
            _moving = changed ? App.Clock.Frame - _changed <= 2 : _moving && App.Clock.Frame == _changed;
            if (changed)
                _changed = App.Clock.Frame;
            (_width, _height, _scale, _dirty) = (width, height, scale, false);
            var keeps = PaintCache.Holds(width, height, reach, scale);
            _painting =
                !keeps ? null
                : _moving ? PaintCache.Find(Look, width, height, reach, scale)
                : Picture(width, height, reach, scale);
            if (_painting == null)
            {
                if (keeps && !_moving)
                    return false;
                PaintNow(canvas, width, height, reach, alpha * Color.A);
                return true;
            }
        }
        Blend.Color = SKColors.White.WithAlpha((byte)Math.Clamp(alpha * Color.A * 255 + 0.5f, 0, 255));
        DrawPicture(canvas, _painting, -reach, -reach, scale, Blend, ref _turned);
        return true;
    }

    /// <summary>The same thing, seen nearer or farther. Gives the scale of the picture that there is.</summary>
    private float Refine(float width, float height, float reach, float scale)
    {
        if (!PaintCache.Holds(width, height, reach, scale))
            return scale;
        if (PaintCache.Refine(Look, width, height, reach, scale, c => Paint(c, width, height)) is not { } finer)
            return _scale;
        (_painting, _scale) = (finer, scale);
        return scale;
    }

    private void PaintNow(SKCanvas canvas, float width, float height, float reach, float alpha)
    {
        if (alpha > 0.99f)
        {
            Paint(canvas, width, height);
            return;
        }
        Blend.Color = SKColors.White.WithAlpha((byte)Math.Clamp(alpha * 255 + 0.5f, 0, 255));
        canvas.SaveLayer(new SKRect(-reach, -reach, width + reach, height + reach), Blend);
        Paint(canvas, width, height);
        canvas.Restore();
    }

    // Apart from Draw, where the captured size would cost an object in every frame.
    private CachedBitmap? Picture(float width, float height, float reach, float scale) =>
        PaintsApart
            ? PaintCache.Order(Look, width, height, reach, scale, c => Paint(c, width, height))
            : PaintCache.Get(Look, width, height, reach, scale, c => Paint(c, width, height));

    /// <summary>
    /// Draws a picture made for this scale. One that is neither turned nor scaled lands on whole pixels: sharper, and a
    /// plain copy for the software renderer.
    /// </summary>
    internal static void DrawPicture(
        SKCanvas canvas,
        CachedBitmap painting,
        float x,
        float y,
        float scale,
        SKPaint paint,
        ref TurnedPicture turned
    )
    {
        var image = painting.Use();
        var matrix = canvas.TotalMatrix;
        if (Near(matrix.SkewX, 0) && Near(matrix.SkewY, 0) && Near(matrix.ScaleX, scale) && Near(matrix.ScaleY, scale))
        {
            canvas.ResetMatrix();
            canvas.DrawImage(
                image,
                MathF.Round(matrix.TransX + x * scale),
                MathF.Round(matrix.TransY + y * scale),
                SKSamplingOptions.Default,
                paint
            );
            canvas.SetMatrix(in matrix);
        }
        else
        {
            turned.Draw(canvas, painting, in matrix, new SKRect(x, y, x + image.Width / scale, y + image.Height / scale), paint);
        }
    }

    // Less than a pixel over the whole screen; what punches and swings leave behind.
    private static bool Near(float a, float b) => MathF.Abs(a - b) < 0.0005f;

    // Enlarged things get a sharper picture in steps, so that a pulse does not paint anew in every frame.
    private float Detail()
    {
        var scale = Node.LossyScale;
        var most = MathF.Max(MathF.Abs(scale.X), MathF.Abs(scale.Y));
        return most <= 1.3f ? 1
            : most <= 2.2f ? 2
            : 4;
    }
}
