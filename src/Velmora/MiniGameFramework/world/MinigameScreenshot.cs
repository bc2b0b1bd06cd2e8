using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A screenshot of a round. The icon and preview of a player's game are cut from it.</summary>
/// <param name="focalPoint">The point to show, as fractions of the picture from its lower left corner.</param>
/// <param name="cropSize">Size of the interesting part as a fraction of the picture.</param>
public sealed record MinigameScreenshot(Task<SKImage> Texture, Vector2? focalPoint, float cropSize = 0.5f)
{
    private const int Side = 1024;

    public MinigameScreenshot(SKImage texture, Vector2? focalPoint, float cropSize = 0.5f)
        : this(Task.FromResult(texture), focalPoint, cropSize) { }

    public SKImage screenshotTexture => Texture.Result;

    /// <summary>Takes a square screenshot in the middle of a game world. It is as high as the view of the camera.</summary>
    /// <param name="focusPoint">The point to show, in world units.</param>
    /// <param name="share">Fraction of the view. If below 1, the screenshot shows a smaller square near the point.</param>
    public static MinigameScreenshot Of(Camera camera, Vector2 focusPoint, float share = 1)
    {
        var (middle, half) = (camera.Node.Position, camera.Size * share);
        middle.Y += Math.Clamp(focusPoint.Y - middle.Y, half - camera.Size, camera.Size - half);
        return Of(WorldRoot.Of(camera.Node), middle, half, focusPoint);
    }

    /// <param name="size">Half the height of the visible area.</param>
    public static MinigameScreenshot Of(WorldRoot world, Vector2 middle, float size, Vector2 focusPoint)
    {
        var seen = new Area(middle.X - size, middle.Y - size, 2 * size, 2 * size);
        var picture = world.Picture(seen, Side, Side);
        // Use another thread, because the round continues.
        return new(Task.Run(() => FillEdges(picture)), (focusPoint - new Vector2(seen.X, seen.Y)) / seen.Width);
    }

    /// <summary>
    /// Fills empty areas if the world is smaller than the picture. It stretches the edge pixels to the sides and upwards, which
    /// continues the sky without repeating objects.
    /// </summary>
    private static SKImage FillEdges(SKImage picture)
    {
        using var pixels = picture.PeekPixels();
        bool IsEmpty(int x, int y = Side / 2) => pixels.GetPixelColor(x, y).Alpha < byte.MaxValue;
        int left = 0,
            right = Side - 1,
            top = 0;
        while (left < right && IsEmpty(left))
            left++;
        while (right > left && IsEmpty(right))
            right--;
        while (top < Side / 2 && IsEmpty(Side / 2, top))
            top++;
        if (left == right || (left, right, top) == (0, Side - 1, 0))
            return picture;
        // Skip the outermost columns: they are half transparent and would be visible as a line.
        left = Math.Min(left + 1, right);
        right = Math.Max(right - 1, left);
        using var surface = SKSurface.Create(picture.Info);
        var canvas = surface.Canvas;
        canvas.DrawImage(picture, SKRect.Create(left, 0, 1, Side), new(0, 0, left, Side), SKSamplingOptions.Default);
        canvas.DrawImage(picture, SKRect.Create(right, 0, 1, Side), new(right + 1, 0, Side, Side), SKSamplingOptions.Default);
        var world = SKRect.Create(left, 0, right + 1 - left, Side);
        canvas.DrawImage(picture, world, world, SKSamplingOptions.Default);
        picture.Dispose();
        if (top > 0)
        {
            using var below = surface.Snapshot();
            canvas.DrawImage(below, SKRect.Create(0, top + 1, Side, 1), new(0, 0, Side, top + 1), SKSamplingOptions.Default);
        }
        return surface.Snapshot();
    }
}

/// <summary>A game that takes screenshots while its creator tests it.</summary>
public interface IPreviewScreenshotTaker
{
    bool ScreenshotsEnabled { get; set; }
    List<MinigameScreenshot> Screenshots { get; }
}
