using System.Globalization;

namespace Velmora;

/// <summary>
/// Assets that are made together, by the collection's key. Every class of this kind is found by itself: a game's own collection
/// is a new class, nothing else.
/// </summary>
public abstract class StockCollection
{
    /// <summary>What games offer whose things may be anything.</summary>
    public static readonly string[] Themes =
    [
        Fruits.Collection,
        "Collection_Grocery",
        "Collection_Critters",
        "Collection_Toys",
        "Collection_Vehicles",
        "Collection_Tools",
        "Collection_Shapes",
        "Collection_Pictures",
    ];

    public abstract string Key { get; }

    /// <summary>Their number and order belong to the puzzle: both players of a duel need the same.</summary>
    public abstract IReadOnlyList<ConfigurableMinigameAssetPreset> Presets { get; }

    /// <summary>Called for every collection when the app starts: templates that the presets need.</summary>
    protected virtual void RegisterTemplates() { }

    public static IEnumerable<StockCollection> All => AppCode.OneOfEach<StockCollection>();

    public static void RegisterAll(ContentStore content)
    {
        StockGradients.Register(content);
        StockColors.Register(content);
        StockPalettes.Register(content);
        foreach (var collection in All)
        {
            collection.RegisterTemplates();
            content.Add(collection.Key, () => new ConfigurableAssetPresetCollection(collection.Presets));
        }
    }
}

/// <summary>Pictures of the content as items, each with a key of its own: "Grocery_Roll" shows groceries/roll.</summary>
/// <param name="prefix">Begins the key of every item.</param>
/// <param name="folder">The sprite folder.</param>
/// <param name="names">The sprites in it.</param>
public abstract class PictureCollection(string key, string prefix, string folder, params string[] names) : StockCollection
{
    public override string Key => key;

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> Presets =>
        [
            .. names.Select(name => new ConfigurableMinigameAssetPreset
            {
                name = name,
                key = ItemKey(prefix, name),
                uiIcon = $"{folder}/{name}",
            }),
        ];

    protected virtual Node Build(string sprite) => PictureAsset.New(sprite);

    protected override void RegisterTemplates()
    {
        foreach (var name in names)
            Templates.Register(ItemKey(prefix, name), () => Build($"{folder}/{name}"));
    }

    // "apple-red" is Prefix_AppleRed.
    protected static string ItemKey(string prefix, string name) =>
        prefix + "_" + string.Concat(CultureInfo.InvariantCulture.TextInfo.ToTitleCase(name).Split('-'));
}
