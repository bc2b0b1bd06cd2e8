/*
 * Collects presets and shows them in cells of a selectable style. A screen sets style, selection
 * type and filter, adds presets and then calls Init, which hands a copy of the collected presets
 * to the base list. The base list in turn asks the overrides here for the factory, the filter and
 * the asset key. When the list is hidden with ClearOnDisable set, the collected presets go at once
 * and the shown entries one frame later.
 */
namespace Velmora;

/// <summary>A picker for presets. A preset is an asset with all its settings. Screens fill the list each time they show it.</summary>
public class AssetPresetList : ModListWidget<ConfigurableMinigameAssetPreset, AssetPresetListItem>
{
    public enum ItemStyle
    {
        Simple = 0,
        SelectableBorder = 5,
        SelectableBorderNoPad = 6,
        SelectableFade = 10,
        SelectableText = 13,
        SelectableBorderWhiteBG = 14,
    }

    [Inject]
    private readonly AssetPresetListItem.Factory _simpleFactory = null!;

    [Inject]
    private readonly AssetPresetListItem.SelectableBorderFactory _selectableBorderFactory = null!;

    [Inject]
    private readonly AssetPresetListItem.SelectableBorderNoPadFactory _selectableBorderNoPadFactory = null!;

    [Inject]
    private readonly AssetPresetListItem.SelectableFadeFactory _selectableFadeFactory = null!;

    [Inject]
    private readonly AssetPresetListItem.SelectableTextFactory _selectableTextFactory = null!;

    [Inject]
    private readonly AssetPresetListItem.SelectableBorderWhiteBGFactory _selectableBorderWhiteBGFactory = null!;

    /// <summary>
    /// Collected for Init. Adding or clearing here does not change the entries that are already
    /// shown.
    /// </summary>
    private readonly List<ConfigurableMinigameAssetPreset> _assetPresets = [];
    private InfiniteListItemSelectionType _selectionType;
    private ItemStyle _itemStyle = ItemStyle.SelectableBorder;
    /// <summary>
    /// Null means that the filter of the base list applies.
    /// </summary>
    private Predicate<ConfigurableMinigameAssetPreset>? _itemMatchesFilter;

    /// <summary>Clears the list when it is hidden.</summary>
    public bool ClearOnDisable { get; set; } = true;

    /// <summary>The presets for the next <c>Init</c>.</summary>
    public List<ConfigurableMinigameAssetPreset> Presets => [.. _assetPresets];

    public ItemStyle CurrentItemStyle
    {
        set => _itemStyle = value;
    }

    protected override InfiniteListItemSelectionType SelectionType => _selectionType;

    public void SetSelectionType(InfiniteListItemSelectionType type) => _selectionType = type;

    /// <summary>
    /// Pass null to return to the base filter. The method only stores the predicate; it does not
    /// filter the shown entries again.
    /// </summary>
    public void SetFilterFunction(Predicate<ConfigurableMinigameAssetPreset>? predicate) => _itemMatchesFilter = predicate;

    public void AddAssetPreset(IEnumerable<ConfigurableMinigameAssetPreset> presets) => _assetPresets.AddRange(presets);

    public void AddAssetPreset(ConfigurableMinigameAssetPreset preset) => _assetPresets.Add(preset);

    public void ClearPresets() => _assetPresets.Clear();

    public void Init(
        Action<ConfigurableMinigameAssetPreset>? onItemClicked,
        Action<List<ConfigurableMinigameAssetPreset>>? onSelectionChanged
    ) => Init(Presets, onItemClicked, onSelectionChanged);

    public void SelectFirstItem()
    {
        // Does nothing when no presets are collected, which is also the case after the list was
        // hidden with ClearOnDisable set.
        if (_assetPresets is [var first, ..])
            SelectItem(first, animate: false);
    }

    /// <summary>
    /// SelectableBorder has no line of its own: it falls to the last arm, as would a number that is
    /// not in the enum.
    /// </summary>
    protected override WidgetFactory<AssetPresetListItem> GetItemFactory() =>
        _itemStyle switch
        {
            ItemStyle.Simple => _simpleFactory,
            ItemStyle.SelectableBorderNoPad => _selectableBorderNoPadFactory,
            ItemStyle.SelectableFade => _selectableFadeFactory,
            ItemStyle.SelectableText => _selectableTextFactory,
            ItemStyle.SelectableBorderWhiteBG => _selectableBorderWhiteBGFactory,
            _ => _selectableBorderFactory,
        };

    /// <summary>
    /// The base is asked only when no predicate is set. A predicate that returns false is final,
    /// because the fallback applies to null and not to false.
    /// </summary>
    protected override bool ItemMatchesFilter(ConfigurableMinigameAssetPreset preset) =>
        _itemMatchesFilter?.Invoke(preset) ?? base.ItemMatchesFilter(preset);

    /// <summary>
    /// The override key wins whenever it has any characters, so a preset can be listed under a
    /// different asset in the store than the one it configures.
    /// </summary>
    protected override string GetAssetKey(ConfigurableMinigameAssetPreset preset) =>
        preset.storeOverrideKey.Length > 0 ? preset.storeOverrideKey : preset.key;

    protected override void OnHide()
    {
        if (ClearOnDisable)
        {
            // Cleared immediately, so that a screen which shows the list again in the same frame
            // starts collecting from nothing and does not add to the old presets.
            ClearPresets();
            // Keep the entries if the list is shown again before the next frame.
            Frames.Next(() =>
            {
                // Checked again a frame later, as the state may have changed by then: a list that
                // was destroyed must not be touched, and one that is active again keeps its new
                // entries.
                if (this.Exists() && !ActiveAndEnabled)
                    ClearListData();
            });
        }
        base.OnHide();
    }

    /// <summary>Adds this list to the node.</summary>
    public static T On<T>(Node node)
        where T : AssetPresetList, new()
    {
        PickerCell.Grid(node);
        return node.Add<T>();
    }
}
