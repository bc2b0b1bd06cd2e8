using System.Numerics;

namespace Engine;

public enum ScrollMode
{
    Free,
    Elastic,
    Clamped,
}

/// <summary>
/// Moves its content behind the node's rectangle: by drag, wheel and glide, springing back from beyond the ends.
/// </summary>
public class ScrollView : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IWheel
{
    private const float KeptPerSecond = 0.135f,
        Spring = 20,
        WheelStep = 120,
        Slowest = 1,
        Flying = 200;

    private Vector2 _velocity,
        _last,
        _wheelGoal,
        _grip;
    private bool _wheeling;
    private ScrollView? _takenOver;

    /// <summary>What moves. Its upper left corner is the start of the list.</summary>
    public Node Content { get; set; } = null!;

    /// <summary>The window the content is seen through.</summary>
    public Node Viewport => Content?.Parent ?? Node;

    public bool Horizontal { get; set; }
    public bool Vertical { get; set; } = true;
    public ScrollMode Mode { get; set; } = ScrollMode.Elastic;

    /// <summary>After every move, with <see cref="Position"/>.</summary>
    public event Action<Vector2>? Moved;

    public bool Dragging { get; private set; }

    /// <summary>The player moves it, by a finger or by the wheel.</summary>
    public bool IsInHand => Dragging || _wheeling;

    /// <summary>Units a second, positive towards the end of the list.</summary>
    public Vector2 Velocity
    {
        get => _velocity;
        set => _velocity = value;
    }

    /// <summary>The <see cref="Offset"/> from which the present drag counts.</summary>
    public Vector2 DragStart { get; set; }

    /// <summary>How far the content has moved towards its end: x to the left, y upwards.</summary>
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

    /// <summary>Room beyond the view.</summary>
    public Vector2 Range => Vector2.Max(Vector2.Zero, Content.Box.Size - Viewport.Box.Size);

    /// <summary>0..1; vertical 1 is the top. Passes its limits while the list is pulled beyond an end.</summary>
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
    /// Rows came or went before the view: what is seen stays where it is, also under a finger and in flight.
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
        _takenOver = null;
        StopGlide();
    }

    // ---- pointer

    /// <summary>The view around this one, which takes what this one does not.</summary>
    protected ScrollView? Outer => PointerSystem.Handler<ScrollView>(Node.Parent)?.Get<ScrollView>();

    public virtual void OnPotentialDrag(PointerEvent e)
    {
        // A touch that catches a flying list means no row.
        if (_velocity.Length() > Flying)
            PointerSystem.DropPress(e);
        StopGlide();
        Outer?.OnPotentialDrag(e);
    }

    public virtual void OnBeginDrag(PointerEvent e)
    {
        var way = e.Position - e.PressPosition;
        var along = Horizontal && Vertical || (Horizontal ? MathF.Abs(way.X) >= MathF.Abs(way.Y) : MathF.Abs(way.Y) >= MathF.Abs(way.X));
        // A drag across this view's axis belongs to the view around it.
        _takenOver = along ? null : Outer;
        if (_takenOver != null)
            _takenOver.OnBeginDrag(e);
        if (!along)
            return;
        Dragging = true;
        DragStart = Offset;
        // The content does not jump over the dead zone: it starts with this movement.
        _grip = Grip(e.Position - e.Delta);
    }

    public virtual void OnDrag(PointerEvent e)
    {
        if (_takenOver != null)
            _takenOver.OnDrag(e);
        if (!Dragging)
            return;
        var way = Grip(e.Position) - _grip;
        Offset = Soften(DragStart + new Vector2(-way.X, way.Y) * Axes);
    }

    public virtual void OnEndDrag(PointerEvent e)
    {
        _takenOver?.OnEndDrag(e);
        _takenOver = null;
        Dragging = false;
    }

    // Where a finger holds the view, in the content's units.
    private Vector2 Grip(Vector2 screen) => Viewport.ToLocal(PointerSystem.ToWorld(screen));

    public virtual void OnWheel(PointerEvent e)
    {
        // An upright wheel turns a row, unless the row stands in a list that the wheel can turn.
        var turned = Horizontal && !Vertical && e.Wheel.X == 0 && Outer is not { Vertical: true, Range.Y: > 0 };
        var notches = turned ? new Vector2(-e.Wheel.Y, 0) : new Vector2(e.Wheel.X, -e.Wheel.Y);
        var from = _wheeling ? _wheelGoal : Offset;
        var goal = Vector2.Clamp(from + notches * WheelStep * Axes, Vector2.Zero, Range);
        // Where a view rests is no exact number: less than half a unit is no movement.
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

    /// <summary>What a drag to this offset really gives: beyond the ends less and less, or nothing.</summary>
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
            // The mean of the last frames: a finger that rests before it lifts leaves no glide.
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

    /// <summary>Where the content goes by itself in this frame.</summary>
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
            // A critically damped spring pulls the end back into view.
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
        if (MathF.Abs(velocity) < Slowest)
            velocity = 0;
        offset += velocity * delta;
        return Mode == ScrollMode.Clamped ? Math.Clamp(offset, 0, range) : offset;
    }
}
