using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>A picture of a round, from which the pictures of a player's game are cut.</summary>
/// <param name="focalPoint">What to show, in shares of the picture from its lower left corner.</param>
/// <param name="cropSize">The part that is worth showing.</param>
public sealed record MinigameScreenshot(SKImage screenshotTexture, Vector2? focalPoint, float cropSize = 0.5f);

/// <summary>A game that takes pictures of itself while its maker tries it.</summary>
public interface IPreviewScreenshotTaker
{
    bool ScreenshotsEnabled { get; set; }
    List<MinigameScreenshot> Screenshots { get; }
}
