using Material.Icons;

namespace Velmora;

/// <summary>
/// Creates the tabs of one game's options. Each setup of the panel has its own builder: after <see cref="ClearTabs"/> it adds nothing
/// more, so that a tab that is still loading does not appear among those of the next game.
/// </summary>
/// <param name="_modListWidgetPreSetupCallback">Receives each picker before the game fills it.</param>
public sealed class ModPanelTabBuilder(
    AddressableAssetPool _assetPool,
    ToggleGroup _toggleGroup,
    Node _tabContentParent,
    Action<IModListWidget>? _modListWidgetPreSetupCallback
)
{
    private readonly List<(ModPanelTab? tab, AbstractInjectableWidget? content)> _spawnedTabs = [];
    private bool _cleared;

    /// <summary>Adds a tab. Each one is created in a frame of its own, so that the panel opens smoothly.</summary>
    /// <param name="tabIndex">The position from the left. Each must be unique.</param>
    /// <returns>
    /// The content of the tab, for the game to fill; null when the panel was closed meanwhile or the content cannot be created.
    /// </returns>
    public async Task<T?> AddTab<T>(string title, int tabIndex, string widgetKey)
        where T : AbstractInjectableWidget
    {
        await Frames.Pass();
        if (_cleared)
            return null;
        while (_spawnedTabs.Count <= tabIndex)
            _spawnedTabs.Add(default);
        if (_spawnedTabs[tabIndex] != default)
        {
            Log.Error($"A mod panel tab has already been spawned at index {tabIndex}");
            return null;
        }

        var widget = _assetPool.Create<T>(widgetKey);
        if (widget != null)
        {
            widget.Node.SetParent(_tabContentParent, Keep.Local);
            widget.Node.StretchToParent();
            widget.Node.On = false;
        }
        var tab = _assetPool.Create<ModPanelTab>(ModWidgetKeys.TAB);
        tab?.Node.SetParent(_toggleGroup.Node, Keep.Local);
        tab?.Setup(_toggleGroup, title, widget?.Node, ModWidgetKeys.SignOf(widgetKey));
        _spawnedTabs[tabIndex] = (tab, widget);
        if (widget?.Node.Get<IModListWidget>() is { } list)
            _modListWidgetPreSetupCallback?.Invoke(list);
        return widget;
    }

    /// <summary>Returns all tabs and their content to the pools.</summary>
    public void ClearTabs()
    {
        _cleared = true;
        foreach (var (tab, content) in _spawnedTabs)
        {
            tab?.Dispose();
            content?.Dispose();
        }
        _spawnedTabs.Clear();
    }

    /// <summary>Sorts the tabs by their index, because games may add them in any order, and sets their widths.</summary>
    public void VerifyTabOrder()
    {
        var tabs = _spawnedTabs.Select(pair => pair.tab).OfType<ModPanelTab>().ToList();
        var (row, width) = (_toggleGroup.Node.Get<Row>(), _toggleGroup.Node.Box.CurrentSize.X);
        // All have the same width, unless a long name needs more.
        var share = (width + (row?.Spacing ?? 0)) / tabs.Count - (row?.Spacing ?? 0);
        var spare = tabs.Any(tab => tab.Needs > share) ? share - tabs.Average(tab => tab.Needs) : (float?)null;
        var widths = tabs.ConvertAll(tab => spare + tab.Needs ?? share);
        // Show icons only if all tabs have one, all are different, and there is space for them.
        var signs =
            tabs.TrueForAll(tab => tab.Sign != null && tabs.Count(other => other.Sign == tab.Sign) == 1)
            && !tabs.Where((tab, i) => !tab.HasRoomForSign(widths[i])).Any();
        for (var i = 0; i < tabs.Count; i++)
        {
            tabs[i].Node.Index = i;
            tabs[i].Fit(widths[i], tabs.Count, signs);
        }
    }

    public void SelectFirstTab()
    {
        if (_spawnedTabs is [{ tab: { } first }, ..])
            first.Toggle.IsOn = true;
    }
}
