using Material.Icons;

namespace Velmora;

/// <summary>
/// Picks the things a game is played with: the player's own picture collections first, then the game's stock collections.
/// </summary>
public sealed class AssetCollectionList : ModListWidget<string, AssetCollectionListItem>
{
    /// <summary>Card: one thing fills the cell. Floating: three of them side by side.</summary>
    public enum Style { Card, Floating }

    [Inject] private readonly AssetCollectionListItem.Factory _itemFactoryCardStyle = null!;
    [Inject] private readonly AssetCollectionListItem_Floating.Factory _itemFactoryFloatingStyle = null!;
    [Inject] private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;
    [Inject] private readonly ConfigurableMinigameAssetManager _assetManager = null!;
    [Inject] private readonly DisplayManager _displayManager = null!;
    [Inject] private readonly SignalBus _signals = null!;

    private List<string> _presetCollectionKeys = [];
    private Action<ConfigurableAssetCollectionInfo>? _collectionSelectedCallback;
    private string _customTemplateKey = "";
    private int _minSize;
    private Style _style;
    private Slab _editCollectionButton = null!;

    /// <summary>The stock collection picked last.</summary>
    private ConfigurableAssetCollectionInfo? _selectedItemCollection;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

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
        PickerCell.Columns((InfiniteGridLayoutGroup)Layout, _style == Style.Card ? 5 : 3);
        var own = _playerAssetLibraryManager.PlayerImageCollectionAssets.LastUsedFirst().Select(collection => collection.id);
        Init(own.Concat(_presetCollectionKeys), null, OnSelectionChanged);
        _editCollectionButton.Node.On = false;
    }

    protected override WidgetFactory<AssetCollectionListItem> GetItemFactory() =>
        _style == Style.Card ? _itemFactoryCardStyle : _itemFactoryFloatingStyle;

    protected override string GetAssetKey(string datum) => datum;

    protected override void InitListItem(AssetCollectionListItem listItem, string data)
    {
        if (!_presetCollectionKeys.Contains(data)) listItem.SetAsCustom(_customTemplateKey);
        base.InitListItem(listItem, data);
    }

    protected override void OnItemClicked(string data)
    {
        if (!_presetCollectionKeys.Contains(data))
        {
            if (Own(data) is not { } own) return;
            if (own.size < _minSize)
            {
                _signals.Fire(new QueryAlertSignal(
                    "This collection does not contain enough items.", "Edit Collection", "",
                    response =>
                    {
                        if (response == 0) EditCollection(own);
                    },
                    popup => popup.SetDismissable()));
                return;
            }
        }
        _editCollectionButton.Node.On = true;
        base.OnItemClicked(data);
    }

    private async void OnSelectionChanged(List<string> selected)
    {
        if (selected.FirstOrDefault() is not { Length: > 0 } key) return;
        ConfigurableAssetCollectionInfo? info = null;
        if (!_presetCollectionKeys.Contains(key))
            info = Own(key) is { } own ? new() { assetKey = _customTemplateKey, fileNames = own.fileNames } : null;
        else if (await _assetManager.LoadAsset<ConfigurableAssetPresetCollection>(key) is { } stock)
            info = _selectedItemCollection = new() { assetKey = key, Size = stock.presetList.Count };
        // Something else was chosen meanwhile.
        if (info != null && SelectedData.FirstOrDefault() == key) _collectionSelectedCallback?.Invoke(info);
    }

    protected override string? EntryOf(PlayerAsset asset) => (asset as PlayerImageCollectionAsset)?.id;

    public void OnClick_AddCollection() => EditCollection(null);

    public void OnClick_EditCollection()
    {
        if (SelectedData.FirstOrDefault() is not { Length: > 0 } key) return;
        if (_presetCollectionKeys.Contains(key))
        {
            if (_selectedItemCollection != null) ViewCollection(_selectedItemCollection);
        }
        else if (Own(key) is { } own)
        {
            EditCollection(own);
        }
    }

    /// <param name="collection">None begins a new one.</param>
    public void EditCollection(PlayerImageCollectionAsset? collection) =>
        _displayManager.OpenPopup<EditImageCollectionPopup>().Setup(_minSize, collection);

    public void ViewCollection(ConfigurableAssetCollectionInfo info)
    {
        var popup = _displayManager.OpenPopup<ViewImageCollectionPopup>();
        popup.Setup(info);
        if (string.IsNullOrEmpty(_selectedLockedItemKey) || _selectedLockedItemKey != info.assetKey) return;
        popup.SetupCheckoutWidget(_selectedLockedItemKey, _minigameKey!, Copy(_selectedLockedItemKey)!);
    }

    private PlayerImageCollectionAsset? Own(string id)
    {
        var own = _playerAssetLibraryManager.PlayerImageCollectionAssets.FirstOrDefault(collection => collection.id == id);
        if (own == null) Log.Error($"Could not find player image collection with id {id}");
        return own;
    }

    public override void Reset()
    {
        base.Reset();
        _style = Style.Card;
        _selectedItemCollection = null;
        if (_editCollectionButton != null) _editCollectionButton.Node.On = false;
    }

    [Template(ModWidgetKeys.ASSET_COLLECTION_LIST)]
    private static Node Build()
    {
        var node = new Node("AssetCollectionList");
        PickerCell.Grid(node);
        var list = node.Add<AssetCollectionList>();
        list.FirstCell = FirstCell.In(node, "New set");
        list.FirstCell.Click.Clicked += list.OnClick_AddCollection;
        var edit = new Node("Edit", node) { On = false };
        edit.Box.Pin(1, 0).Size = new(84);
        edit.Box.Place = new(-Look.Margin, Look.Margin);
        list._editCollectionButton = Slab.On(edit, SlabKind.Light, "", TextStyle.Button, MaterialIconKind.Pencil, corner: 30);
        list._editCollectionButton.Clicked += list.OnClick_EditCollection;
        return node;
    }
}
