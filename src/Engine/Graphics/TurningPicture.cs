using SkiaSharp;

namespace Engine;

/// <summary>
/// Caches a small bitmap at 128 angles, so that things which rotate all the time are only copied. Between two angles the edge
/// moves by about a pixel.
/// </summary>
internal sealed class TurningPicture
{
    private const int Steps = 128,
        MaxPixels = 80;

    /// <summary>
    /// Times that an angle must be drawn before it is cached, because caching takes as long as this many transformations. Most
    /// pieces of confetti are never drawn at one angle that often.
    /// </summary>
    private const int MinUses = 8;
    private const long MaxBytes = 64L << 20;

    private static readonly Dictionary<(CachedBitmap, int Width, bool Mirrored), TurningPicture> Known = [];

    /// <summary>Memory of all cached angles.</summary>
    internal static long Bytes { get; private set; }

    private readonly SKImage?[] _angles = new SKImage?[Steps];
    private readonly byte[] _seen = new byte[Steps];

    /// <summary>
    /// Draws the bitmap with this transformation. False when it is too large, is changing its size, or is not only rotated and
    /// scaled.
    /// </summary>
    public static bool Draw(SKCanvas canvas, CachedBitmap painting, in SKMatrix matrix, SKRect into, SKPaint paint, ref int lastWidth)
    {
        var (width, height) = (Length(matrix.ScaleX, matrix.SkewY) * into.Width, Length(matrix.SkewX, matrix.ScaleY) * into.Height);
        var pixels = (int)MathF.Round(width);
        var steady = pixels == lastWidth;
        lastWidth = pixels;
        if (
            !steady
            || pixels is < 2 or > MaxPixels
            || height > MaxPixels
            || MathF.Abs(width * into.Height - height * into.Width) > into.Width
        )
        {
            return false;
        }

        var mirrored = matrix.ScaleX * matrix.ScaleY < matrix.SkewX * matrix.SkewY;
        var upright = matrix.ScaleX * matrix.SkewX + matrix.SkewY * matrix.ScaleY;
        // Rotation is free on graphics hardware.
        if (MathF.Abs(upright) > 0.001f || canvas.Context != null)
            return false;

        if (!Known.TryGetValue((painting, pixels, mirrored), out var ring))
            Known[(painting, pixels, mirrored)] = ring = new();
        var turn = MathF.Atan2(matrix.SkewY, matrix.ScaleX) / MathF.Tau;
        var step = (int)MathF.Round(turn * Steps + Steps) % Steps;
        if (ring._angles[step] == null && ++ring._seen[step] < MinUses)
        {
            // Smoothing takes twice as long, and only bitmaps without a transparent margin need it.
            paint.IsAntialias = into.Left >= 0;
            canvas.DrawImage(painting.Use(), into, Sampling.Smooth, paint);
            paint.IsAntialias = false;
            return true;
        }
        var turned = ring._angles[step] ??= Turn(painting.Use(), pixels, mirrored, step);
        var middle = matrix.MapPoint(into.MidX, into.MidY);
        canvas.ResetMatrix();
        canvas.DrawImage(
            turned,
            MathF.Round(middle.X - turned.Width / 2f),
            MathF.Round(middle.Y - turned.Height / 2f),
            SKSamplingOptions.Default,
            paint
        );
        canvas.SetMatrix(in matrix);
        if (Bytes > MaxBytes)
            Forget();
        return true;
    }

    private static SKImage Turn(SKImage image, int width, bool mirrored, int step)
    {
        var size = new SKSize(width, (float)width * image.Height / image.Width);
        var side = (int)MathF.Ceiling(Length(size.Width, size.Height) / 2) * 2;
        using var surface = SKSurface.Create(new SKImageInfo(side, side));
        surface.Canvas.Translate(side / 2f, side / 2f);
        surface.Canvas.RotateDegrees(360f / Steps * step);
        if (mirrored)
            surface.Canvas.Scale(1, -1);
        var into = SKRect.Create(-size.Width / 2, -size.Height / 2, size.Width, size.Height);
        surface.Canvas.DrawImage(image, into, Sampling.Smooth, TurnedPicture.SmoothEdge);
        Bytes += 4L * side * side;
        return surface.Snapshot();
    }

    private static void Forget()
    {
        foreach (var ring in Known.Values)
        {
            foreach (var picture in ring._angles)
                picture?.Dispose();
        }
        Known.Clear();
        Bytes = 0;
    }

    private static float Length(float a, float b) => MathF.Sqrt(a * a + b * b);
}
