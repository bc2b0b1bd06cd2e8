using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A picture of a round, from which the pictures of a player's game are cut.</summary>
/// <param name="focalPoint">What to show, in shares of the picture from its lower left corner.</param>
/// <param name="cropSize">The part that is worth showing.</param>
public sealed record MinigameScreenshot(Task<SKImage> Texture, Vector2? focalPoint, float cropSize = 0.5f)
{
    private const int Side = 1024;
    private const float Seam = 70;

    /// <summary>So much smaller the sides are blurred: that takes a fraction of the time.</summary>
    private const int Softer = 8;
    private const float Blur = 3;

    public MinigameScreenshot(SKImage texture, Vector2? focalPoint, float cropSize = 0.5f)
        : this(Task.FromResult(texture), focalPoint, cropSize) { }

    public SKImage screenshotTexture => Texture.Result;

    /// <summary>The square in the middle of a game's world, as high as its camera sees.</summary>
    /// <param name="focusPoint">In the world.</param>
    /// <param name="share">Less than the whole view: a square about the point.</param>
    public static MinigameScreenshot Of(Camera camera, Vector2 focusPoint, float share = 1)
    {
        var (middle, half) = (camera.Node.Position, camera.Size * share);
        middle.Y += Math.Clamp(focusPoint.Y - middle.Y, half - camera.Size, camera.Size - half);
        return Of(WorldRoot.Of(camera.Node), middle, half, focusPoint);
    }

    /// <param name="size">Half the height of what is shown.</param>
    public static MinigameScreenshot Of(WorldRoot world, Vector2 middle, float size, Vector2 focusPoint)
    {
        var seen = new Area(middle.X - size, middle.Y - size, 2 * size, 2 * size);
        var picture = world.Picture(seen, Side, Side);
        // On another thread: the maker plays on.
        return new(Task.Run(() => FillSides(picture)), (focusPoint - new Vector2(seen.X, seen.Y)) / seen.Width);
    }

    /// <summary>A world that is narrower than the square goes on to its sides: mirrored, and away from the seam so blurred that only its light is seen.</summary>
    private static SKImage FillSides(SKImage picture)
    {
        using var pixels = picture.PeekPixels();
        bool IsEmpty(int x) => pixels.GetPixelColor(x, Side / 2).Alpha < byte.MaxValue;
        int left = 0,
            right = Side - 1;
        while (left < right && IsEmpty(left))
            left++;
        while (right > left && IsEmpty(right))
            right--;
        if (left == right || (left, right) == (0, Side - 1))
            return picture;
        // The outermost columns are half the level's edge, and would stand there as a line.
        left = Math.Min(left + 1, right);
        right = Math.Max(right - 1, left);
        using var surface = SKSurface.Create(picture.Info);
        var canvas = surface.Canvas;
        var world = SKRect.Create(left, 0, right + 1 - left, Side);
        using var soft = Soften(picture, world);
        using var crisp = picture.ToShader();
        foreach (var (edge, inwards) in (ReadOnlySpan<(int, float)>)[(left, Seam), (right + 1, -Seam)])
        {
            using var fading = SKShader.CreateLinearGradient(
                new(edge, 0),
                new(edge + inwards, 0),
                [SKColors.White, SKColors.Transparent],
                SKShaderTileMode.Clamp
            );
            using var shader = SKShader.CreateCompose(crisp, fading, SKBlendMode.DstIn);
            using var seam = new SKPaint { Shader = shader };
            canvas.Save();
            canvas.Scale(-1, 1, edge, 0);
            canvas.DrawImage(soft, world, Sampling.Smooth);
            canvas.DrawRect(MathF.Min(edge, edge + inwards), 0, Seam, Side, seam);
            canvas.Restore();
        }
        canvas.DrawImage(picture, world, world, SKSamplingOptions.Default);
        picture.Dispose();
        return surface.Snapshot();
    }

    private static SKImage Soften(SKImage picture, SKRect part)
    {
        var small = new SKRectI(0, 0, Math.Max(1, (int)part.Width / Softer), (int)part.Height / Softer);
        using var surface = SKSurface.Create(new SKImageInfo(small.Width, small.Height));
        using var blur = SKImageFilter.CreateBlur(Blur, Blur, SKShaderTileMode.Clamp, null, small);
        using var paint = new SKPaint { ImageFilter = blur };
        surface.Canvas.DrawImage(picture, part, small, Sampling.Smooth, paint);
        return surface.Snapshot();
    }
}

/// <summary>A game that takes pictures of itself while its maker tries it.</summary>
public interface IPreviewScreenshotTaker
{
    bool ScreenshotsEnabled { get; set; }
    List<MinigameScreenshot> Screenshots { get; }
}
