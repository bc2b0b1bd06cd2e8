namespace Velmora;

/// <summary>Picks a preset: a whole look of an asset.</summary>
public abstract class AssetPresetList : ModListWidget<ConfigurableMinigameAssetPreset, AssetPresetListItem>
{
    [Inject] private readonly AssetPresetListItem.SelectableBorderFactory _selectableBorderFactory = null!;

    protected override WidgetFactory<AssetPresetListItem> GetItemFactory() => _selectableBorderFactory;

    protected override string GetAssetKey(ConfigurableMinigameAssetPreset preset) =>
        preset.storeOverrideKey.Length > 0 ? preset.storeOverrideKey : preset.key;
}

public sealed class AssetPresetListItem : InfiniteListItem<ConfigurableMinigameAssetPreset>
{
    [WidgetPool("ModPanel/AssetPresetListItem_SelectableBorder", 10)]
    public sealed class SelectableBorderFactory : WidgetFactory<AssetPresetListItem>;

    private PickerCell _cell = null!;
    private MinigameAssetPresetWidget _presetWidget = null!;

    public override void Refresh() => _presetWidget.Setup(Data);

    public override void SetSelected(bool isSelected, bool animate) => _cell.SetSelected(isSelected, animate);

    public override void Reset()
    {
        _presetWidget.Reset();
        SetSelected(false, animate: false);
        base.Reset();
    }

    [Template("Injected/Widgets/ModPanel/AssetPresetListItem_SelectableBorder")]
    private static Node Build()
    {
        var node = new Node("Preset");
        var item = node.Add<AssetPresetListItem>();
        item._cell = PickerCell.On(node, 14);
        item._presetWidget = MinigameAssetPresetWidget.On(item._cell.Face);
        return node;
    }
}
