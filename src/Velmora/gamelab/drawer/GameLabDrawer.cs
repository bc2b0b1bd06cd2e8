using System.Numerics;

namespace Velmora;

/// <summary>
/// The drawer at the bottom of every level editor: a row of tabs, and the panel of the selected tab. The player can drag it to one of
/// four heights.
/// </summary>
public sealed partial class GameLabDrawer : Component, IBeginDrag, IDrag, IEndDrag
{
    public enum DrawerMode
    {
        Closed = 1,
        Small = 5,
        Medium = 10,
        Full = 15,
    }

    /// <param name="normalizedHeight">The share of the parent that is covered.</param>
    public sealed record DrawerPosition(DrawerMode mode, float normalizedHeight);

    private const float SlideTime = 0.25f,
        HandleTime = 0.15f,
        NudgeTime = 0.1f,
        NudgeDistance = 0.025f,
        Near = 0.002f;

    /// <summary>Minimum speed in heights per second at which a released drawer moves on to the next height.</summary>
    private const float Throw = 0.35f;

    private static readonly (Type Panel, DrawerTabAttribute Mark)[] Tabs =
    [
        .. Marked<DrawerTabAttribute>.InApp.OrderBy(tab => tab.Mark.Order),
    ];

    private readonly List<(Toggle Tab, DrawerPanel Panel)> _tabPanelPairs = [];
    private List<DrawerPosition> _drawerPositions = [];
    private List<IDrawerModeProcessor> _drawerModeProcessors = [];
    private GameLabWorkspace? _workspace;
    private DrawerMode _currentDrawerMode = DrawerMode.Closed,
        _shownMode = DrawerMode.Closed;
    private DrawerPanel? _previousPanel,
        _currentPanel;
    private Action<DrawerPanel>? _tabChangedCallback;
    private Action<DrawerPanel?>? _onPanelClosed;
    private int? _finger;
    private float _grip,
        _speed,
        _last;

    /// <summary>Raised when the drawer has another height, or starts to move there.</summary>
    public event Action? ModeChanged;

    /// <summary>True while <see cref="TryPanels"/> shows the panels. They must not change anything in the level then.</summary>
    public bool IsTrying { get; private set; }

    /// <summary>Whether the player can close the drawer with a swipe or a tap on the selected tab.</summary>
    public bool AllowClose { get; set; } = true;

    public DrawerPanel? CurrentPanel => _currentPanel;

    /// <summary>The share of the parent that is covered now.</summary>
    public float NormalizedHeight => (ParentHeight + Node.Box.Place.Y) / ParentHeight;

    /// <summary>The same at the end of the current animation.</summary>
    public float TargetNormalizedHeight => (PositionOf(_currentDrawerMode) ?? _drawerPositions[0]).normalizedHeight;

    private float ParentHeight => Node.Parent?.Box.CurrentSize.Y is > 0 and var height ? height : Node.Box.CurrentSize.Y;

    public DrawerMode GetDrawerMode() => _currentDrawerMode;

    public void TabChangeCallback(Action<DrawerPanel>? callback) => _tabChangedCallback = callback;

    /// <param name="callback">Receives the selected panel; null for none.</param>
    public void PanelClosedCallback(Action<DrawerPanel?>? callback) => _onPanelClosed = callback;

    public void SetNormalizedPosition(float height)
    {
        height = Math.Clamp(height, _drawerPositions[0].normalizedHeight, _drawerPositions[^1].normalizedHeight);
        Node.Box.Place = new(0, (height - 1) * ParentHeight);
    }

    private DrawerPosition? PositionOf(DrawerMode mode) => _drawerPositions.Find(position => position.mode == mode);

    // ---- set-up

    protected override void OnCreate()
    {
        foreach (var (tab, _) in _tabPanelPairs)
            tab.Clicked += OnTabChanged;
        _closeButton.Clicked += CloseDrawer;
        _backButton.Clicked += () => _currentPanel?.OnBackClicked();
        _drawerModeProcessors = Node.FindChildren<IDrawerModeProcessor>(inactiveToo: true);
        SetDrawerMode(_currentDrawerMode, instant: true);
    }

