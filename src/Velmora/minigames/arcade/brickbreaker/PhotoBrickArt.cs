/*
 * Supplies the two rounded outlines, inner and outer, from which AdvancedPlayerImageMinigameAsset
 * builds the photo brick for a given size.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Art of a brick with a picture of the player.</summary>
public static class PhotoBrickArt
{
    public const string Key = "BB_Brick_Photo";

    /// <summary>
    /// The inner outline lies 5 inside the outer one, so its radius is 11 - 7 + 2 = 6, which keeps
    /// the corners concentric. Lip leaves 7 more free at the bottom.
    /// </summary>
    private const float Gap = 2,
        Edge = 7,
        Lip = 7,
        Corner = 11;

    [Template(Key)]
    private static Node Build() =>
        AdvancedPlayerImageMinigameAsset.Build(
            (width, height) => Rounded(new(Edge, Edge, width - Edge, height - Edge - Lip), Corner - Edge + Gap),
            (width, height) => Rounded(new(Gap, Gap, width - Gap, height - Gap), Corner)
        );

    private static SKPath Rounded(SKRect rect, float corner)
    {
        using var path = new SKPathBuilder();
        path.AddRoundRect(rect, corner, corner, SKPathDirection.Clockwise);
        return path.Detach();
    }
}
