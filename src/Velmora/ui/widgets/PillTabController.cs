/*
 * Builds a scrolling row of pooled tabs and tracks the selected one. On adds the components, then
 * Setup fills the row. A later selection, by the player or by SelectTab, turns a toggle on and
 * reaches the tab's Selected handler, which stores the index, scrolls and calls the owner. The
 * next Setup disposes the tabs, as does hiding while ClearOnDisable is set.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A row of tabs that scrolls horizontally, one of them selected.</summary>
public sealed class PillTabController : Component
{
    private const float Gap = 12,
        ScrollTime = 0.25f;

    private readonly List<PillTab> _spawnedTabs = [];
    private ToggleGroup _toggleGroup = null!;
    private ScrollView _scrollRect = null!;
    private Tween? _scroll;

    [Inject]
    private PillTab.Factory _tabFactory = null!;

    /// <summary>Fades or disables the whole row.</summary>
    public OpacityGroup CanvasGroup { get; private set; } = null!;
    public int SelectedTabIndex { get; private set; }

    /// <summary>Returns the tabs to their pool when the row is hidden.</summary>
    public bool ClearOnDisable { get; set; } = true;

    /// <summary>Makes the node a row of tabs with a margin at both ends.</summary>
    public static PillTabController On(Node node, int margin = (int)Look.Margin)
    {
        node.Add<TapArea>();
        var tabs = node.Add<PillTabController>();
        tabs.CanvasGroup = node.Add<OpacityGroup>();
        tabs._toggleGroup = node.Add<ToggleGroup>();
        var content = new Node("Tabs", node);
        content.Box.Pin(0, 0.5f);
        var row = content.Add<Row>();
        (row.Spacing, row.Align, row.Padding) = (Gap, Corner.Left, new(margin, margin, 0, 0));
        content.Add<FitContent>().Width = true;
        var scroll = tabs._scrollRect = node.Add<ScrollView>();
        (scroll.Horizontal, scroll.Vertical, scroll.Content) = (true, false, content);
        return tabs;
    }

    /// <param name="onTabSelected">Called for every later selection, not for this first one.</param>
    public void Setup(IEnumerable<PillTab.TabData> tabs, Action<int>? onTabSelected = null, int selectedTab = 0)
    {
        ClearTabs();
        foreach (var data in tabs)
            _spawnedTabs.Add(_tabFactory.Create(_scrollRect.Content).Setup(data, _toggleGroup));
        // Stays -1 if selectedTab is out of range, as with an empty list, because SelectTab then
        // returns without a change.
        SelectedTabIndex = -1;
        SelectTab(selectedTab);
        // Handlers are attached after the first selection, which therefore doesn't reach
        // onTabSelected.
        foreach (var tab in _spawnedTabs)
        {
            tab.Selected = chosen =>
            {
                // Relies on the tab nodes standing in the same order as _spawnedTabs, with no
                // other node among them.
                SelectedTabIndex = chosen.Node.Index;
                ScrollToTab(SelectedTabIndex);
                onTabSelected?.Invoke(SelectedTabIndex);
            };
        }
    }

    public void SelectTab(int tabIndex)
    {
        if (tabIndex < 0 || tabIndex >= _spawnedTabs.Count)
            return;
        SelectedTabIndex = tabIndex;
        _spawnedTabs[tabIndex].Toggle.IsOn = true;
        ScrollToTab(tabIndex);
    }

    /// <summary>Scrolls a tab that is partly outside into view, with a gap beside it.</summary>
    public void ScrollToTab(int tabIndex)
    {
        if (tabIndex < 0 || tabIndex >= _spawnedTabs.Count)
            return;
        // A running scroll tween or glide would go on changing Offset against the new tween.
        _scroll?.Kill();
        _scrollRect.StopGlide();
        var tab = _spawnedTabs[tabIndex].Node;
        var (view, area) = (Node.Box.Area, tab.Box.Area);
        // Both values include the gap. In a view 600 wide, a tab of 120 that starts at 550 gives
        // left 538 and right 538 + 120 + 24 - 600 = 82, so the row scrolls by 82. A negative left
        // scrolls back instead.
        var left = Node.ToLocal(tab.ToWorld(area.Min)).X - view.X - Gap;
        var right = left + area.Width + 2 * Gap - view.Width;
        var distance =
            left < 0 ? left
            : right > 0 ? right
            : 0;
        if (distance == 0)
            return;
        Log.Info($"Moving Content by {-distance}");
        var goal = _scrollRect.Offset + new Vector2(distance, 0);
        _scroll = TweenExtensions.Value(Node, () => _scrollRect.Offset, offset => _scrollRect.Offset = offset, goal, ScrollTime);
    }

    public void ClearTabs()
    {
        foreach (var tab in _spawnedTabs)
            tab.Dispose();
        _spawnedTabs.Clear();
    }

    protected override void OnHide()
    {
        SelectedTabIndex = 0;
        if (ClearOnDisable)
            ClearTabs();
    }
}