    /// <param name="freshSetup">True for another game: the drawer is closed and no panel is selected.</param>
    public void Setup(bool freshSetup, GameLabWorkspace workspace)
    {
        _workspace = workspace;
        if (!freshSetup)
            return;
        _previousPanel = _currentPanel = null;
        _toggleGroup.MayBeEmpty = true;
        foreach (var (tab, _) in _tabPanelPairs)
            tab.SetSilently(false);
        if (AllowClose)
        {
            SetDrawerMode(DrawerMode.Closed, instant: true);
            return;
        }
        _toggleGroup.MayBeEmpty = false;
        if (_tabPanelPairs.Find(pair => pair.Tab.Node.On) is not { Tab: { } first })
            return;
        first.IsOn = true;
        OnTabChanged();
    }

    // ---- panels

    public List<DrawerPanel> GetPanels() => _tabPanelPairs.ConvertAll(pair => pair.Panel);

    public T? GetPanel<T>()
        where T : DrawerPanel => _tabPanelPairs.Select(pair => pair.Panel).OfType<T>().FirstOrDefault();

    public bool ContainsPanel(ToolPanel panel) => _tabPanelPairs.Exists(pair => pair.Panel == panel);

    /// <summary>Shows each panel for a moment while the page is covered, because the first time takes longer than a frame.</summary>
    public IEnumerator<Wait> TryPanels()
    {
        var mode = _currentDrawerMode;
        foreach (var panel in GetPanels())
        {
            if (panel == _currentPanel)
                continue;
            IsTrying = true;
            panel.Node.On = true;
            IsTrying = false;
            // Give the lists time to be filled and drawn.
            for (var frame = 0; frame < 3; frame++)
                yield return Wait.Frame;
            panel.Node.On = false;
            panel.SwitchedAwayFromThisTab();
            // Some panels change the drawer's height.
            if (mode != _currentDrawerMode)
                SetDrawerMode(mode, instant: true);
        }
    }

    public void OpenPanel(ToolPanel panel)
    {
        if (_tabPanelPairs.Find(pair => pair.Panel == panel) is not { Tab: { } tab })
            return;
        if (panel == _currentPanel && _currentDrawerMode != DrawerMode.Closed)
            return;
        tab.IsOn = true;
        OnTabChanged();
    }

    private void OnTabChanged()
    {
        var panel = _tabPanelPairs.Find(pair => pair.Tab.IsOn).Panel;
        (_previousPanel, _currentPanel) = (_currentPanel, panel);
        if (panel == null)
        {
            SetDrawerMode(DrawerMode.Closed);
            return;
        }
        // Keep the height only if the player chose it, not if the previous panel required it.
        var isChosen = _previousPanel?.AllowsDrawerMode(panel.DefaultDrawerMode) != false;
        if (_currentDrawerMode != DrawerMode.Closed && isChosen && panel.AllowsDrawerMode(_currentDrawerMode))
            panel.SetDrawerMode(_currentDrawerMode);
        else
            SetDrawerMode(panel.DefaultDrawerMode);
        _tabChangedCallback?.Invoke(panel);
        _previousPanel?.SwitchedAwayFromThisTab();
        _workspace?.DeselectCurrentItem();
    }

    /// <summary>Has the effect of the close button: a panel may return to an earlier page first.</summary>
    public void CloseDrawer() => _currentPanel?.OnCloseClicked();

    // ---- heights

    public void SetDrawerMode(DrawerMode mode, bool instant = false)
    {
        if (mode != _currentDrawerMode)
        {
            if (_currentDrawerMode == DrawerMode.Full)
                ShowFullHeader(false);
            if (_currentDrawerMode == DrawerMode.Closed)
            {
                _workspace?.DeselectCurrentItem();
                _toggleGroup.MayBeEmpty = AllowClose;
            }
        }
        ShowMode(mode, instant);
        var changed = mode != _currentDrawerMode;
        _currentDrawerMode = mode;
        if (mode == DrawerMode.Full)
            ShowFullHeader(true);
        if (mode == DrawerMode.Closed)
        {
            // A tap on the selected tab opens the drawer again.
            _toggleGroup.MayBeEmpty = _currentPanel == null && AllowClose;
            _onPanelClosed?.Invoke(_currentPanel);
        }
        if (changed)
            ModeChanged?.Invoke();
        if (PositionOf(mode) is not { normalizedHeight: var height })
            return;
        Tweens.Kill(this);
        if (instant)
            SetNormalizedPosition(height);
        else
            TweenExtensions.Value(this, () => NormalizedHeight, SetNormalizedPosition, height, SlideTime);
    }

