namespace Velmora;

/// <summary>The default items of most games.</summary>
public sealed class Fruits() : PictureCollection(Collection, "Fruit", "fruits", All33)
{
    public const string Collection = "Collection_Fruits";

    /// <summary>The first fruits differ the most, because small previews show only these.</summary>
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

    /// <summary>The fruit that replaces an item if it cannot be loaded. The number selects it.</summary>
    internal static string StandInPicture(int item) => "fruits/" + All33[item % All33.Length];

    /// <inheritdoc cref="StandInPicture"/>
    internal static ConfigurableMinigameAssetInfo StandIn(int item) => new() { key = ItemKey("Fruit", All33[item % All33.Length]) };
}

/// <summary>The same fruits on cards.</summary>
public sealed class FruitCards() : PictureCollection(Collection, "FruitCard", "fruits", Fruits.All33)
{
    public const string Collection = "Collection_Fruits_Cards";

    protected override Node Build(string sprite) => PictureAsset.OnCard(sprite);
}

/// <summary>Targets for the light beam.</summary>
public sealed class LaserFruits() : PictureCollection(Collection, "LaserFruit", "fruits", Fruits.All33[..10])
{
    public const string Collection = "Laser_Fruit";
}
