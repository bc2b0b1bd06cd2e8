using System.Numerics;

namespace Engine;

public enum ScrollMode
{
    Free,
    Elastic,
    Clamped,
}

/// <summary>
/// Scrolls its content by drag, mouse wheel and inertia. Elastic views spring back when pulled beyond their ends.
/// </summary>
public class ScrollView : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IWheel
{
    private const float KeptPerSecond = 0.135f,
        Spring = 20,
        WheelStep = 120,
        MinSpeed = 1,
        FastSpeed = 200;

    private Vector2 _velocity,
        _last,
        _wheelGoal,
        _grip;
    private bool _wheeling;
    private ScrollView? _receivingView;

    /// <summary>The node that moves. Its upper left corner is the start of the list.</summary>
    public Node Content { get; set; } = null!;

    /// <summary>The node through which the content is visible.</summary>
    public Node Viewport => Content?.Parent ?? Node;

    public bool Horizontal { get; set; }
    public bool Vertical { get; set; } = true;
    public ScrollMode Mode { get; set; } = ScrollMode.Elastic;

    /// <summary>Raised after every movement, with <see cref="Position"/>.</summary>
    public event Action<Vector2>? Moved;

    public bool Dragging { get; private set; }

    /// <summary>Whether the player scrolls it now, by drag or wheel.</summary>
    public bool IsInHand => Dragging || _wheeling;

    /// <summary>Units per second, positive towards the end of the list.</summary>
    public Vector2 Velocity
    {
        get => _velocity;
        set => _velocity = value;
    }

    /// <summary>The <see cref="Offset"/> at the start of the current drag.</summary>
    public Vector2 DragStart { get; set; }

    /// <summary>Distance that the content has moved towards its end: x to the left, y upwards.</summary>
    public Vector2 Offset
    {
        get
        {
            var view = Viewport.Box.Area;
            var area = Content.Box.Area;
            var corner = Content.Position + new Vector2(area.X, area.Top);
            return new(view.X - corner.X, corner.Y - view.Top);
        }
        set
        {
            var change = value - Offset;
            Content.Position += new Vector2(-change.X, change.Y);
        }
    }

    /// <summary>Size of the content that does not fit into the viewport: the largest <see cref="Offset"/>.</summary>
    public Vector2 Range => Vector2.Max(Vector2.Zero, Content.Box.Size - Viewport.Box.Size);

    /// <summary>
    /// Scroll position from 0 to 1; vertical 1 is the top. Outside these limits while the content is pulled beyond an end.
    /// </summary>
    public Vector2 Position
    {
        get
        {
            var (range, offset) = (Range, Offset);
            return new(
                range.X > 0 ? offset.X / range.X
                    : offset.X < 0 ? -0.01f
                    : offset.X > 0 ? 1.01f
                    : 0,
                range.Y > 0 ? 1 - offset.Y / range.Y
                    : offset.Y < 0 ? 1.01f
                    : offset.Y > 0 ? -0.01f
                    : 1
            );
        }
        set
        {
            StopGlide();
            Offset = new Vector2(value.X, 1 - value.Y) * Range * Axes + Offset * (Vector2.One - Axes);
            _last = Offset;
            Moved?.Invoke(Position);
        }
    }

    protected Vector2 Axes => new(Horizontal ? 1 : 0, Vertical ? 1 : 0);

    /// <summary>
    /// Call when rows were added or removed before the visible ones. Keeps the visible rows in place, also during a drag or
    /// glide.
    /// </summary>
    public void Shift(Vector2 by)
    {
        Offset += by;
        _last += by;
        _wheelGoal += by;
        DragStart += by;
    }

    public void StopGlide()
    {
        _velocity = Vector2.Zero;
        _wheeling = false;
    }

    protected override void OnShow()
    {
        if (Content.Exists())
            _last = Offset;
    }

    protected override void OnHide()
    {
        Dragging = false;
        _receivingView = null;
        StopGlide();
    }

    // ---- pointer

    /// <summary>The nearest scroll view around this one. It gets the drags and wheel turns that this one does not use.</summary>
    protected ScrollView? Outer => PointerSystem.Handler<ScrollView>(Node.Parent)?.Get<ScrollView>();

    public virtual void OnPotentialDrag(PointerEvent e)
    {
        // A touch that stops a fast list is no click on a row.
        if (_velocity.Length() > FastSpeed)
            PointerSystem.DropPress(e);
        StopGlide();
        Outer?.OnPotentialDrag(e);
    }

    public virtual void OnBeginDrag(PointerEvent e)
    {
        var moved = e.Position - e.PressPosition;
        var along =
            Horizontal && Vertical || (Horizontal ? MathF.Abs(moved.X) >= MathF.Abs(moved.Y) : MathF.Abs(moved.Y) >= MathF.Abs(moved.X));
        // A drag across this view's axis goes to the view around it.
        _receivingView = along ? null : Outer;
        if (_receivingView != null)
            _receivingView.OnBeginDrag(e);
        if (!along)
            return;
        Dragging = true;
        DragStart = Offset;
        // Measured from the last position, so that the content does not jump by the drag threshold.
        _grip = Grip(e.Position - e.Delta);
    }

