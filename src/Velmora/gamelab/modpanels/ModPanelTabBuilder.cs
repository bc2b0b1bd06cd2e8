using Material.Icons;

namespace Velmora;

/// <summary>
/// Places the tabs of one game's options and what they show. It serves one set-up of the panel: after <see cref="ClearTabs"/>
/// it adds nothing more, so that a late tab never lands among those of the next.
/// </summary>
/// <param name="_modListWidgetPreSetupCallback">Gets every picker before the game fills it.</param>
public sealed class ModPanelTabBuilder(
    AddressableAssetPool _assetPool,
    ToggleGroup _toggleGroup,
    Node _tabContentParent,
    Action<IModListWidget>? _modListWidgetPreSetupCallback
)
{
    private readonly List<(ModPanelTab? tab, AbstractInjectableWidget? content)> _spawnedTabs = [];
    private bool _cleared;

    /// <summary>Each tab is made in a frame of its own, so that the panel opens without a hitch.</summary>
    /// <param name="tabIndex">Its place from the left; each is used once.</param>
    /// <returns>What the tab shows, for the game to fill; none when there is nothing to fill.</returns>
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

    /// <summary>Gives everything back.</summary>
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

    /// <summary>Games add their tabs in any order; this puts them in the order of their places.</summary>
    public void VerifyTabOrder()
    {
        var tabs = _spawnedTabs.Select(pair => pair.tab).OfType<ModPanelTab>().ToList();
        var (row, width) = (_toggleGroup.Node.Get<Row>(), _toggleGroup.Node.Box.CurrentSize.X);
        // All are as wide, unless a long name then finds no room.
        var share = (width + (row?.Spacing ?? 0)) / tabs.Count - (row?.Spacing ?? 0);
        var spare = tabs.Any(tab => tab.Needs > share) ? share - tabs.Average(tab => tab.Needs) : (float?)null;
        var widths = tabs.ConvertAll(tab => spare + tab.Needs ?? share);
        // Signs help where each says something else, and none is missing.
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
