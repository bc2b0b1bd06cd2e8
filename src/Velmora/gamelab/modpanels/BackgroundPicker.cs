/*
 * Fills a background picker with the player's pictures, the stock gradients and the entries that a
 * subclass adds, and passes the selected entry to a callback. Gradient entries start with only a
 * key. The picker loads the gradient when the entry is selected, an item when it shows the entry,
 * and both keep the result in the entry itself, so that later uses need no loading. After each
 * load they check that the entry is still the current one. Call Init before ShowPresent, which
 * searches the entries of the list.
 */
namespace Velmora;

/// <summary>The common part of the pickers for backgrounds.</summary>
public abstract class BackgroundPicker<TInfo, TItem> : ModListWidget<TInfo, TItem>
    where TInfo : BackgroundInfo, new()
    where TItem : BackgroundItem<TInfo>
{
    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    [Inject]
    private readonly PlayerPictures _pictures = null!;

    private Action<TInfo?>? _selectionCallback;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    /// <summary>
    /// A picture counts before a gradient. An entry with neither, such as a preset, has no key.
    /// </summary>
    protected override string? GetAssetKey(TInfo info) => info.image?.fileName ?? info.gradientKey;

    protected override int Columns => PickerCell.Swatches;

    /// <param name="more">Further entries after the pictures and gradients.</param>
    /// <param name="own">The game's original gradient.</param>
    protected void Init(IEnumerable<TInfo> more, Action<TInfo?> selectionCallback, Gradient? own)
    {
        _selectionCallback = selectionCallback;
        var pictures = _playerAssetLibraryManager.playerImageAssets.LastUsedFirst().Select(image => new TInfo { image = image });
        var gradients = StockGradients.EntriesWith(own).Select(key => new TInfo { gradientKey = key });
        Init(pictures.Concat(gradients).Concat(more), null, OnSelectionChanged);
    }

    /// <summary>Marks the gradient that the game uses now.</summary>
    public void ShowPresent(Gradient gradient)
    {
        var key = StockGradients.EntryOf(gradient);
        ShowPresent(Data!.Find(info => info.gradientKey == key));
    }

    /// <summary>
    /// Prefers the entry that is already in the list, found by file name, and makes a new one only
    /// for a picture that the list lacks. Assets other than images give null.
    /// </summary>
    protected override TInfo? EntryOf(PlayerAsset asset) =>
        asset is PlayerImageAsset image ? Data!.Find(info => info.image?.fileName == image.fileName) ?? new() { image = image } : null;

    protected override void InitListItem(TItem listItem, TInfo data)
    {
        if (data.image is { isCustom: true } own)
            _pictures.OfferRemoval(listItem, own.fileName);
        base.InitListItem(listItem, data);
    }

    protected void Upload(string path) => _pictures.Upload(path, circleMode: false);

    private async void OnSelectionChanged(List<TInfo> selected)
    {
        var info = selected.FirstOrDefault();
        // Loads only when there is a key and no gradient yet; pictures and loaded gradients go
        // straight to the callback. With an empty selection, info is null, equals the empty
        // SelectedData below, and the callback receives null.
        if (info is { gradientKey: { } key, gradient: null })
            info.gradient = await StockGradients.Load(_assetManager, key);
        // The player may have picked another background while this one was loading.
        if (SelectedData.FirstOrDefault() == info)
            _selectionCallback?.Invoke(info);
    }
}

/// <summary>Shows a gradient or a picture.</summary>
public abstract class BackgroundItem<TInfo> : PickerItem<TInfo>
    where TInfo : BackgroundInfo
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private GradientEffect _gradientTarget = null!;
    private ModPicture _image = null!;

    public override void Refresh()
    {
        if (Data is not { } info)
            return;
        _gradientTarget.Node.On = info.gradientKey != null;
        _image.Node.On = info.image != null;
        // A picture with an empty file name is shown as none, although its node stays on.
        _ = _image.Show(info.image is { fileName: "" } ? null : info.image);
        if (info.gradientKey != null)
            SetupGradient(info);
    }

    private async void SetupGradient(TInfo info)
    {
        // The result stays in the entry even if the item shows another one by now; only the
        // painting is skipped then.
        info.gradient ??= await StockGradients.Load(_assetManager, info.gradientKey!);
        if (Data == info && info.gradient != null)
            _gradientTarget.Gradient = info.gradient;
    }

    public override void Reset()
    {
        _ = _image.Show(null);
        base.Reset();
    }

    /// <param name="face">The parent for everything else that the item shows.</param>
    protected static Node Build<T>(out Node face)
        where T : BackgroundItem<TInfo>, new()
    {
        // Refresh and Reset use both fields without a null check, so each concrete item must be
        // built through this method.
        var node = InCell<T>(10, out var item, out face);
        item._gradientTarget = PickerCell.Gradient(face);
        item._image = PickerCell.Picture(face);
        return node;
    }
}
