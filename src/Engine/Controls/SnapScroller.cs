using System.Numerics;

namespace Engine;

/// <summary>For panels that change with their distance from the middle, such as their size. Called in every frame.</summary>
public interface IScrollSnapTransitionEffect
{
    void UpdateTransitionEffect(Vector2 displacementFromCenter, SnapScroller view);
}

/// <summary>
/// A row of panels that always stops with one panel in the middle. When infinite, the first panel follows the last.
/// </summary>
public sealed class SnapScroller : ScrollView
{
    private const float FlickSpeed = 250;

    private readonly List<Node> _panels = [];
    private int _current,
        _nearest;
    private long _nearestFrame = -1;
    private float _period,
        _waited;
    private bool _touched,
        _paused,
        _autoAdvance;

    public SnapScroller()
    {
        (Horizontal, Vertical, Mode) = (true, false, ScrollMode.Free);
    }

    /// <summary>Size for every panel. Zero keeps their own sizes.</summary>
    public Vector2 PanelSize { get; set; }
    public float Spacing { get; set; }

    /// <summary>Space between the last and the first panel when infinite.</summary>
    public float EndSpacing { get; set; }
    public bool Infinite { get; set; }
    public int StartingPanel { get; set; }

    /// <summary>Speed at which the current panel moves to the middle. At 0 the content stays where it is.</summary>
    public float SnapSpeed { get; set; } = 12;

    /// <summary>Raised when another panel becomes the current one: by a swipe, by code or automatically.</summary>
    public event Action<int>? PanelChanged;

    /// <summary>The panels in order. Their order among the siblings may differ.</summary>
    public IReadOnlyList<Node> Panels => _panels;
    public int CurrentPanel => _current;
    public int NextPanel => _panels.Count == 0 ? 0 : (_current + 1) % _panels.Count;

    /// <summary>The panel closest to the middle, computed once a frame.</summary>
    public int NearestPanel
    {
        get
        {
            if (_nearestFrame == App.Clock.Frame)
                return _nearest;
            _nearestFrame = App.Clock.Frame;
            _nearest = 0;
            for (var i = 1; i < _panels.Count; i++)
            {
                if (MathF.Abs(Displacement(i)) < MathF.Abs(Displacement(_nearest)))
                    _nearest = i;
            }

            return _nearest;
        }
    }

    // ---- automatic advance

    /// <summary>Shows the next panel every <see cref="AdvanceSeconds"/>. After a touch the wait is twice as long.</summary>
    public bool AutoAdvance
    {
        get => _autoAdvance;
        set
        {
            _autoAdvance = value;
            (_waited, _period) = (0, AdvanceSeconds);
        }
    }

    public float AdvanceSeconds { get; set; } = 4;

    /// <summary>Set while something covers the carousel. The wait starts again afterwards.</summary>
    public bool AdvancePaused
    {
        get => _paused;
        set
        {
            _paused = value;
            (_waited, _period) = (0, AdvanceSeconds);
        }
    }

    // ---- panels

    /// <summary>Uses the content's children as panels, side by side, and shows <see cref="StartingPanel"/>.</summary>
    public void Setup()
    {
        _panels.Clear();
        foreach (var child in Content.Children)
        {
            if (child.On && child.Exists())
                _panels.Add(child);
        }

        _current = Math.Clamp(StartingPanel, 0, Math.Max(0, _panels.Count - 1));
        (_waited, _period, _touched) = (0, AdvanceSeconds, false);
        Arrange();
    }

    /// <summary>Forgets the panels. Their nodes stay where they are.</summary>
    public void Release()
    {
        _panels.Clear();
        StopGlide();
    }

    public void Insert(int index, Node panel)
    {
        panel.SetParent(Content, Keep.Local);
        index = Math.Clamp(index, 0, _panels.Count);
        _panels.Insert(index, panel);
        if (index <= _current && _panels.Count > 1)
            _current++;
        Arrange();
    }

    /// <summary>Removes a panel, closes the gap and passes the panel to the callback.</summary>
    public void Remove(int index, Action<Node>? removed = null)
    {
        if (index < 0 || index >= _panels.Count)
            return;
        var panel = _panels[index];
        _panels.RemoveAt(index);
        var gone = index == _current;
        if (index < _current || _current == _panels.Count)
            _current = Math.Max(0, _current - 1);
        Arrange();
        removed?.Invoke(panel);
        if (gone && _panels.Count > 0)
            PanelChanged?.Invoke(_current);
    }

    public void GoToPanel(int index)
    {
        if (index < 0 || index >= _panels.Count)
            return;
        StopGlide();
        Choose(index);
    }

    private void Choose(int index)
    {
        if (_current == index)
            return;
        _current = index;
        PanelChanged?.Invoke(index);
    }

