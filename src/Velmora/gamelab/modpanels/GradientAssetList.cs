namespace Velmora;

/// <summary>
/// A picker for stock gradients. The game's own gradient comes first; its entry is the stored form of the gradient instead of a key.
/// </summary>
public sealed class GradientAssetList : ModListWidget<string, GradientAssetListItem>
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private Action<Gradient?>? _gradientSelectionCallback;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    protected override int Columns => PickerCell.Swatches;

    /// <param name="selectionCallback">Receives each picked gradient; null when nothing is selected any more.</param>
    /// <param name="own">The game's original gradient.</param>
    public void Init(Action<Gradient?> selectionCallback, Gradient? own = null)
    {
        _gradientSelectionCallback = selectionCallback;
        Init(StockGradients.EntriesWith(own), null, OnSelectionChanged);
    }

    /// <summary>Marks the gradient that the game uses now.</summary>
    public void ShowPresent(Gradient gradient) => ShowPresent(StockGradients.EntryOf(gradient));

    protected override string GetAssetKey(string key) => key;

    private async void OnSelectionChanged(List<string> selected)
    {
        var key = selected.FirstOrDefault();
        var gradient = string.IsNullOrEmpty(key) ? null : await StockGradients.Load(_assetManager, key);
        // The player may have picked another gradient while this one was loading.
        if (SelectedData.FirstOrDefault() == key)
            _gradientSelectionCallback?.Invoke(gradient);
    }

    [Template(ModWidgetKeys.GRADIENT_LIST)]
    private static Node Build()
    {
        var node = new Node("GradientList");
        PickerCell.Grid(node);
        node.Add<GradientAssetList>();
        return node;
    }
}

public sealed class GradientAssetListItem : PickerItem<string>
{
    [WidgetPool("ModPanel/GradientAssetListItem", 20)]
    public sealed class Factory : WidgetFactory<GradientAssetListItem>;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private GradientEffect[] _gradientTargets = [];

    public override async void Refresh()
    {
        if (Data is not { } key || await StockGradients.Load(_assetManager, key) is not { } gradient || Data != key)
            return;
        foreach (var target in _gradientTargets)
            target.Gradient = gradient;
    }

    [Template("Injected/Widgets/ModPanel/GradientAssetListItem")]
    private static Node Build()
    {
        var node = InCell<GradientAssetListItem>(10, out var item, out var face);
        item._gradientTargets = [PickerCell.Gradient(face)];
        return node;
    }
}
