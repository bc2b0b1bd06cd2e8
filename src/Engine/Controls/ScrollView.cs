using System.Numerics;

namespace Engine;

public enum ScrollMode { Free, Elastic, Clamped }

/// <summary>
/// Moves its content behind the node's rectangle: by drag, wheel and glide, springing back from beyond the ends.
/// </summary>
public class ScrollView : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IWheel, IPointerDown
{
    private const float KeptPerSecond = 0.135f, Spring = 0.1f, WheelStep = 120, Slowest = 1;

    private Vector2 _velocity, _dragStart, _springSpeed, _last;
    private bool _dragging, _handedOver;
    private Node? _parentView;
    private Vector2 _wheelGoal;
    private bool _wheeling;

    /// <summary>What moves. Its upper left corner is the start of the list.</summary>
    public Node Content { get; set; } = null!;
    public bool Horizontal { get; set; }
    public bool Vertical { get; set; } = true;
    public ScrollMode Mode { get; set; } = ScrollMode.Elastic;
    public bool Interactable { get; set; } = true;

    /// <summary>After every move, with <see cref="Position"/>.</summary>
    public event Action<Vector2>? Moved;

    public bool Dragging => _dragging;

    /// <summary>Units a second, positive towards the end of the list.</summary>
    public Vector2 Velocity { get => _velocity; set => _velocity = value; }

    /// <summary>Where the content stood when the drag began.</summary>
    public Vector2 DragStart { get => _dragStart; set => _dragStart = value; }

