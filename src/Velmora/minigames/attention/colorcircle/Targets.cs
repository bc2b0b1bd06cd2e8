/*
 * Builds the tintable shapes for balls and targets. A small builder for each shape passes its
 * sprite name to New, which lays the sprite on a square asset and registers it for tinting. Other
 * code picks a shape by its template name.
 */
namespace Velmora;

/// <summary>White shapes that can be tinted, for balls and their targets.</summary>
internal static class Targets
{
    public const string Stock = "Circle",
        Goal = "Target_Star";

    /// <summary>Shapes that makers of games can choose.</summary>
    public static readonly string[] Keys = [Stock, Goal, "Target_Heart", "Target_Hexagon", "Target_Drop", "Target_Diamond"];

    /// <summary>
    /// The name in a Template attribute must stay equal to the one in Keys, or a listed shape has
    /// no builder.
    /// </summary>
    [Template(Stock)]
    private static Node Circle() => New("circle", "shapes/circle-light");

    [Template(Goal)]
    private static Node Star() => New("star");

    [Template("Target_Heart")]
    private static Node Heart() => New("heart");

    [Template("Target_Hexagon")]
    private static Node Hexagon() => New("hexagon");

    [Template("Target_Drop")]
    private static Node Drop() => New("drop");

    [Template("Target_Diamond")]
    private static Node Diamond() => New("diamond");

    private static Node New(string shape, string? light = null)
    {
        var node = PictureAsset.Square(out TintableMinigameAsset asset);
        // Only this layer enters ColoredGraphics, so a tint leaves the light layer unchanged.
        asset.ColoredGraphics = [Layer("shapes/" + shape)];
        if (light != null)
            Layer(light);
        // Comes after the layers are added, so that their renderers exist when it looks for them.
        asset.DetectSpriteRenderers();
        return node;

        SpritePicture Layer(string sprite)
        {
            var picture = node.Fill(sprite).Add<SpritePicture>();
            (picture.Key, picture.Hits) = (sprite, false);
            return picture;
        }
    }
}
