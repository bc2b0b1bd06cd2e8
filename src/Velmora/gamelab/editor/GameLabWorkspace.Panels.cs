using Newtonsoft.Json.Linq;

namespace Velmora;

/// <summary>Connects the workspace with the drawer and the item settings, and remembers which preset each item was made from.</summary>
public sealed partial class GameLabWorkspace
{
    private readonly Dictionary<string, ConfigurableMinigameAssetPreset?> _presetMapping = [];
    private readonly OrderedDictionary<string, ConfigurableMinigameAssetPreset> _workspacePresets = [];

    /// <summary>State of the drawer before the settings of an item replaced it.</summary>
    private GameLabDrawer.DrawerMode _modeBefore = GameLabDrawer.DrawerMode.Closed;

    private IEnumerable<ToolPanel> ToolPanels => Drawer.GetPanels();

    // ---- presets

    /// <summary>Maps the instance id of each item to the name of its preset, as stored with the game.</summary>
    public Dictionary<string, string> PresetMapping
    {
        get
        {
            var names = new Dictionary<string, string>();
            // Sort by id, so that an unchanged level is stored as the same text.
            foreach (var item in SpawnedItems.OrderBy(item => item.WorkspaceAsset?.InstanceId, StringComparer.Ordinal))
            {
                if (item.WorkspaceAsset is { InstanceId: var id } && GetAssetPreset(id) is { } preset)
                    names[id] = preset.name;
            }

            return names;
        }
    }

    /// <summary>The player's own presets, oldest first, as stored with the game.</summary>
    public List<GameLabFavoritePreset> FavoritePresets =>
        [
            .. (GetFavoritesPanel()?.PanelPresets ?? [])
                .Reverse()
                .Select(preset => new GameLabFavoritePreset
                {
                    presetName = preset.name,
                    favoriteBadgeIcon = preset.badgeIcon,
                    presetJson = preset.Info.configJson,
                }),
        ];

    public ConfigurableMinigameAssetPreset? GetAssetPreset(string instanceId) => _presetMapping.GetValueOrDefault(instanceId);

    /// <summary>
    /// Finds the most similar preset with the same art. Levels that come with the app do not store which preset each item was made from.
    /// </summary>
    private ConfigurableMinigameAssetPreset? PresetLike(ConfigurableMinigameAsset asset)
    {
        // Fixed items such as the hero have no preset.
        if (!SpawnedItems.Exists(item => item.WorkspaceAsset == asset))
            return null;
        var record = Read(asset.GetConfigJson());
        return _workspacePresets
            .Values.Where(preset => preset.key == asset.key && preset.badgeIcon == GameLabFavoriteIcon.Default)
            .Select(preset => (Preset: preset, Record: Read(preset.Info.configJson)))
            .Where(known => Art(known.Record) is not { } art || art == Art(record))
            .OrderByDescending(known => known.Record.Properties().Count(value => JToken.DeepEquals(value.Value, record[value.Name])))
            .FirstOrDefault()
            .Preset;

        static JObject Read(string? json) => JObject.Parse(json is { Length: > 0 } ? json : "{}");
        static string? Art(JObject record) => (string?)record["artAssetInfo"]?["key"];
    }

    /// <summary>Does nothing when the preset of the item is known already.</summary>
    public void AddAssetPreset(GameLabWorkspaceItem item, ConfigurableMinigameAssetPreset preset) =>
        _presetMapping.TryAdd(item.WorkspaceAsset!.InstanceId, preset);

    /// <summary>Loads the favourites and the preset of each item from a game that is being opened.</summary>
    public void PopulatePresetMapping(MinigameDetails details)
    {
        _lockedItems.Clear();
        _presetMapping.Clear();
        foreach (var panel in ToolPanels)
        {
            panel.Reset();
            foreach (var preset in panel.PanelPresets ?? [])
                _workspacePresets.TryAdd(preset.PresetId, preset);
        }

        Drawer.SetFavoriteTabActive(false);
        GetFavoritesPanel()?.ClearItems();
        // Older remixes contain the favourites of another player too. Keep only the latest one for each preset and badge colour.
        var favorites = details
            .favoritePresets.Where(favorite => Enum.IsDefined(favorite.favoriteBadgeIcon))
            .Reverse()
            .DistinctBy(favorite => (favorite.presetName, favorite.favoriteBadgeIcon))
            .Reverse();
        foreach (var favorite in favorites)
        {
            if (Known(favorite.presetName) is { } preset)
                AddFavorite(preset.As(favorite.favoriteBadgeIcon, favorite.presetJson ?? ""));
        }
        foreach (var (instanceId, name) in details.presetMapping)
            _presetMapping[instanceId] = Known(name);
    }

    private ConfigurableMinigameAssetPreset? Known(string? presetId) => _workspacePresets.GetValueOrDefault(presetId ?? "");

    // ---- favourites

    public IFavoritesDrawerPanel? GetFavoritesPanel() => ToolPanels.OfType<IFavoritesDrawerPanel>().FirstOrDefault();

    public void AddFavorite(ConfigurableMinigameAssetPreset preset)
    {
        if (GetFavoritesPanel() is { } favorites)
        {
            favorites.AddItem(preset);
            Drawer.SetFavoriteTabActive(favorites.PanelPresets is { Count: > 0 });
        }
        _workspacePresets.TryAdd(preset.PresetId, preset);
    }

    public void OpenFavoritesPanel() => OpenToolPanel(GetFavoritesPanel() as ToolPanel);

    // ---- panels

    /// <summary>Opens the settings of an item.</summary>
    public void OpenAttributesPanel(IGameLabAttributesBuilder builder, ConfigurableMinigameAsset? asset)
    {
        var controls = builder.BuildAttributesPanel(_itemAttributesPanel);
        if (controls.Count > 0)
        {
            _itemAttributesPanel.Open();
            _itemAttributesPanel.AssignControls(controls);
            if (asset != null && (GetAssetPreset(asset.InstanceId) ?? PresetLike(asset)) is { } preset)
                _itemAttributesPanel.SetupFavoriteControl(asset, preset);
        }
        if (Drawer.GetDrawerMode() is not GameLabDrawer.DrawerMode.Closed and var mode)
            _modeBefore = mode;
        Drawer.SetDrawerMode(GameLabDrawer.DrawerMode.Closed, instant: false);
    }

    public void CloseAttributesPanel()
    {
        if (_itemAttributesPanel.IsOpen)
            _itemAttributesPanel.Close();
    }

    /// <summary>Reopens the drawer after the settings close, if it was open before.</summary>
    private void ReturnToDrawer()
    {
        var (mode, item) = (_modeBefore, SelectedItem);
        _modeBefore = GameLabDrawer.DrawerMode.Closed;
        if (mode == GameLabDrawer.DrawerMode.Closed || Drawer.GetDrawerMode() != GameLabDrawer.DrawerMode.Closed)
            return;
        Drawer.SetDrawerMode(mode);
        SelectItem(item);
    }

    public void OpenToolPanel(ToolPanel? panel)
    {
        if (panel == null)
            return;
        DeselectCurrentItem();
        if (Drawer.ContainsPanel(panel))
            Drawer.OpenPanel(panel);
    }

    public void OpenToolPanel<T>()
        where T : ToolPanel => OpenToolPanel(GetToolPanel<T>());

    public T? GetToolPanel<T>()
        where T : ToolPanel => ToolPanels.OfType<T>().FirstOrDefault();
}