    private void Arrange()
    {
        var x = 0f;
        foreach (var panel in _panels)
        {
            var box = panel.Box;
            box.AnchorMin = box.AnchorMax = new(0.5f);
            if (PanelSize != Vector2.Zero)
                box.Size = PanelSize;
            var width = box.Size.X;
            if (panel != _panels[0])
                x += width / 2;
            panel.Position = new(x + (box.Pivot.X - 0.5f) * width, (box.Pivot.Y - 0.5f) * box.Size.Y);
            x += width / 2 + Spacing;
        }
        _nearestFrame = -1;
        if (_panels.Count == 0)
            return;
        Content.Position -= new Vector2(Displacement(_current), 0);
        Wrap();
        Tell();
    }

    private float Middle(int panel) => _panels[panel].Position.X + (0.5f - _panels[panel].Box.Pivot.X) * _panels[panel].Box.Size.X;

    /// <summary>Distance from the viewport's middle to the panel's middle, positive to the right.</summary>
    public float Displacement(int panel) => Content.Position.X + Middle(panel) - Viewport.Box.Area.Center.X;

    // Moves panels that are far out on one side to the other side.
    private void Wrap()
    {
        if (!Infinite || _panels.Count < 2)
            return;
        var round = EndSpacing - Spacing;
        foreach (var panel in _panels)
            round += panel.Box.Size.X + Spacing;
        if (round <= 0)
            return;
        for (var i = 0; i < _panels.Count; i++)
        {
            var turns = MathF.Round(Displacement(i) / round);
            if (turns != 0)
                _panels[i].Position -= new Vector2(turns * round, 0);
        }
    }

    private void Tell()
    {
        for (var i = 0; i < _panels.Count; i++)
        {
            if (_panels[i].Exists() && _panels[i].Get<IScrollSnapTransitionEffect>() is { } effect)
                effect.UpdateTransitionEffect(new(Displacement(i), 0), this);
        }
    }

    // ---- moving

    public override void OnPotentialDrag(PointerEvent e)
    {
        _touched = true;
        base.OnPotentialDrag(e);
    }

    public override void OnEndDrag(PointerEvent e)
    {
        var dragged = Dragging;
        base.OnEndDrag(e);
        if (!dragged || _panels.Count == 0)
            return;
        _touched = true;
        _nearestFrame = -1;
        var target = NearestPanel;
        // A fast swipe continues to the next panel in its direction.
        if (Velocity.X > FlickSpeed && Displacement(target) <= 0)
            target = Neighbour(target, 1);
        else if (Velocity.X < -FlickSpeed && Displacement(target) >= 0)
            target = Neighbour(target, -1);
        StopGlide();
        Choose(target);
    }

    private int Neighbour(int panel, int direction)
    {
        var next = panel + direction;
        return Infinite ? (next + _panels.Count) % _panels.Count : Math.Clamp(next, 0, _panels.Count - 1);
    }

    public override void OnWheel(PointerEvent e)
    {
        if (e.Wheel.X == 0 || _panels.Count == 0)
        {
            Outer?.OnWheel(e);
            return;
        }
        _touched = true;
        GoToPanel(Neighbour(_current, MathF.Sign(e.Wheel.X)));
    }

    protected override Vector2 Soften(Vector2 offset)
    {
        if (_panels.Count == 0 || (Infinite && _panels.Count > 1))
            return offset;
        // Distance that the drag would move the first panel to the right of the middle, or the last one to the left.
        var distance = Offset.X - offset.X;
        var beyond = MathF.Max(0, Displacement(0) + distance) + MathF.Min(0, Displacement(_panels.Count - 1) + distance);
        return offset + new Vector2(beyond - Rubber(new(beyond, 0), Viewport.Box.Size).X, 0);
    }

    protected override Vector2 Travel(Vector2 offset, float delta)
    {
        if (_panels.Count == 0 || SnapSpeed <= 0)
            return offset;
        var away = Displacement(_current);
        if (away == 0)
            return offset;
        var step = MathF.Abs(away) < 0.1f ? away : away * (1 - MathF.Exp(-SnapSpeed * delta));
        return offset + new Vector2(step, 0);
    }

    protected override void OnLate()
    {
        for (var i = _panels.Count - 1; i >= 0; i--)
        {
            if (!_panels[i].Exists())
                Remove(i);
        }

        base.OnLate();
        if (_panels.Count == 0)
            return;
        Wrap();
        Tell();
        Advance();
    }

    private void Advance()
    {
        if (!_autoAdvance || _paused || _panels.Count < 2)
            return;
        _waited += App.Clock.RawDelta;
        if (_waited < _period)
            return;
        var touched = _touched || Dragging;
        (_waited, _period, _touched) = (0, touched ? AdvanceSeconds * 2 : AdvanceSeconds, false);
        if (!touched)
            GoToPanel(NextPanel);
    }
}