    /// <summary>Updates the layout for that height, also during a drag.</summary>
    private void ShowMode(DrawerMode mode, bool instant = false)
    {
        SlideHandle(mode == DrawerMode.Closed, instant);
        _shownMode = mode;
        foreach (var processor in _drawerModeProcessors)
            processor.ProcessDrawerMode(mode);
    }

    private void Swipe(MoveDirection direction)
    {
        var (up, here) = (direction == MoveDirection.Up, NormalizedHeight);
        var next = up
            ? _drawerPositions.Find(position => position.normalizedHeight > here + Near)
            : _drawerPositions.FindLast(position => position.normalizedHeight < here - Near);
        if (next != null && _currentPanel?.AllowsDrawerMode(next.mode) == true && (AllowClose || next.mode != DrawerMode.Closed))
            SetDrawerMode(next.mode);
        else if (!up && AllowClose && _currentPanel != null && _currentDrawerMode != DrawerMode.Closed)
            CloseDrawer();
        else if (up && _currentDrawerMode == DrawerMode.Closed && _currentPanel != null)
            SetDrawerMode(_currentPanel.DefaultDrawerMode);
        else if (up && _currentDrawerMode == DrawerMode.Closed && LastPanel is { } last)
            OpenPanel(last);
        else if (MathF.Abs(here - TargetNormalizedHeight) > Near)
            SetDrawerMode(Nearest);
        else
            NudgeBy(up ? NudgeDistance : -NudgeDistance);
    }

    /// <summary>Moves the drawer a little and back, to show that a swipe was noticed but has no effect.</summary>
    private void NudgeBy(float distance)
    {
        Tweens.Kill(this);
        TweenExtensions
            .Value(this, () => NormalizedHeight, SetNormalizedPosition, TargetNormalizedHeight + distance, NudgeTime)
            .Ease(Ease.OutQuad)
            .Loops(2, Loop.BackAndForth);
    }

    /// <summary>The panel that was open last, or the first one.</summary>
    private DrawerPanel? LastPanel => _previousPanel ?? _tabPanelPairs.Find(pair => pair.Tab.Node.On).Panel;

    private IEnumerable<DrawerPosition> Allowed =>
        _drawerPositions.Where(position =>
            (AllowClose || position.mode != DrawerMode.Closed)
            && (_currentPanel?.AllowsDrawerMode(position.mode) ?? position.mode == DrawerMode.Closed)
        );

    private DrawerMode Nearest
    {
        get
        {
            var here = NormalizedHeight;
            return Allowed.MinBy(position => MathF.Abs(position.normalizedHeight - here))?.mode ?? _currentDrawerMode;
        }
    }

    // ---- the finger

    private float HeightOf(Vector2 screen) => screen.Y / ParentHeight;

    public void OnBeginDrag(PointerEvent e)
    {
        if (_finger != null)
            return;
        // Open a panel if the drawer is pulled up without one.
        if (_currentPanel == null && e.Position.Y > e.PressPosition.Y && LastPanel is { } last)
            OpenPanel(last);
        Tweens.Kill(this);
        (_finger, _speed, _last) = (e.Id, 0, NormalizedHeight);
        _grip = _last - HeightOf(e.Position - e.Delta);
    }

    public void OnDrag(PointerEvent e)
    {
        if (_finger != e.Id)
            return;
        var height = _grip + HeightOf(e.Position);
        var highest = Allowed.LastOrDefault()?.normalizedHeight ?? TargetNormalizedHeight;
        // Beyond its maximum height, the drawer follows the finger less and less.
        if (height > highest)
            height = highest + (height - highest) / (1 + 8 * (height - highest)) * 0.4f;
        SetNormalizedPosition(height);
        if (Nearest is var mode && mode != _shownMode)
            ShowMode(mode);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (_finger != e.Id)
            return;
        _finger = null;
        if (MathF.Abs(_speed) > Throw)
            Swipe(_speed > 0 ? MoveDirection.Up : MoveDirection.Down);
        else
            SetDrawerMode(Nearest);
    }

    protected override void OnLate()
    {
        if (_finger == null || App.Clock.RawDelta <= 0)
            return;
        // The average speed of the last frames, so that a finger that stops before its release doesn't throw the drawer.
        var height = NormalizedHeight;
        _speed += ((height - _last) / App.Clock.RawDelta - _speed) * MathF.Min(1, App.Clock.RawDelta * 10);
        _last = height;
    }

    protected override void OnHide() => _finger = null;
}