    /// <summary>How far the content has moved towards its end: x to the left, y upwards.</summary>
    public Vector2 Offset
    {
        get
        {
            var view = Node.Box.Area;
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
    public Vector2 Range => Vector2.Max(Vector2.Zero, Content.Box.Size - Node.Box.Size);

    /// <summary>0..1; vertical 1 is the top. Passes its limits while the list is pulled beyond an end.</summary>
    public Vector2 Position
    {
        get
        {
            var (range, offset) = (Range, Offset);
            return new(range.X > 0 ? offset.X / range.X : offset.X < 0 ? -0.01f : offset.X > 0 ? 1.01f : 0,
                range.Y > 0 ? 1 - offset.Y / range.Y : offset.Y < 0 ? 1.01f : offset.Y > 0 ? -0.01f : 1);
        }
        set
        {
            _velocity = Vector2.Zero;
            _wheeling = false;
            Offset = new Vector2(value.X, 1 - value.Y) * Range * Axes + Offset * (Vector2.One - Axes);
            _last = Offset;
            Moved?.Invoke(Position);
        }
    }

    private Vector2 Axes => new(Horizontal ? 1 : 0, Vertical ? 1 : 0);

    public void StopGlide()
    {
        _velocity = Vector2.Zero;
        _wheeling = false;
    }

    protected override void OnShow() => _last = Offset;

    protected override void OnHide()
    {
        _dragging = false;
        StopGlide();
    }

    // ---- pointer

    void IPointerDown.OnPointerDown(PointerEvent e) => StopGlide();

    public virtual void OnPotentialDrag(PointerEvent e) => StopGlide();

    public virtual void OnBeginDrag(PointerEvent e)
    {
        var way = e.Position - e.PressPosition;
        var along = Horizontal && Vertical || (Horizontal ? MathF.Abs(way.X) >= MathF.Abs(way.Y) : MathF.Abs(way.Y) >= MathF.Abs(way.X));
        _handedOver = false;
        if (!along || !Interactable)
        {
            // A drag across this view's axis belongs to the view around it.
            _parentView = PointerSystem.Handler<ScrollView>(Node.Parent);
            _handedOver = true;
            _parentView?.Get<ScrollView>()!.OnBeginDrag(e);
            return;
        }
        _dragging = true;
        _dragStart = Offset;
        // The dead zone is not jumped over: the content starts under the finger.
        e.PressPosition = e.Position - e.Delta;
    }

    public virtual void OnDrag(PointerEvent e)
    {
        if (_handedOver)
        {
            _parentView?.Get<ScrollView>()?.OnDrag(e);
            return;
        }
        if (!_dragging) return;
        var way = e.Position - e.PressPosition;
        var wanted = _dragStart + new Vector2(-way.X, way.Y) * Axes;
        var beyond = Beyond(wanted);
        if (Mode != ScrollMode.Free && beyond != Vector2.Zero)
            wanted -= Mode == ScrollMode.Clamped ? beyond : beyond - Rubber(beyond);
        Offset = wanted;
    }

    public virtual void OnEndDrag(PointerEvent e)
    {
        if (_handedOver) _parentView?.Get<ScrollView>()?.OnEndDrag(e);
        _handedOver = false;
        _dragging = false;
    }

    public virtual void OnWheel(PointerEvent e)
    {
        var notches = Horizontal && !Vertical && e.Wheel.X == 0 ? new Vector2(-e.Wheel.Y, 0) : new Vector2(e.Wheel.X, -e.Wheel.Y);
        var from = _wheeling ? _wheelGoal : Offset;
        var goal = Vector2.Clamp(from + notches * WheelStep * Axes, Vector2.Zero, Range);
        if (goal == from && Node.Parent?.Above<ScrollView>() is { } outer)
        {
            outer.OnWheel(e);
            return;
        }
        _velocity = Vector2.Zero;
        _wheelGoal = goal;
        _wheeling = true;
    }

    private Vector2 Beyond(Vector2 offset) => offset - Vector2.Clamp(offset, Vector2.Zero, Range);

    private Vector2 Rubber(Vector2 beyond)
    {
        var view = Node.Box.Size;
        return new(Soften(beyond.X, view.X), Soften(beyond.Y, view.Y));

        static float Soften(float x, float size) => size <= 0 ? 0 : (1 - 1 / (MathF.Abs(x) * 0.55f / size + 1)) * size * MathF.Sign(x);
    }

    // ---- every frame

    protected override void OnLate()
    {
        var delta = App.Clock.RawDelta;
        if (delta <= 0 || !Content.Exists()) return;
        var offset = Offset;
        if (_dragging)
        {
            // The mean of the last frames: a finger that rests before it lifts leaves no glide.
            _velocity = Vector2.Lerp(_velocity, (offset - _last) / delta, MathF.Min(1, delta * 10));
        }
        else if (_wheeling)
        {
            offset = Vector2.Lerp(offset, _wheelGoal, 1 - MathF.Exp(-delta * 18));
            if (Vector2.DistanceSquared(offset, _wheelGoal) < 0.25f)
            {
                offset = _wheelGoal;
                _wheeling = false;
            }
            Offset = offset;
        }
        else if (_velocity != Vector2.Zero || Beyond(offset) != Vector2.Zero)
        {
            offset = new(Glide(offset.X, ref _velocity.X, ref _springSpeed.X, Range.X, delta), Glide(offset.Y, ref _velocity.Y, ref _springSpeed.Y, Range.Y, delta));
            Offset = offset;
        }
        if (Vector2.DistanceSquared(offset, _last) < 1e-6f) return;
        _last = offset;
        Moved?.Invoke(Position);
    }

    private float Glide(float offset, ref float velocity, ref float springSpeed, float range, float delta)
    {
        var end = Math.Clamp(offset, 0, range);
        if (Mode == ScrollMode.Elastic && offset != end)
        {
            // A critically damped spring pulls the end back into view.
            if (velocity != 0)
            {
                springSpeed = velocity;
                velocity = 0;
            }
            var strength = 2 / Spring;
            var away = offset - end;
            var pull = (springSpeed + strength * away) * delta;
            var decay = MathF.Exp(-strength * delta);
            springSpeed = (springSpeed - strength * pull) * decay;
            offset = end + (away + pull) * decay;
            if (MathF.Abs(offset - end) < 0.5f && MathF.Abs(springSpeed) < 20)
            {
                springSpeed = 0;
                return end;
            }
            return offset;
        }
        velocity *= MathF.Pow(KeptPerSecond, delta);
        if (MathF.Abs(velocity) < Slowest) velocity = 0;
        offset += velocity * delta;
        return Mode == ScrollMode.Clamped ? Math.Clamp(offset, 0, range) : offset;
    }
}
