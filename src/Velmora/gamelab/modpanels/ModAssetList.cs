namespace Velmora;

/// <summary>
/// Picks an asset for one place in a game: a hero, a target, a shape. Every cell shows the asset itself. The list may also offer the
/// player's own pictures, each in a frame.
/// </summary>
public class ModAssetList : ModListWidget<string, ModAssetListItem>
{
    private static readonly PlayerImageMinigameAssetPreset DefaultFrame = new() { key = PlayerImageMinigameAsset.Card };

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibrary = null!;

    [Inject]
    private readonly PlayerPictures _pictures = null!;

    private InfiniteListItemSelectionType _selectionType;
    private Rgba? _defaultItemColor;
    private PlayerImageMinigameAssetPreset? _playerImageFrame;
    private Action<ConfigurableMinigameAssetInfo>? _onAssetClicked;
    private Action<ConfigurableMinigameAssetInfo?>? _onAssetSelected;

    protected override InfiniteListItemSelectionType SelectionType => _selectionType;

    public bool UsingPlayerImages => _playerImageFrame != null;

    /// <summary>Single, or SingleOrNone for a place that may stay empty. Without it a click chooses nothing.</summary>
    public ModAssetList SetSelectionType(InfiniteListItemSelectionType selectionType)
    {
        _selectionType = selectionType;
        return this;
    }

    /// <summary>Tints the assets that take a colour. Before <c>Init</c>.</summary>
    public ModAssetList SetDefaultItemColor(Rgba color)
    {
        _defaultItemColor = color;
        return this;
    }

    /// <summary>The player's own pictures come first, in this frame or on a card. Before <c>Init</c>.</summary>
    public ModAssetList UsePlayerImages(PlayerImageMinigameAssetPreset? playerImageFrame = null)
    {
        _playerImageFrame = playerImageFrame ?? DefaultFrame;
        return this;
    }

    /// <param name="dataSet">Keys of assets.</param>
    /// <param name="onAssetClicked">Gets the asset of every click.</param>
    /// <param name="onAssetSelected">Gets the chosen asset; none only where the place may stay empty.</param>
    public virtual void Init(
        IEnumerable<string> dataSet,
        Action<ConfigurableMinigameAssetInfo>? onAssetClicked,
        Action<ConfigurableMinigameAssetInfo?>? onAssetSelected
    )
    {
        (_onAssetClicked, _onAssetSelected) = (onAssetClicked, onAssetSelected);
        Init(PlayerImages.Concat(dataSet), null, OnSelectionChanged);
    }

    /// <summary>What the game has now: one of the keys or a picture of the player's own.</summary>
    public void ShowPresent(ConfigurableMinigameAssetInfo? asset) =>
        ShowPresent(PlayerImages.FirstOrDefault(picture => asset?.configJson?.Contains(picture) == true) ?? asset?.key);

    protected override string GetAssetKey(string datum) => datum;

    protected override void InitListItem(ModAssetListItem listItem, string data)
    {
        if (_defaultItemColor is { } color)
            listItem.SetColor(color);
        if (PlayerImages.Contains(data))
        {
            listItem.SetAsPlayerImage(_playerImageFrame!);
            _pictures.OfferRemoval(listItem, data);
        }
        base.InitListItem(listItem, data);
    }

    protected override void OnItemClicked(string data)
    {
        base.OnItemClicked(data);
        _onAssetClicked?.Invoke(ConvertDataToInfo(data));
    }

    private void OnSelectionChanged(List<string> selected)
    {
        if (selected is [var first, ..])
            _onAssetSelected?.Invoke(ConvertDataToInfo(first));
        else if (_selectionType == InfiniteListItemSelectionType.SingleOrNone)
            _onAssetSelected?.Invoke(null);
    }

    protected override bool OffersOwn => UsingPlayerImages;

    protected override string? EntryOf(PlayerAsset asset) => (asset as PlayerImageAsset)?.fileName;

    private IEnumerable<string> PlayerImages =>
        UsingPlayerImages ? _playerAssetLibrary.playerImageAssets.Select(image => image.fileName) : [];

    private ConfigurableMinigameAssetInfo ConvertDataToInfo(string datum) =>
        PlayerImages.Contains(datum) ? _playerImageFrame!.With(datum) : new() { key = datum, configJson = "{}" };

    public override void Reset()
    {
        base.Reset();
        (_defaultItemColor, _playerImageFrame) = (null, null);
    }

    [Template(ModWidgetKeys.ASSET_LIST)]
    private static Node Build() => Build<ModAssetList>();

    protected static Node Build<T>()
        where T : ModAssetList, new()
    {
        var node = new Node("AssetList");
        PickerCell.Grid(node);
        var list = node.Add<T>();
        list.FirstCell = FirstCell.In(node, "Photo");
        list.FirstCell.Node.Add<ImagePickerButton>().ImageSelectedEvent += path => list._pictures.Upload(path, circleMode: true);
        return node;
    }
}

public sealed class ModAssetListItem : PickerItem<string>
{
    [WidgetPool("ModPanel/ModAssetListItem", 20)]
    public sealed class Factory : WidgetFactory<ModAssetListItem>;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private AssetSlot _assetParent = null!;
    private PlayerImageMinigameAssetPreset? _playerImageFrame;
    private Rgba? _defaultItemColor;

    public void SetColor(Rgba color)
    {
        _defaultItemColor = color;
        ApplyColor();
    }

    /// <summary>The datum is the file name of one of the player's pictures.</summary>
    public void SetAsPlayerImage(PlayerImageMinigameAssetPreset frame) => _playerImageFrame = frame;

    public override async void Refresh()
    {
        if (Data is not { } key)
            return;
        var info = _playerImageFrame?.With(key) ?? new() { key = key, configJson = "{}" };
        await _assetParent.Show(_assetManager, info);
        ApplyColor();
    }

    private void ApplyColor()
    {
        if (_defaultItemColor is not { } color || _assetParent.Asset is not TintableMinigameAsset { config: { } config } asset)
            return;
        config.tintColor = color;
        asset.ProcessConfig();
    }

    public override void Reset()
    {
        (_playerImageFrame, _defaultItemColor) = (null, null);
        _assetParent.Clear();
        base.Reset();
    }

    [Template("Injected/Widgets/ModPanel/ModAssetListItem")]
    private static Node Build()
    {
        var node = InCell<ModAssetListItem>(6, out var item, out var face);
        face.Add<OpacityGroup>().BlocksHits = false;
        // A ground goes on beyond the cell.
        face.Add<Mask>().Corner = PickerCell.FaceCorner;
        item._assetParent = face.Add<AssetSlot>();
        return node;
    }
}
