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
    public static MinigameScreenshot Of(Camera camera, Vector2 focusPoint)
    {
        var middle = camera.Node.Position;
        var seen = new Area(middle.X - camera.Size, middle.Y - camera.Size, 2 * camera.Size, 2 * camera.Size);
        return new(WorldRoot.Of(camera.Node).Picture(seen, Side, Side), new(0.5f, (focusPoint.Y - seen.Y) / seen.Height));
    }
}

/// <summary>A game that takes pictures of itself while its maker tries it.</summary>
public interface IPreviewScreenshotTaker
{
    bool ScreenshotsEnabled { get; set; }
    List<MinigameScreenshot> Screenshots { get; }
}
