namespace Velmora;

/// <summary>
/// The items of a round. They are loaded before it starts and can then be shown in any cell by number. Draw random numbers below
/// <see cref="Count"/>: it is the same for both players of a duel, even if one of them cannot load a picture.
/// </summary>
public sealed class GameItems
{
    /// <summary>Maximum number of items. A shared game may list any number of pictures.</summary>
    private const int MaxItems = 100;

    private readonly ConfigurableMinigameAssetManager _assets;
    private readonly List<ConfigurableMinigameAssetInfo> _items;

    private GameItems(ConfigurableMinigameAssetManager assets, List<ConfigurableMinigameAssetInfo> items) =>
        (_assets, _items) = (assets, items);

    public int Count => _items.Count;

    /// <summary>Asset key of an item. In a built-in collection, each item has its own.</summary>
    public string Key(int item) => _items[item].key!;

    /// <summary>Loads the background and the items at the same time.</summary>
    /// <param name="ground">The node that the background covers.</param>
    /// <param name="atLeast">
    /// Minimum number of items. A smaller or broken collection is replaced by the default one. If the options of a game may ask
    /// for more, limit them to <see cref="Count"/> before drawing random numbers.
    /// </param>
    public static async Task<GameItems> Load(
        ConfigurableMinigameAssetManager assets,
        Node ground,
        ConfigurableMinigameAssetInfo? background,
        ConfigurableAssetCollectionInfo? collection,
        int atLeast,
        string stock = Fruits.Collection
    )
    {
        var painting = LoadBackground(assets, ground, background);
        var items = await LoadItems(assets, ground, collection);
        if (items.Count < atLeast)
        {
            Log.Warn($"'{collection?.assetKey}' has {items.Count} items, but {atLeast} are needed. '{stock}' is used instead");
            items = await LoadItems(assets, ground, new() { assetKey = stock });
        }
        await painting;
        return new(assets, items);
    }

    /// <summary>Shows a background on the ground, behind everything else. If it is missing or broken, the ground stays unchanged.</summary>
    public static async Task LoadBackground(ConfigurableMinigameAssetManager assets, Node ground, ConfigurableMinigameAssetInfo? background)
    {
        if (await TryLoad(assets, ground, background) is { } made)
            made.Node.Index = 0;
    }

    /// <summary>Loads one asset that fills the node. If the chosen one is missing or broken, loads the default one.</summary>
    public static async Task<ConfigurableMinigameAsset> LoadOne(
        ConfigurableMinigameAssetManager assets,
        Node place,
        ConfigurableMinigameAssetInfo? chosen,
        string stock
    ) => await TryLoad(assets, place, chosen) ?? (await TryLoad(assets, place, new() { key = stock }))!;

    /// <summary>
    /// Loads one asset that fills the node. Null if it is missing or broken: an opponent may have chosen it to stop the round.
    /// </summary>
    public static async Task<ConfigurableMinigameAsset?> TryLoad(
        ConfigurableMinigameAssetManager assets,
        Node place,
        ConfigurableMinigameAssetInfo? chosen
    )
    {
        try
        {
            return chosen == null ? null : await assets.Create(chosen, place).StretchToFillParent().Submit();
        }
        catch (Exception e)
        {
            Log.Error($"The asset {chosen?.key} cannot be shown", e);
            return null;
        }
    }

    /// <summary>Shows an item in the cell and removes the previous one.</summary>
    /// <param name="card">False hides the card of an item that has one.</param>
    public Task<ConfigurableMinigameAsset?> Show(Node cell, int item, bool card = true) =>
        cell.GetOrAdd<AssetSlot>()
            .Show(async place =>
            {
                var made = await _assets.Create(_items[item], place).StretchToFillParent().Submit();
                if (!card && made?.Node.FindChild<ItemCard>(true) is { } under)
                    under.Visible = false;
                return made;
            });

    /// <summary>Removes the item from the cell, even if it is still loading.</summary>
    public static void Clear(Node cell) => cell.Get<AssetSlot>()?.Clear();

    private static async Task<List<ConfigurableMinigameAssetInfo>> LoadItems(
        ConfigurableMinigameAssetManager assets,
        Node owner,
        ConfigurableAssetCollectionInfo? collection
    )
    {
        if (collection == null)
            return [];
        // Keep one asset of each item for the whole round: players' pictures stay in memory only while they are in use.
        var store = new Node("Items", owner) { On = false };
        try
        {
            if (collection.fileNames is not { Length: > 0 })
                await assets.WarmPictures(collection.assetKey);
            var made = await assets.CreateCollection(collection, store).SetLimit(MaxItems).Submit();
            return [.. made.Select((item, i) => item is PlayerImageMinigameAsset { IsEmpty: true } ? Fruits.StandIn(i) : Info(item))];
        }
        catch (Exception e)
        {
            Log.Error($"The items of {collection.assetKey} cannot be shown", e);
            store.Destroy();
            return [];
        }
    }

    private static ConfigurableMinigameAssetInfo Info(ConfigurableMinigameAsset item) =>
        new() { key = item.key, configJson = item.GetConfigJson() };
}
