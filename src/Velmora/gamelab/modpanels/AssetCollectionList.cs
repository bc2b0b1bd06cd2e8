namespace Velmora;

/// <summary>
/// A picker for the set of objects that a game is played with: first the player's own picture collections, then the game's stock
/// collections.
/// </summary>
public sealed class AssetCollectionList : CollectionPicker<string, AssetCollectionListItem>
{
    /// <summary>Card shows one object of a collection, Floating three side by side.</summary>
    public enum Style
    {
        Card,
        Floating,
    }

    [Inject]
    private readonly AssetCollectionListItem.Factory _itemFactoryCardStyle = null!;

    [Inject]
    private readonly AssetCollectionListItem_Floating.Factory _itemFactoryFloatingStyle = null!;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private List<string> _presetCollectionKeys = [];
    private Action<ConfigurableAssetCollectionInfo>? _collectionSelectedCallback;
    private string _customTemplateKey = "";
    private Style _style;

    /// <summary>The stock collection that was picked last.</summary>
    private ConfigurableAssetCollectionInfo? _selectedItemCollection;

    /// <summary>Must be called before <c>Init</c>.</summary>
    public AssetCollectionList SetStyle(Style style)
    {
        _style = style;
        return this;
    }

    /// <param name="presetCollectionKeys">Keys of the game's stock collections, in their order.</param>
    /// <param name="customTemplateKey">Key of the asset that shows one of the player's pictures.</param>
    /// <param name="minSize">Minimum number of pictures in a player's collection; smaller ones cannot be picked.</param>
    /// <param name="collectionSelectedCallback">Receives each picked collection.</param>
    public void Init(
        IEnumerable<string> presetCollectionKeys,
        string customTemplateKey,
        int minSize,
        Action<ConfigurableAssetCollectionInfo> collectionSelectedCallback
    )
    {
        _presetCollectionKeys = [.. presetCollectionKeys];
        (_customTemplateKey, _minSize, _collectionSelectedCallback) = (customTemplateKey, minSize, collectionSelectedCallback);
        Init(OwnCollections.Select(collection => collection.id).Concat(_presetCollectionKeys), null, OnSelectionChanged);
        CanEdit = false;
    }

    /// <summary>Marks the collection that the game uses now.</summary>
    public void ShowPresent(ConfigurableAssetCollectionInfo? things)
    {
        var own = OwnCollections.FirstOrDefault(set => things?.fileNames is { Length: > 0 } names && names.SequenceEqual(set.fileNames));
        // Cards with fruits have no entry of their own; they belong to the fruits.
        ShowPresent(own?.id ?? (things?.assetKey == FruitCards.Collection ? Fruits.Collection : things?.assetKey));
    }

    protected override int Columns => _style == Style.Card ? PickerCell.Usual : 3;

    protected override WidgetFactory<AssetCollectionListItem> GetItemFactory() =>
        _style == Style.Card ? _itemFactoryCardStyle : _itemFactoryFloatingStyle;

    protected override string GetAssetKey(string datum) => datum;

    protected override string? EntryOf(PlayerAsset asset) => (asset as PlayerImageCollectionAsset)?.id;

    protected override bool IsStock(string datum) => _presetCollectionKeys.Contains(datum);

    protected override PlayerImageCollectionAsset? Own(string id)
    {
        var own = _playerAssetLibraryManager.PlayerImageCollectionAssets.FirstOrDefault(collection => collection.id == id);
        if (own == null)
            Log.Error($"Could not find player image collection with id {id}");
        return own;
    }

    protected override void InitListItem(AssetCollectionListItem listItem, string data)
    {
        if (!IsStock(data))
            listItem.SetAsCustom(_customTemplateKey);
        base.InitListItem(listItem, data);
    }

    protected override void View(string datum)
    {
        if (_selectedItemCollection is { } info)
            ViewCollection(datum, info.assetKey, popup => popup.Setup(info));
    }

    private async void OnSelectionChanged(List<string> selected)
    {
        if (selected.FirstOrDefault() is not { Length: > 0 } key)
            return;
        ConfigurableAssetCollectionInfo? info = null;
        if (!IsStock(key))
            info = Own(key) is { } own ? new() { assetKey = _customTemplateKey, fileNames = own.fileNames } : null;
        else if (await _assetManager.LoadAsset<ConfigurableAssetPresetCollection>(key) is { } stock)
            info = _selectedItemCollection = new() { assetKey = key, Size = stock.presetList.Count };
        // The player may have picked another collection while this one was loading.
        if (info != null && SelectedData.FirstOrDefault() == key)
            _collectionSelectedCallback?.Invoke(info);
    }

    public override void Reset()
    {
        base.Reset();
        _style = Style.Card;
        _selectedItemCollection = null;
    }

    [Template(ModWidgetKeys.ASSET_COLLECTION_LIST)]
    private static Node Build() => Build<AssetCollectionList>();
}
