using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A picture of a round, from which the pictures of a player's game are cut.</summary>
/// <param name="focalPoint">What to show, in shares of the picture from its lower left corner.</param>
/// <param name="cropSize">The part that is worth showing.</param>
public sealed record MinigameScreenshot(SKImage screenshotTexture, Vector2? focalPoint, float cropSize = 0.5f)
{
    private const int Side = 1024;

    /// <summary>The square in the middle of a game's world, as high as its camera sees.</summary>
    /// <param name="focusPoint">In the world.</param>
    /// <param name="share">Less than the whole view: a square about the point.</param>
    public static MinigameScreenshot Of(Camera camera, Vector2 focusPoint, float share = 1)
    {
        var (middle, half) = (camera.Node.Position, camera.Size * share);
        middle.Y += Math.Clamp(focusPoint.Y - middle.Y, half - camera.Size, camera.Size - half);
        var seen = new Area(middle.X - half, middle.Y - half, 2 * half, 2 * half);
        return new(FillSides(WorldRoot.Of(camera.Node).Picture(seen, Side, Side)), new(0.5f, (focusPoint.Y - seen.Y) / seen.Height));
    }

    /// <summary>A world that is narrower than the square goes on to its sides as it ends.</summary>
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
        surface.Canvas.DrawImage(picture, 0, 0, SKSamplingOptions.Default);
        surface.Canvas.DrawImage(picture, SKRect.Create(left, 0, 1, Side), new SKRect(0, 0, left, Side), SKSamplingOptions.Default);
        surface.Canvas.DrawImage(
            picture,
            SKRect.Create(right, 0, 1, Side),
            new SKRect(right + 1, 0, Side, Side),
            SKSamplingOptions.Default
        );
        picture.Dispose();
        return surface.Snapshot();
    }
}

/// <summary>A game that takes pictures of itself while its maker tries it.</summary>
public interface IPreviewScreenshotTaker
{
    bool ScreenshotsEnabled { get; set; }
    List<MinigameScreenshot> Screenshots { get; }
}
