/*
 * Merges the presets of all categories into one list and shows them as cards, filtered by the
 * selected category tab. Build makes the empty containers, and GeneratePresetList fills the two
 * lists when they are first needed. OnActivate then creates the tabs, sets the filter and hands
 * over the cards. OnHide gives the tabs back but keeps the selected index, so the next OnActivate
 * selects the same category again.
 */
using R3;

namespace Velmora;

/// <summary>A panel with objects for the level. A tap adds one to the level. If there are several categories, each has a tab.</summary>
public abstract class DrawerPanel_SpawnablePresetList : DrawerPanel
{
    public sealed record PresetCategory(string title, IReadOnlyList<ConfigurableMinigameAssetPreset> assetPresets);

    private const float Top = 8;

    [Inject]
    private readonly GameLabSubTab.Factory _categoryTabFactory = null!;

    /// <summary>
    /// Filled and cleared together with _spawnedTabs. The card filter indexes it directly, so a
    /// toggle in the group without an entry would throw.
    /// </summary>
    private readonly Dictionary<Toggle, PresetCategory> _categoryLookup = [];
    private readonly List<GameLabSubTab> _spawnedTabs = [];
    private ToggleGroup _categoryToggleGroup = null!;
    /// <summary>
    /// Index into _spawnedTabs, which has the order of PresetCategories. It outlives the tabs.
    /// </summary>
    private int _category;

    protected List<ConfigurableMinigameAssetPreset> _assetPresets { get; } = [];
    protected List<ConfigurableMinigameAssetPreset> _sortedAssetPresets { get; } = [];
    protected AssetPresetList _assetPresetList { get; private set; } = null!;

    /// <summary>In the order of their tabs.</summary>
    protected virtual IReadOnlyList<PresetCategory> PresetCategories => [];

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> PanelPresets
    {
        get
        {
            if (_assetPresets.Count == 0 || _assetPresets.Count != _sortedAssetPresets.Count)
                GeneratePresetList();
            return _assetPresets;
        }
    }

    protected internal override void Build()
    {
        var tabs = Node.Put("Categories", Look.Margin, Top, Look.Content, GameLabSubTab.Height);
        tabs.Add<Row>().Spacing = 10;
        _categoryToggleGroup = tabs.Add<ToggleGroup>();
        // With several categories the cards get an offset of 8 + 52 = 60. This is decided once, so
        // PresetCategories must have its final count before Build.
        _assetPresetList = Node.AddCards(PresetCategories.Count > 1 ? Top + GameLabSubTab.Height : 0);
    }

    public override void InitializeToolPanel(GameLabWorkspace workspace)
    {
        PanelPresets.ReadIcons();
        base.InitializeToolPanel(workspace);
    }

    public override void Reset() => _category = 0;

    public void GeneratePresetList()
    {
        // Categories are read only while the list is empty. A later change to PresetCategories has
        // no effect on a filled list.
        if (_assetPresets.Count == 0)
            _assetPresets.AddRange(PresetCategories.SelectMany(category => category.assetPresets));
        // Equal counts are taken to mean that both lists hold the same presets, so code that
        // changes one list must change the other too, as AddInFront does.
        if (_sortedAssetPresets.Count == _assetPresets.Count)
            return;
        _sortedAssetPresets.Clear();
        _sortedAssetPresets.AddRange(_assetPresets);
    }

    protected override void OnActivate()
    {
        GeneratePresetList();
        if (PresetCategories.Count > 1 && _spawnedTabs.Count == 0)
            AddCategoryTabs();
        // If no tab is selected, as with a single category, every preset passes.
        _assetPresetList.SetFilterFunction(preset =>
            _categoryToggleGroup.First is not { } tab || _categoryLookup[tab].assetPresets.Contains(preset)
        );
        _assetPresetList.Init(_sortedAssetPresets, OnItemClicked);
    }

    private void AddCategoryTabs()
    {
        foreach (var category in PresetCategories)
        {
            var tab = _categoryTabFactory.Create(_categoryToggleGroup.Node);
            tab.Setup(category.title, _categoryToggleGroup);
            _spawnedTabs.Add(tab);
            _categoryLookup[tab.Toggle] = category;
        }
        // Select the category that was open last.
        _spawnedTabs[_category].Toggle.IsOn = true;
        // Subscribed only after the first selection, because ShowCategory refreshes and scrolls a
        // card list that OnActivate hasn't initialised yet.
        foreach (var tab in _spawnedTabs)
        {
            tab.Toggle.Changed += ShowCategory;
            tab.UntilRebound.Add(Disposable.Create(() => tab.Toggle.Changed -= ShowCategory));
        }
    }

    private void ShowCategory(bool on)
    {
        // Without this, a tab going off could store -1 when no other tab is on yet, and
        // AddCategoryTabs would later fail on that index.
        if (!on)
            return;
        _category = _spawnedTabs.FindIndex(tab => tab.Toggle.IsOn);
        _assetPresetList.RefreshFilter();
        _assetPresetList.ScrollRect!.Position = new(0, 1);
    }

    protected virtual void OnItemClicked(ConfigurableMinigameAssetPreset clickedPreset) => _workspace.SpawnWorkspaceItem(clickedPreset);

    /// <summary>
    /// For panels with the player's own presets: adds a preset at the top, or moves it there if it is already in the list.
    /// </summary>
    protected void AddInFront(ConfigurableMinigameAssetPreset preset)
    {
        // Must come first: an insert into an unfilled list would make it non-empty, and the
        // presets of the categories would never be loaded.
        GeneratePresetList();
        if (_assetPresets.Find(known => known.PresetId == preset.PresetId) is { } old)
        {
            // A hidden panel needs no card changes, since OnActivate passes the whole list again.
            // The layout can wait for AddItem below.
            if (ActiveAndEnabled)
                _assetPresetList.RemoveItem(old, recalculateLayout: false);
            _assetPresets.Remove(old);
            _sortedAssetPresets.Remove(old);
        }
        _assetPresets.Insert(0, preset);
        _sortedAssetPresets.Insert(0, preset);
        if (ActiveAndEnabled)
            _assetPresetList.AddItem(preset, index: 0);
    }

    protected override void OnHide()
    {
        foreach (var tab in _spawnedTabs)
            tab.Dispose();
        // OnActivate creates tabs only if this list is empty.
        _spawnedTabs.Clear();
        _categoryLookup.Clear();
        base.OnHide();
    }
}

/// <summary>A panel that stores the player's own presets.</summary>
public interface IFavoritesDrawerPanel
{
    void AddItem(ConfigurableMinigameAssetPreset preset);
    void ClearItems();
    IReadOnlyList<ConfigurableMinigameAssetPreset> PanelPresets { get; }
}

/// <summary>A panel with the player's own presets, newest first.</summary>
public abstract class DrawerPanel_Favorites : DrawerPanel_SpawnablePresetList, IFavoritesDrawerPanel
{
    public void AddItem(ConfigurableMinigameAssetPreset preset) => AddInFront(preset);

    /// <summary>
    /// The sorted list follows later. With 3 presets the counts become 0 and 3, so the next
    /// GeneratePresetList clears the sorted list and copies again.
    /// </summary>
    public void ClearItems() => _assetPresets.Clear();
}
