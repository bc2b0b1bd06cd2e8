using System.Globalization;

namespace Velmora;

/// <summary>A built-in collection of assets. To add one, just create a subclass: all subclasses are found automatically.</summary>
public abstract class StockCollection
{
    /// <summary>The collections for games that work with any items.</summary>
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

    /// <summary>
    /// The presets of the collection. Do not change their number or order: both players of a duel must get the same puzzle.
    /// </summary>
    public abstract IReadOnlyList<ConfigurableMinigameAssetPreset> Presets { get; }

    /// <summary>Registers the templates of the presets. Called for each collection when the app starts.</summary>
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

/// <summary>A collection with one item for each sprite. For example, "Grocery_Roll" shows groceries/roll.</summary>
/// <param name="prefix">Prefix of all item keys.</param>
/// <param name="folder">Folder of the sprites.</param>
/// <param name="names">Names of the sprites in the folder.</param>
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

    // "apple-red" becomes Prefix_AppleRed.
    protected static string ItemKey(string prefix, string name) =>
        prefix + "_" + string.Concat(CultureInfo.InvariantCulture.TextInfo.ToTitleCase(name).Split('-'));
}
