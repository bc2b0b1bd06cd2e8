using System.Numerics;

namespace Velmora;

/// <summary>
/// An object that the player can drag to places. While it is held, it is above everything else and follows the finger. If
/// released near a place that accepts it, it stays there. Otherwise, it returns home. It also returns home, without a drop, if
/// the game stops allowing it, another screen opens or the window is minimised. <para>It always keeps its parent. Its pivot must
/// be in the middle, as in nodes made with <c>Put</c>.</para>
/// </summary>
public sealed class Draggable : Component, IPotentialDrag, IDrag
{
    private const float HomeTime = 0.2f,
        LandTime = 0.12f,
        RefusalShake = 20;
    private const float Lift = 8,
        HeldScale = 1.06f;

    /// <summary>Maximum movement of a tap. A longer one is a drag.</summary>
    private const float TapReach = 10;

    private static readonly BoxStyle Shadow = new()
    {
        Fill = Rgba.Clear,
        Corner = 44,
        Shadow = new(0, 30, 44, Look.Ink.WithAlpha(0.5f)),
    };

    private readonly record struct Pose(Vector2 Position, float Angle, Vector2 Scale)
    {
        public static Pose Of(Node node) => new(node.Position, node.Angle, node.Scale);
    }

    private PointerEvent? _finger;
    private Vector2 _grip;
    private Pose _rest;
    private Pose? _home;
    private Tween? _flight;
    private bool _isLanding;
    private Node? _shade;
    private Node? _place;

    /// <summary>The node that moves. By default, the node of this component.</summary>
    public Node Thing
    {
        get => field ?? Node;
        set;
    }

    /// <summary>
    /// The player may hold the object now, usually <c>() =&gt; MG_waitForAnswer</c>. Checked in every frame. If it becomes false,
    /// the object returns home.
    /// </summary>
    public Func<bool> MayHold { get; set; } = static () => true;

    public List<Node> Places { get; } = [];

    /// <summary>The place is available now.</summary>
    public Func<Node, bool> IsFree { get; set; } = static _ => true;

    /// <summary>Maximum distance from the middle of a place for a drop. With infinity, the nearest place always gets the object.</summary>
    public float Reach { get; set; } = 150;

    /// <summary>Called once for each drop. Return false to refuse it, which shakes the place.</summary>
    public Func<Node, bool> Accepts { get; set; } = static _ => true;

    /// <summary>Return true if the object may stay where it was released, away from all places. This becomes its new home.</summary>
    public Func<bool> StaysHere { get; set; } = static () => false;

    /// <summary>Shows a soft shadow while the object is held. Set it to false for objects that draw their own.</summary>
    public bool HasShadow { get; set; } = true;

    /// <summary>
    /// Moves the middle of the object to the finger, for objects that shrink when held. Otherwise, the finger stays where it
    /// touched the object.
    /// </summary>
    public bool ComesToFinger { get; set; }

    public bool IsHeld => _finger != null;

    /// <summary>The player has dragged the object and not only touched it.</summary>
    public bool WasCarried { get; private set; }

    /// <summary>Called with true when the object is picked up, and with false when it is released.</summary>
    public event Action<bool>? Held;

    /// <summary>Called with the place that would get the object now, or with null.</summary>
    public event Action<Node?>? Hovers;

    /// <summary>Called when the object has reached the place.</summary>
    public event Action<Node>? Landed;

    /// <summary>Called after a tap. Without a handler, a tap counts as a drop.</summary>
    public event Action? Tapped;

    void IPotentialDrag.OnPotentialDrag(PointerEvent e)
    {
        // The finger went up and down again within one frame.
        if (e == _finger)
            LetGo();
        if (IsHeld || e.OnlyDrags || !MayHold() || !PointerSystem.Interactable(Node))
            return;
        if (_isLanding && _flight is { Running: true })
        {
            // Finish the flight at once, because the game waits for it. The object may then no longer be under the finger.
            _flight.Complete();
            if (!MayHold() || !Node.Box.Area.Contains(Node.ToLocal(e.World)))
                return;
        }
        e.UseThreshold = false;
        if (_flight is not { Running: true })
            _rest = Pose.Of(Thing);
        _flight?.Kill();
        _home ??= _rest;
        (_finger, WasCarried) = (e, false);
        _grip = Thing.WorldPosition - e.World + new Vector2(0, Lift);
        Raise();
        Thing.Scale = _rest.Scale * HeldScale;
        Held?.Invoke(true);
        Follow();
    }

    // Follow the finger in OnFrame instead: a finger that rests or has left the window sends no events.
    void IDrag.OnDrag(PointerEvent e) { }

    protected override void OnFrame()
    {
        if (_finger == null)
            return;
        if (!MayHold())
            GoHome();
        else if (!_finger.IsDown)
            LetGo();
        else
            Follow();
    }

    protected override void OnHide()
    {
        if (IsHeld)
            GoHome(0);
        else if (_flight is { Running: true })
            Fly(_rest, 0, null);
    }

