namespace Velmora;

/// <summary>
/// Picks the things a game is played with: the player's own picture collections first, then the game's stock collections.
/// </summary>
public sealed class AssetCollectionList : CollectionPicker<string, AssetCollectionListItem>
{
    /// <summary>Card: one thing fills the cell. Floating: three of them side by side.</summary>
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

    /// <summary>The stock collection picked last.</summary>
    private ConfigurableAssetCollectionInfo? _selectedItemCollection;

    /// <summary>Before every <c>Init</c>.</summary>
    public AssetCollectionList SetStyle(Style style)
    {
        _style = style;
        return this;
    }

    /// <param name="presetCollectionKeys">The game's stock collections, in their order.</param>
    /// <param name="customTemplateKey">The asset that shows one of the player's pictures.</param>
    /// <param name="minSize">The player's collections with fewer pictures are refused.</param>
    /// <param name="collectionSelectedCallback">Gets the collection of every pick.</param>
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

    /// <summary>What the game has now: a stock collection or one of the player's own.</summary>
    public void ShowPresent(ConfigurableAssetCollectionInfo? things)
    {
        var own = OwnCollections.FirstOrDefault(set => things?.fileNames is { Length: > 0 } names && names.SequenceEqual(set.fileNames));
        // Fruits on cards are no theme of their own.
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
        // Something else was chosen meanwhile.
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
