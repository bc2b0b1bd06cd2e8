namespace Velmora;

/// <summary>What most games with items play with unless somebody chose something else.</summary>
public sealed class Fruits() : PictureCollection(Collection, "Fruit", "fruits", All33)
{
    public const string Collection = "Collection_Fruits";

    /// <summary>The first ones differ most: small previews take them from the front.</summary>
    internal static readonly string[] All33 =
    [
        "strawberry",
        "banana",
        "grapes",
        "apple-green",
        "orange",
        "blueberry",
        "watermelon",
        "pineapple",
        "cherry",
        "pear",
        "kiwi",
        "lemon",
        "plum",
        "coconut",
        "raspberry",
        "avocado",
        "dragon-fruit",
        "peach",
        "lime",
        "fig",
        "apple-red",
        "star-fruit",
        "melon",
        "blackberry",
        "papaya",
        "pomegranate",
        "mango",
        "gooseberry",
        "lychee",
        "olive",
        "grapefruit",
        "passion-fruit",
        "apricot",
    ];

    /// <summary>In place of an item that cannot be loaded: the fruit of the same number.</summary>
    internal static string StandInPicture(int item) => "fruits/" + All33[item % All33.Length];

    /// <inheritdoc cref="StandInPicture"/>
    internal static ConfigurableMinigameAssetInfo StandIn(int item) => new() { key = ItemKey("Fruit", All33[item % All33.Length]) };
}

/// <summary>The same fruits, each on a card.</summary>
public sealed class FruitCards() : PictureCollection(Collection, "FruitCard", "fruits", Fruits.All33)
{
    public const string Collection = "Collection_Fruits_Cards";

    protected override Node Build(string sprite) => PictureAsset.OnCard(sprite);
}

/// <summary>What the light beam is led to.</summary>
public sealed class LaserFruits() : PictureCollection(Collection, "LaserFruit", "fruits", Fruits.All33[..10])
{
    public const string Collection = "Laser_Fruit";
}