    public virtual void OnDrag(PointerEvent e)
    {
        if (_receivingView != null)
            _receivingView.OnDrag(e);
        if (!Dragging)
            return;
        var moved = Grip(e.Position) - _grip;
        Offset = Soften(DragStart + new Vector2(-moved.X, moved.Y) * Axes);
    }

    public virtual void OnEndDrag(PointerEvent e)
    {
        _receivingView?.OnEndDrag(e);
        _receivingView = null;
        Dragging = false;
    }

    // The finger's position in the content's units.
    private Vector2 Grip(Vector2 screen) => Viewport.ToLocal(PointerSystem.ToWorld(screen));

    public virtual void OnWheel(PointerEvent e)
    {
        // A vertical wheel scrolls a horizontal row, unless the list around it can scroll vertically.
        var turned = Horizontal && !Vertical && e.Wheel.X == 0 && Outer is not { Vertical: true, Range.Y: > 0 };
        var notches = turned ? new Vector2(-e.Wheel.Y, 0) : new Vector2(e.Wheel.X, -e.Wheel.Y);
        var from = _wheeling ? _wheelGoal : Offset;
        var goal = Vector2.Clamp(from + notches * WheelStep * Axes, Vector2.Zero, Range);
        // Positions are not exact: less than half a unit means that this view is at its end.
        if (Vector2.DistanceSquared(goal, from) < 0.25f)
        {
            Outer?.OnWheel(e);
            return;
        }
        _velocity = Vector2.Zero;
        _wheelGoal = goal;
        _wheeling = true;
    }

    private Vector2 Beyond(Vector2 offset) => offset - Vector2.Clamp(offset, Vector2.Zero, Range);

    /// <summary>The offset for a drag to this one. Beyond the ends it follows less and less, or not at all.</summary>
    protected virtual Vector2 Soften(Vector2 offset)
    {
        if (Mode == ScrollMode.Free)
            return offset;
        var beyond = Beyond(offset);
        offset -= beyond;
        return Mode == ScrollMode.Clamped ? offset : offset + Rubber(beyond, Viewport.Box.Size);
    }

    protected static Vector2 Rubber(Vector2 beyond, Vector2 view)
    {
        return new(Pull(beyond.X, view.X), Pull(beyond.Y, view.Y));

        static float Pull(float x, float size) => size <= 0 ? 0 : (1 - 1 / (MathF.Abs(x) * 0.55f / size + 1)) * size * MathF.Sign(x);
    }

    // ---- every frame

    protected override void OnLate()
    {
        var delta = App.Clock.RawDelta;
        if (delta <= 0 || !Content.Exists())
            return;
        var offset = Offset;
        if (Dragging)
        {
            // Average of the last frames, so that a finger which rests before it lifts causes no glide.
            _velocity = Vector2.Lerp(_velocity, (offset - _last) / delta, MathF.Min(1, delta * 10));
        }
        else
        {
            var next = Travel(offset, delta);
            if (next != offset)
                Offset = offset = next;
        }
        if (Vector2.DistanceSquared(offset, _last) < 1e-6f)
            return;
        _last = offset;
        Moved?.Invoke(Position);
    }

    /// <summary>The offset after this frame when no finger drags the content.</summary>
    protected virtual Vector2 Travel(Vector2 offset, float delta)
    {
        if (_wheeling)
        {
            offset = Vector2.Lerp(offset, _wheelGoal, 1 - MathF.Exp(-delta * 18));
            if (Vector2.DistanceSquared(offset, _wheelGoal) >= 0.25f)
                return offset;
            _wheeling = false;
            return _wheelGoal;
        }
        if (_velocity == Vector2.Zero && (Mode == ScrollMode.Free || Beyond(offset) == Vector2.Zero))
            return offset;
        var range = Range;
        return new(Glide(offset.X, ref _velocity.X, range.X, delta), Glide(offset.Y, ref _velocity.Y, range.Y, delta));
    }

    private float Glide(float offset, ref float velocity, float range, float delta)
    {
        var end = Math.Clamp(offset, 0, range);
        if (Mode == ScrollMode.Elastic && offset != end)
        {
            // A critically damped spring moves the end back into view.
            var away = offset - end;
            var pull = (velocity + Spring * away) * delta;
            var decay = MathF.Exp(-Spring * delta);
            velocity = (velocity - Spring * pull) * decay;
            away = (away + pull) * decay;
            if (MathF.Abs(away) >= 0.5f || MathF.Abs(velocity) >= 20)
                return end + away;
            velocity = 0;
            return end;
        }
        velocity *= MathF.Pow(KeptPerSecond, delta);
        if (MathF.Abs(velocity) < MinSpeed)
            velocity = 0;
        offset += velocity * delta;
        return Mode == ScrollMode.Clamped ? Math.Clamp(offset, 0, range) : offset;
    }
}
