namespace Velmora;

/// <summary>
/// A picker for stock colours and the game's own colour. Games use colours, but the store uses keys: this list translates between them.
/// </summary>
public class ColorAssetList : ModListWidget<string, ColorAssetListItem>
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private List<string> _colorOptions = [];
    private Action<Rgba>? _colorSelectionCallback;

    /// <summary>Store keys by the colour's hexadecimal code. It is loaded when the list is opened.</summary>
    private Task<Dictionary<string, string>>? _colorLookup;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    protected override int Columns => PickerCell.Swatches;

    /// <param name="selectionCallback">Receives each picked colour. All channels are 0 when nothing is selected any more.</param>
    /// <param name="own">The game's original colour, which becomes the first entry; the default value adds none.</param>
    public void Init(IEnumerable<string> colorKeys, Action<Rgba> selectionCallback, Rgba own = default)
    {
        _colorSelectionCallback = selectionCallback;
        Init(own == default ? colorKeys : colorKeys.Prepend(StockColors.EntryOf(own)).Distinct(), null, OnSelectionChanged);
    }

    /// <summary>Offers the default colours of this list.</summary>
    public void Init(Action<Rgba> selectionCallback, Rgba own = default) => Init(_colorOptions, selectionCallback, own);

    public override void Init(
        IEnumerable<string> dataSet,
        Action<string>? onItemClicked = null,
        Action<List<string>>? onSelectionChanged = null
    )
    {
        base.Init(dataSet, onItemClicked, onSelectionChanged);
        _colorLookup = BuildColorLookup(Data!);
    }

    /// <summary>Does nothing when the list doesn't contain the colour.</summary>
    public async void SelectItem(Rgba color, bool animate = true)
    {
        if (await KeyOf(color) is { } key)
            SelectItem(key, animate);
    }

    /// <summary>Marks the colour that the game uses now.</summary>
    public async void ShowPresent(Rgba color)
    {
        // Without "base", the key would be converted to a colour.
        if (await KeyOf(color) is { } key)
            base.ShowPresent(key);
    }

    // Without this overload, a key would be converted to a colour.
    public new void SelectItem(string key, bool animate = true) => base.SelectItem(key, animate);

    protected async Task<string?> KeyOf(Rgba color) => _colorLookup == null ? null : (await _colorLookup).GetValueOrDefault(Hex(color));

    protected override string GetAssetKey(string key) => key;

    private async Task<Dictionary<string, string>> BuildColorLookup(List<string> keys)
    {
        var lookup = new Dictionary<string, string>();
        foreach (var key in keys)
        {
            if (await StockColors.Load(_assetManager, key) is { } color)
                lookup[Hex(color)] = key;
        }
        return lookup;
    }

    private static string Hex(Rgba color) => color.ToSkColor().ToString();

    private async void OnSelectionChanged(List<string> selected)
    {
        var key = selected.FirstOrDefault();
        var color = string.IsNullOrEmpty(key) ? null : await StockColors.Load(_assetManager, key);
        // The player may have picked another colour while this one was loading.
        if (SelectedData.FirstOrDefault() == key)
            _colorSelectionCallback?.Invoke(color ?? default);
    }

    [Template(ModWidgetKeys.COLOR_LIST)]
    private static Node Build() => Build<ColorAssetList>();

    protected static Node Build<T>()
        where T : ColorAssetList, new()
    {
        var node = new Node("ColorList");
        PickerCell.Grid(node);
        node.Add<T>()._colorOptions = [.. StockColors.Keys];
        return node;
    }
}

public sealed class ColorAssetListItem : PickerItem<string>
{
    [WidgetPool("ModPanel/ColorAssetListItem", 20)]
    public sealed class Factory : WidgetFactory<ColorAssetListItem>;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private Box[] _colorTargets = [];

    public override async void Refresh()
    {
        if (Data is not { } key)
            return;
        var color = await StockColors.Load(_assetManager, key);
        if (Data != key)
            return;
        foreach (var target in _colorTargets)
            target.Style = target.Style with { Fill = color ?? default };
    }

    [Template("Injected/Widgets/ModPanel/ColorAssetListItem")]
    private static Node Build()
    {
        var node = InCell<ColorAssetListItem>(10, out var item, out var face);
        var paint = face.AddBox(new BoxStyle { Corner = PickerCell.FaceCorner });
        paint.Hits = false;
        item._colorTargets = [paint];
        return node;
    }
}