    protected override void OnPause(bool paused)
    {
        if (paused && IsHeld)
            GoHome(0);
    }

    /// <summary>Returns the object to its home. Cancels a running drop.</summary>
    public void GoHome(float seconds = HomeTime)
    {
        Release();
        if (_home is { } home)
            Fly(home, seconds, null);
    }

    /// <summary>
    /// Moves the object to a place as if the player had dragged it there. For games in which a tap on the place does the same.
    /// </summary>
    public void PutOn(Node place, float seconds = LandTime)
    {
        Release();
        _home ??= Pose.Of(Thing);
        if (!Accepts(place))
        {
            place.PunchPlace(new(-RefusalShake, 0), 0.5f, 10, 100, wholeUnits: true);
            GoHome();
            return;
        }
        // Align the object to the nearest quarter turn.
        var angle = MathF.Round(Thing.Angle / 90) * 90;
        var at = Thing.Parent?.ToLocal(place.WorldPosition) ?? place.WorldPosition;
        Fly(new(at, angle, _home.Value.Scale), seconds, () => Landed?.Invoke(place));
    }

    private void LetGo()
    {
        Follow();
        var place = _place;
        Release();
        if (!WasCarried && Tapped != null)
        {
            Fly(_rest, LandTime, null);
            Tapped();
            return;
        }
        if (place != null)
        {
            PutOn(place);
            return;
        }
        if (StaysHere())
            _home = Pose.Of(Thing) with { Scale = _rest.Scale };
        GoHome();
    }

    private void Release()
    {
        if (_finger == null)
            return;
        _finger = null;
        Offer(null);
        Held?.Invoke(false);
    }

    private void Follow()
    {
        var finger = _finger!;
        WasCarried |= Vector2.DistanceSquared(finger.Position, finger.PressPosition) > TapReach * TapReach;
        if (ComesToFinger)
            _grip = Vector2.Lerp(_grip, new(0, Lift), 0.25f);
        // Keep the object visible, even if the finger leaves the window.
        var half = new Vector2(Renderer.Width, Renderer.Height) / 2;
        Thing.WorldPosition = Vector2.Clamp(finger.World, -half, half) + _grip;
        if (_shade != null)
            _shade.WorldPosition = Thing.WorldPosition;
        Offer(Nearest());
    }

    private Node? Nearest()
    {
        Node? nearest = null;
        var minDistance = Reach * Reach;
        foreach (var place in Places)
        {
            if (!place.Exists() || !place.OnInTree || !IsFree(place))
                continue;
            var distance = Vector2.DistanceSquared(place.WorldPosition, Thing.WorldPosition);
            if (distance > minDistance || distance == minDistance && nearest != null)
                continue;
            (nearest, minDistance) = (place, distance);
        }

        return nearest;
    }

    private void Offer(Node? place)
    {
        if (place == _place)
            return;
        _place = place;
        Hovers?.Invoke(place);
    }

    private void Fly(Pose to, float seconds, Action? landed)
    {
        _flight?.Kill();
        if (!Thing.Exists())
        {
            Lower();
            return;
        }
        var from = Pose.Of(Thing);
        (_rest, _isLanding) = (to, landed != null);
        if (seconds <= 0)
        {
            Show(1);
            Lower();
            return;
        }
        var share = 0f;
        _flight = TweenExtensions
            .Value(Thing, () => share, Show, 1, seconds)
            .Ease(Ease.InOutSine)
            .OnEnd(() =>
            {
                Lower();
                landed?.Invoke();
            });

        void Show(float now)
        {
            share = now;
            Thing.Position = Vector2.Lerp(from.Position, to.Position, now);
            Thing.Angle = from.Angle + MathF.IEEERemainder(to.Angle - from.Angle, 360) * now;
            Thing.Scale = Vector2.Lerp(from.Scale, to.Scale, now);
            if (_shade != null)
                _shade.WorldPosition = Thing.WorldPosition;
        }
    }

    /// <summary>Draws the object above its canvas without changing its parent. A row that contains it keeps its layout.</summary>
    private void Raise()
    {
        var canvas = Thing.FindParent<CanvasLayer>(withSelf: false);
        var layer = Thing.GetOrAdd<CanvasLayer>();
        (layer.Order, layer.Enabled) = (canvas?.Order ?? 0, true);
        if (!HasShadow || _shade != null)
            return;
        var root = canvas?.Node ?? Thing;
        while (canvas == null && root.Parent != null)
            root = root.Parent;
        if (root == Thing)
            return;
        _shade = new Node("Shade", root) { Index = 0 };
        _shade.Box.Size = Thing.Box.Size;
        _shade.Add<CanvasLayer>().Order = layer.Order;
        _shade.Add<Box>().Style = Shadow;
        _shade.Get<Box>()!.Hits = false;
    }

    private void Lower()
    {
        if (Thing.Get<CanvasLayer>() is { } layer)
            layer.Enabled = false;
        _shade?.Destroy();
        _shade = null;
    }
}
