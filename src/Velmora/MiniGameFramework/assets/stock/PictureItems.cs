namespace Velmora;

/// <summary>Pictures of the fair on cards. They are the same as in the jigsaw puzzles.</summary>
public sealed class PictureItems()
    : PictureCollection(
        "Collection_Pictures",
        "Picture",
        "pictures",
        "balloon-meadow",
        "night-parade",
        "squid-reef",
        "autumn-train",
        "mountain-hut",
        "space-fair",
        "sheep-farm",
        "harbour",
        "rainy-city",
        "toy-shop",
        "treehouse",
        "jungle-friends",
        "kitchen-table",
        "market-street",
        "wheel-at-dusk",
        "fair-from-above",
        "class-photo",
        "beach-from-above",
        "busy-bridge"
    )
{
    protected override Node Build(string sprite) => PictureAsset.OnCard(sprite, framed: true);
}
