using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A picture of a round, from which the pictures of a player's game are cut.</summary>
/// <param name="focalPoint">What to show, in shares of the picture from its lower left corner.</param>
/// <param name="cropSize">The part that is worth showing.</param>
public sealed record MinigameScreenshot(SKImage screenshotTexture, Vector2? focalPoint, float cropSize = 0.5f)
{
    private const int Side = 1024;
    private const float Blur = 24,
        Seam = 70;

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
        return new(FillSides(world.Picture(seen, Side, Side)), new(0.5f, (focusPoint.Y - seen.Y) / seen.Height));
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
        using var surface = SKSurface.Create(picture.Info);
        var canvas = surface.Canvas;
        using var blur = SKImageFilter.CreateBlur(Blur, Blur, SKShaderTileMode.Clamp);
        using var blurred = new SKPaint { ImageFilter = blur };
        using var world = picture.Subset(SKRectI.Create(left, 0, right + 1 - left, Side));
        Mirror(blurred);
        canvas.SaveLayer();
        Mirror(null);
        var seam = Seam / (right + 1 - left + 2 * Seam);
        using var fading = SKShader.CreateLinearGradient(
            new(left - Seam, 0),
            new(right + 1 + Seam, 0),
            [SKColors.Transparent, SKColors.White, SKColors.White, SKColors.Transparent],
            [0, seam, 1 - seam, 1],
            SKShaderTileMode.Clamp
        );
        using var fade = new SKPaint { Shader = fading, BlendMode = SKBlendMode.DstIn };
        canvas.DrawPaint(fade);
        canvas.Restore();
        canvas.DrawImage(picture, 0, 0, SKSamplingOptions.Default);
        picture.Dispose();
        return surface.Snapshot();

        void Mirror(SKPaint? paint)
        {
            foreach (var edge in (ReadOnlySpan<int>)[left, right + 1])
            {
                canvas.Save();
                canvas.Scale(-1, 1, edge, 0);
                canvas.DrawImage(world, left, 0, SKSamplingOptions.Default, paint);
                canvas.Restore();
            }
        }
    }
}

/// <summary>A game that takes pictures of itself while its maker tries it.</summary>
public interface IPreviewScreenshotTaker
{
    bool ScreenshotsEnabled { get; set; }
    List<MinigameScreenshot> Screenshots { get; }
}
