using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A picture of a round, from which the pictures of a player's game are cut.</summary>
/// <param name="focalPoint">What to show, in shares of the picture from its lower left corner.</param>
/// <param name="cropSize">The part that is worth showing.</param>
public sealed record MinigameScreenshot(SKImage screenshotTexture, Vector2? focalPoint, float cropSize = 0.5f)
{
    private const int Side = 1024;
    private const float Blur = 24;

    /// <summary>The square in the middle of a game's world, as high as its camera sees.</summary>
    /// <param name="focusPoint">In the world.</param>
    public static MinigameScreenshot Of(Camera camera, Vector2 focusPoint)
    {
        var middle = camera.Node.Position;
        var seen = new Area(middle.X - camera.Size, middle.Y - camera.Size, 2 * camera.Size, 2 * camera.Size);
        return new(FillSides(WorldRoot.Of(camera.Node).Picture(seen, Side, Side)), new(0.5f, (focusPoint.Y - seen.Y) / seen.Height));
    }

    /// <summary>A world that is narrower than the square goes on to its sides: mirrored, and so blurred that only its light is seen.</summary>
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
        using var paint = new SKPaint { ImageFilter = blur };
        using var world = picture.Subset(SKRectI.Create(left, 0, right + 1 - left, Side));
        Mirror(left);
        Mirror(right + 1);
        canvas.DrawImage(picture, 0, 0, SKSamplingOptions.Default);
        picture.Dispose();
        return surface.Snapshot();

        void Mirror(int edge)
        {
            canvas.Save();
            canvas.Scale(-1, 1, edge, 0);
            canvas.DrawImage(world, left, 0, SKSamplingOptions.Default, paint);
            canvas.Restore();
        }
    }
}

/// <summary>A game that takes pictures of itself while its maker tries it.</summary>
public interface IPreviewScreenshotTaker
{
    bool ScreenshotsEnabled { get; set; }
    List<MinigameScreenshot> Screenshots { get; }
}
