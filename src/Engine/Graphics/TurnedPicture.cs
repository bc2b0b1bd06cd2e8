using SkiaSharp;

namespace Engine;

/// <summary>
/// A rotated or scaled bitmap that is cached as it appears on the screen once it rests. Transforming the pixels again takes
/// forty times as long as copying them.
/// </summary>
internal struct TurnedPicture
{
    private const int FramesAtRest = 4;
    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    /// <summary>For bitmaps without a transparent margin, such as a plain box. Their rotated edges would look jagged.</summary>
    internal static readonly SKPaint SmoothEdge = new() { IsAntialias = true };

    private CachedBitmap? _of,
        _turned;
    private SKMatrix _transform;
    private SKRect _into;
    private int _rested,
        _left,
        _top,
        _width;
    private bool _turning;

    /// <summary>
    /// Whether the rotation is not a multiple of 90 degrees. Only then the edge needs smoothing; otherwise it would show a seam
    /// between neighbours.
    /// </summary>
    private readonly bool Tilts => MathF.Abs(_transform.ScaleX * _transform.SkewY) > 0.001f;

    public void Draw(SKCanvas canvas, CachedBitmap painting, in SKMatrix matrix, SKRect into, SKPaint paint)
    {
        var image = painting.Use();
        if (_turned is { IsGone: true })
            _turned = null;
        var transform = matrix with { TransX = 0, TransY = 0 };
        if (painting != _of || transform != _transform || into != _into)
            (_turning, _of, _transform, _into, _turned, _rested) = (painting == _of && into == _into, painting, transform, into, null, 0);
        else if (_turned == null && _rested++ >= FramesAtRest)
            Turn(into);

        if (_turned == null)
        {
            if (_turning && TurningPicture.Draw(canvas, painting, in matrix, into, paint, ref _width))
                return;
            // Smooth already, because a screen that rests from now on is not drawn again.
            paint.IsAntialias = into.Left >= 0 && Tilts;
            canvas.DrawImage(image, into, Smooth, paint);
            paint.IsAntialias = false;
            return;
        }
        canvas.ResetMatrix();
        canvas.DrawImage(
            _turned.Use(),
            MathF.Round(matrix.TransX) + _left,
            MathF.Round(matrix.TransY) + _top,
            SKSamplingOptions.Default,
            paint
        );
        canvas.SetMatrix(in matrix);
    }

    /// <summary>
    /// Caches the transformed bitmap. Large ones are made on another thread, so that several which stop together do not delay a
    /// frame.
    /// </summary>
    private void Turn(SKRect into)
    {
        var seen = SKRectI.Ceiling(_transform.MapRect(into), outwards: true);
        if (seen.IsEmpty || !PaintCache.Holds(seen.Width, seen.Height, 0, 1) || !PaintCache.HasRoom(seen.Width, seen.Height, 1))
            return;
        (_left, _top) = (seen.Left, seen.Top);
        var (image, transform) = (_of!.Use(), _transform.PostConcat(SKMatrix.CreateTranslation(-_left, -_top)));
        var edge = Tilts ? SmoothEdge : null;
        _turned = PaintCache.Refine(
            (_of, transform, into),
            seen.Width,
            seen.Height,
            0,
            1,
            canvas =>
            {
                canvas.SetMatrix(in transform);
                canvas.DrawImage(image, into, Smooth, edge);
            }
        );
    }
}
