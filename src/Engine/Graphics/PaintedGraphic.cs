using SkiaSharp;

namespace Engine;

/// <summary>
/// A graphic that is painted once for its size and cached as a bitmap. While its size or look changes from frame to frame, it
/// is painted directly.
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

    /// <summary>Everything that affects the painting except the size. Graphics with equal values share a bitmap.</summary>
    protected abstract object Look { get; }

    protected abstract void Paint(SKCanvas canvas, float width, float height);

    /// <summary>Drawn over the bitmap in every frame, for animated parts such as a pulsing light.</summary>
    protected virtual void DrawOver(SKCanvas canvas, float width, float height, float alpha) { }

    /// <summary>
    /// Whether <see cref="Paint"/> uses nothing shared, such as a static paint. Then it may run on another thread, and a screen
    /// with many such graphics opens faster.
    /// </summary>
    protected virtual bool PaintsApart => false;

    /// <summary>Call when a value in <see cref="Look"/> has changed.</summary>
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

    /// <returns>False when the bitmap is still being painted. The screen is drawn again when it is ready.</returns>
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
            // When the same frame is drawn twice, the second time must not count as a change.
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

    /// <summary>Requests a bitmap for a new zoom. Returns the scale of the bitmap that is available now.</summary>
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

    // Not in Draw, where the closure would allocate an object in every frame.
    private CachedBitmap? Picture(float width, float height, float reach, float scale) =>
        PaintsApart
            ? PaintCache.Order(Look, width, height, reach, scale, c => Paint(c, width, height))
            : PaintCache.Get(Look, width, height, reach, scale, c => Paint(c, width, height));

    /// <summary>
    /// Draws a bitmap that was made for this scale. When it is neither rotated nor scaled, it is aligned to whole pixels: that
    /// is sharper, and a plain copy for the software renderer.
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

    // The difference is less than a pixel over the whole screen. Finished animations leave such small errors.
    private static bool Near(float a, float b) => MathF.Abs(a - b) < 0.0005f;

    // Enlarged things get a sharper bitmap in steps, so that a pulse does not paint a new one in every frame.
    private float Detail()
    {
        var scale = Node.LossyScale;
        var largest = MathF.Max(MathF.Abs(scale.X), MathF.Abs(scale.Y));
        return largest <= 1.3f ? 1
            : largest <= 2.2f ? 2
            : 4;
    }
}
