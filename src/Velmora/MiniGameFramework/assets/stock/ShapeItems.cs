/*
 * Offers one item for each entry of Colors, whose keys double as sprite names. A new shape
 * therefore needs its colour there and a sprite of the same name in the shapes folder.
 */
namespace Velmora;

/// <summary>Simple shapes. Each has its own colour, which a game may change.</summary>
public sealed class ShapeItems() : PictureCollection("Collection_Shapes", "Shape", "shapes", [.. Colors.Keys])
{
    private static readonly Dictionary<string, Rgba> Colors = new()
    {
        ["circle"] = Look.Coral,
        ["star"] = Look.Gold,
        ["square"] = Look.Sky,
        ["triangle"] = Look.Mint,
        ["heart"] = "#FF8CC6",
        ["hexagon"] = Look.Violet,
        ["crescent"] = "#FFE07A",
        ["cross"] = "#FF9A5C",
        ["drop"] = "#4A9BFF",
        ["diamond"] = Look.Leaf,
        ["half-circle"] = Look.Mist,
        ["ring"] = "#E15AC0",
    };

    protected override Node Build(string sprite)
    {
        var node = base.Build(sprite);
        // Removes the folder to find the colour: "shapes/circle" becomes "circle".
        node.Get<PictureAsset>()!.Picture.Color = Colors[sprite["shapes/".Length..]];
        return node;
    }
}
