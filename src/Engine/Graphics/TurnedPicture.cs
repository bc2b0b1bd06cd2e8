using SkiaSharp;

namespace Engine;

/// <summary>
/// A picture that stands at an angle (or larger or smaller than it was made for), kept as it is seen as soon as it rests:
/// turning its pixels anew costs the processor forty times as much as copying them.
/// </summary>
internal struct TurnedPicture
{
    private const int FramesAtRest = 4;
    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    /// <summary>What fills its picture to the edge, such as a plain box, would get steps along it.</summary>
    internal static readonly SKPaint SmoothEdge = new() { IsAntialias = true };

    private CachedBitmap? _of,
        _turned;
    private SKMatrix _way;
    private SKRect _into;
    private int _rested,
        _left,
        _top,
        _width;
    private bool _turning;

    /// <summary>Only then the edge needs to be smooth: upright or lying, neighbours stay joined without a seam.</summary>
    private readonly bool Tilts => MathF.Abs(_way.ScaleX * _way.SkewY) > 0.001f;

    public void Draw(SKCanvas canvas, CachedBitmap painting, in SKMatrix matrix, SKRect into, SKPaint paint)
    {
        var image = painting.Use();
        if (_turned is { IsGone: true })
            _turned = null;
        var way = matrix with { TransX = 0, TransY = 0 };
        if (painting != _of || way != _way || into != _into)
            (_turning, _of, _way, _into, _turned, _rested) = (painting == _of && into == _into, painting, way, into, null, 0);
        else if (_turned == null && _rested++ >= FramesAtRest)
            Turn(into);

        if (_turned == null)
        {
            if (_turning && TurningPicture.Draw(canvas, painting, in matrix, into, paint, ref _width))
                return;
            // A screen that rests from now on is not drawn again.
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

    /// <summary>Large ones are turned beside: several that come to rest together hold up no frame.</summary>
    private void Turn(SKRect into)
    {
        var seen = SKRectI.Ceiling(_way.MapRect(into), outwards: true);
        if (seen.IsEmpty || !PaintCache.Holds(seen.Width, seen.Height, 0, 1) || !PaintCache.HasRoom(seen.Width, seen.Height, 1))
            return;
        (_left, _top) = (seen.Left, seen.Top);
        var (image, way) = (_of!.Use(), _way.PostConcat(SKMatrix.CreateTranslation(-_left, -_top)));
        var edge = Tilts ? SmoothEdge : null;
        _turned = PaintCache.Refine(
            (_of, way, into),
            seen.Width,
            seen.Height,
            0,
            1,
            canvas =>
            {
                canvas.SetMatrix(in way);
                canvas.DrawImage(image, into, Smooth, edge);
            }
        );
    }
}
