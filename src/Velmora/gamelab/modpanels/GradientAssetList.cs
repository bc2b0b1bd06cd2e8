namespace Velmora;

/// <summary>Picks one of the stock gradients.</summary>
public sealed class GradientAssetList : ModListWidget<string, GradientAssetListItem>
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private List<string> _gradientOptions = [];
    private Action<Gradient?>? _gradientSelectionCallback;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    /// <param name="selectionCallback">Gets the gradient of every click; none when nothing is selected any more.</param>
    public void Init(Action<Gradient?> selectionCallback)
    {
        _gradientSelectionCallback = selectionCallback;
        Init(_gradientOptions, null, OnSelectionChanged);
    }

    protected override string GetAssetKey(string key) => key;

    private async void OnSelectionChanged(List<string> selected)
    {
        var key = selected.FirstOrDefault();
        var asset = string.IsNullOrEmpty(key) ? null : await _assetManager.LoadAsset<GradientAsset>(key);
        // Something else was chosen meanwhile.
        if (SelectedData.FirstOrDefault() == key)
            _gradientSelectionCallback?.Invoke(asset?.gradient);
    }

    [Template(ModWidgetKeys.GRADIENT_LIST)]
    private static Node Build()
    {
        var node = new Node("GradientList");
        PickerCell.Grid(node);
        node.Add<GradientAssetList>()._gradientOptions = [.. StockGradients.Keys];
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
        if (Data is not { } key || await _assetManager.LoadAsset<GradientAsset>(key) is not { } asset || Data != key)
            return;
        foreach (var target in _gradientTargets)
            target.Gradient = asset.gradient;
    }

    [Template("Injected/Widgets/ModPanel/GradientAssetListItem")]
    private static Node Build()
    {
        var node = InCell<GradientAssetListItem>(10, out var item, out var face);
        item._gradientTargets = [PickerCell.Gradient(face)];
        return node;
    }
}
