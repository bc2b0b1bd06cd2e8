namespace Velmora;

/// <summary>
/// A picker for one asset of a game, such as a hero, a target or a shape. Every cell shows a live view of the asset. The list can also
/// offer the player's own pictures, each in a frame.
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

    /// <summary>Single, or SingleOrNone if the game also works without the asset. Without this call, clicks select nothing.</summary>
    public ModAssetList SetSelectionType(InfiniteListItemSelectionType selectionType)
    {
        _selectionType = selectionType;
        return this;
    }

    /// <summary>Tints the assets that can have any colour. Must be called before <c>Init</c>.</summary>
    public ModAssetList SetDefaultItemColor(Rgba color)
    {
        _defaultItemColor = color;
        return this;
    }

    /// <summary>Offers the player's own pictures first, in this frame or on a card. Must be called before <c>Init</c>.</summary>
    public ModAssetList UsePlayerImages(PlayerImageMinigameAssetPreset? playerImageFrame = null)
    {
        _playerImageFrame = playerImageFrame ?? DefaultFrame;
        return this;
    }

    /// <param name="dataSet">Keys of the assets.</param>
    /// <param name="onAssetClicked">Receives the asset of each click.</param>
    /// <param name="onAssetSelected">Receives each selected asset; null only with SingleOrNone.</param>
    public virtual void Init(
        IEnumerable<string> dataSet,
        Action<ConfigurableMinigameAssetInfo>? onAssetClicked,
        Action<ConfigurableMinigameAssetInfo?>? onAssetSelected
    )
    {
        (_onAssetClicked, _onAssetSelected) = (onAssetClicked, onAssetSelected);
        Init(PlayerImages.Concat(dataSet), null, OnSelectionChanged);
    }

    /// <summary>Marks the asset or own picture that the game uses now.</summary>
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

    /// <summary>The entry is the file name of one of the player's pictures.</summary>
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
        // Backgrounds are larger than the cell.
        face.Add<Mask>().Corner = PickerCell.FaceCorner;
        item._assetParent = face.Add<AssetSlot>();
        return node;
    }
}
