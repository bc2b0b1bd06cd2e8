namespace Velmora;

/// <summary>
/// A picker for pictures: a random one, then the player's own, then the stock pictures. Optionally only the player's own.
/// </summary>
public sealed class ModImageList : ModListWidget<IModImage, ModImageListItem>
{
    [Inject]
    private readonly TextureManager _mgTextureManager = null!;

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    [Inject]
    private readonly PlayerPictures _pictures = null!;

    /// <summary>The entry for a random picture: an empty reference, which gives one of the stock pictures.</summary>
    private readonly ModImage _surprise = new();

    private bool _includeStockLibrary = true;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    protected override int Columns => PickerCell.Scenes;

    /// <summary>False leaves out the stock pictures and the random one. Must be called before <c>Init</c>.</summary>
    public ModImageList IncludeStockLibrary(bool include)
    {
        _includeStockLibrary = include;
        return this;
    }

    /// <param name="onImageSelected">Receives each picked picture; null when nothing is selected any more.</param>
    public void Init(Action<IModImage?> onImageSelected)
    {
        IEnumerable<IModImage> images = _playerAssetLibraryManager.playerImageAssets.LastUsedFirst();
        if (_includeStockLibrary)
            images = images.Prepend(_surprise).Concat(_mgTextureManager.stockImages);
        Init(images, null, selected => onImageSelected(selected.FirstOrDefault()));
    }

    /// <summary>Marks the stored picture by its file name.</summary>
    public override void ShowPresent(IModImage? image) =>
        base.ShowPresent(Data!.Find(entry => entry.fileName == image?.fileName) ?? _surprise);

    protected override string GetAssetKey(IModImage image) => image.fileName;

    protected override IModImage? EntryOf(PlayerAsset asset) => asset as PlayerImageAsset;

    protected override void InitListItem(ModImageListItem listItem, IModImage data)
    {
        if (data.isCustom)
            _pictures.OfferRemoval(listItem, data.fileName);
        base.InitListItem(listItem, data);
    }

    public override void Reset()
    {
        base.Reset();
        _includeStockLibrary = true;
    }

    [Template(ModWidgetKeys.MOD_IMAGE_LIST)]
    private static Node Build()
    {
        var node = new Node("ImageList");
        PickerCell.Grid(node);
        var list = node.Add<ModImageList>();
        list.FirstCell = FirstCell.In(node, "Photo");
        list.FirstCell.Node.Add<ImagePickerButton>().ImageSelectedEvent += path => list._pictures.Upload(path, circleMode: false);
        list.NoItemsGroup = node.Put("None", 75, 240, 600, 320);
        list.NoItemsGroup.AddEmpty("critters/koala", "Your picture here", "Tap the plus and pick a photo.", height: 320);
        return node;
    }
}

public sealed class ModImageListItem : PickerItem<IModImage>
{
    [WidgetPool("ModPanel/ModImageListItem", 20)]
    public sealed class Factory : WidgetFactory<ModImageListItem>;

    private ModPicture _image = null!;

    public override void Refresh()
    {
        var isSurprise = Data is { fileName: "" };
        IsSurprise = isSurprise;
        _ = _image.Show(isSurprise ? null : Data);
    }

    public override void Reset()
    {
        _ = _image.Show(null);
        base.Reset();
    }

    [Template("Injected/Widgets/ModPanel/ModImageListItem")]
    private static Node Build()
    {
        var node = InCell<ModImageListItem>(10, out var item, out var face);
        item._image = PickerCell.Picture(face);
        return node;
    }
}
