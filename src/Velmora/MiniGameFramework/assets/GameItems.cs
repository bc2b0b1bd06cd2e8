namespace Velmora;

/// <summary>
/// The items that a round is played with. Loaded before play, then shown in any cell by their number. Draw numbers below
/// <see cref="Count"/>: it is the same for both players of a duel, also when one of them cannot load a picture.
/// </summary>
public sealed class GameItems
{
    /// <summary>A shared game may name any number of pictures.</summary>
    private const int Most = 100;

    private readonly ConfigurableMinigameAssetManager _assets;
    private readonly List<ConfigurableMinigameAssetInfo> _items;

    private GameItems(ConfigurableMinigameAssetManager assets, List<ConfigurableMinigameAssetInfo> items) =>
        (_assets, _items) = (assets, items);

    public int Count => _items.Count;

    /// <summary>Key of an item's asset; those of a stock collection have one each.</summary>
    public string Key(int item) => _items[item].key!;

    /// <summary>Loads the background and the items together.</summary>
    /// <param name="ground">The background is laid over it.</param>
    /// <param name="atLeast">
    /// What the game needs. A smaller or broken collection is replaced by the stock one. A game whose options may ask for more than
    /// that has bounds them by <see cref="Count"/> before it draws.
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
            Log.Warn($"'{collection?.assetKey}' has {items.Count} items where {atLeast} are needed: '{stock}' takes its place");
            items = await LoadItems(assets, ground, new() { assetKey = stock });
        }
        await painting;
        return new(assets, items);
    }

    /// <summary>Lays a background over the ground, behind all else; without one, or when it is broken, the ground stays as it is.</summary>
    public static async Task LoadBackground(ConfigurableMinigameAssetManager assets, Node ground, ConfigurableMinigameAssetInfo? background)
    {
        if (await TryLoad(assets, ground, background) is { } made)
            made.Node.Index = 0;
    }

    /// <summary>A single thing that fills its place: the chosen one, or the stock one when that is missing or broken.</summary>
    public static async Task<ConfigurableMinigameAsset> LoadOne(
        ConfigurableMinigameAssetManager assets,
        Node place,
        ConfigurableMinigameAssetInfo? chosen,
        string stock
    ) => await TryLoad(assets, place, chosen) ?? (await TryLoad(assets, place, new() { key = stock }))!;

    /// <summary>The same without a stock one: none when it is missing or broken. An opponent may have chosen it to stop the round.</summary>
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

    /// <summary>Shows an item in the cell, in place of the one before.</summary>
    /// <param name="card">False: also an item that lies on a card comes without it.</param>
    public Task<ConfigurableMinigameAsset?> Show(Node cell, int item, bool card = true) =>
        cell.GetOrAdd<AssetSlot>()
            .Show(async place =>
            {
                var made = await _assets.Create(_items[item], place).StretchToFillParent().Submit();
                if (!card && made?.Node.FindChild<ItemCard>(true) is { } under)
                    under.Visible = false;
                return made;
            });

    /// <summary>The cell shows no item any more, nor one that is still on its way.</summary>
    public static void Clear(Node cell) => cell.Get<AssetSlot>()?.Clear();

    private static async Task<List<ConfigurableMinigameAssetInfo>> LoadItems(
        ConfigurableMinigameAssetManager assets,
        Node owner,
        ConfigurableAssetCollectionInfo? collection
    )
    {
        if (collection == null)
            return [];
        // One of each stays here for the round: players' pictures are at hand as long as somebody shows them.
        var store = new Node("Items", owner) { On = false };
        try
        {
            if (collection.fileNames is not { Length: > 0 })
                await assets.WarmPictures(collection.assetKey);
            var made = await assets.CreateCollection(collection, store).SetLimit(Most).Submit();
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
