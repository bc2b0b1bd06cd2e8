using System.Numerics;

namespace Velmora;

/// <summary>
/// Something to pick up and put on places. Held, it lies above everything and follows the finger; let go near a place that
/// takes it, it lands there, else it flies home. It also goes home when the game stops allowing it, when another screen
/// comes or the window is put away, and then nobody is told about a drop.
/// <para>It stays under its parent all the time and turns about its middle, as things made with <c>Put</c> do.</para>
/// </summary>
public sealed class Draggable : Component, IPotentialDrag, IDrag
{
    private const float HomeTime = 0.2f,
        LandTime = 0.12f,
        RefusalShake = 20;
    private const float Lift = 8,
        HeldScale = 1.06f;

    /// <summary>A finger that moves less has only tapped.</summary>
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

    /// <summary>What is carried when this node is touched; the node itself if nothing else is named.</summary>
    public Node Thing
    {
        get => field ?? Node;
        set;
    }

    /// <summary>
    /// Whether it may be held, mostly <c>() =&gt; MG_waitForAnswer</c>. Asked all the time: once it may not, it goes home.
    /// </summary>
    public Func<bool> MayHold { get; set; } = static () => true;

    public List<Node> Places { get; } = [];

    /// <summary>Whether a place is offered at the moment.</summary>
    public Func<Node, bool> IsFree { get; set; } = static _ => true;

    /// <summary>How near to the middle of a place it has to be let go. Infinity: the nearest place always gets it.</summary>
    public float Reach { get; set; } = 150;

    /// <summary>The game's verdict on a drop, once for each; a place that refuses shakes.</summary>
    public Func<Node, bool> Accepts { get; set; } = static _ => true;

    /// <summary>Whether it may lie where it was let go, away from all places. Its home is there then.</summary>
    public Func<bool> StaysHere { get; set; } = static () => false;

    /// <summary>A soft shadow while it is held; off for things that draw their own.</summary>
    public bool HasShadow { get; set; } = true;

    /// <summary>Its middle comes to the finger, for things that shrink in the hand; otherwise it hangs where it was grasped.</summary>
    public bool ComesToFinger { get; set; }

    public bool IsHeld => _finger != null;

    /// <summary>The finger has carried it about, not only touched it.</summary>
    public bool WasCarried { get; private set; }

    /// <summary>Picked up (true) or let go.</summary>
    public event Action<bool>? Held;

    /// <summary>The place that would get it now, or none.</summary>
    public event Action<Node?>? Hovers;

    /// <summary>It lies on the place.</summary>
    public event Action<Node>? Landed;

    /// <summary>Touched and let go. Without a listener that counts as a drop.</summary>
    public event Action? Tapped;

    void IPotentialDrag.OnPotentialDrag(PointerEvent e)
    {
        // Up and down again within one frame.
        if (e == _finger)
            LetGo();
        if (IsHeld || e.OnlyDrags || !MayHold() || !PointerSystem.Interactable(Node))
            return;
        if (_isLanding && _flight is { Running: true })
        {
            // The game waits for it to lie there. It may have flown from under the finger then.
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

    // Followed frame by frame instead: a finger that rests or left the window sends nothing.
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

    /// <summary>Takes it out of the hand or off its place. What it was about to do is forgotten.</summary>
    public void GoHome(float seconds = HomeTime)
    {
        Release();
        if (_home is { } home)
            Fly(home, seconds, null);
    }

    /// <summary>Puts it there as if it had been carried, for games where a tap on the place does the same.</summary>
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
        // It lies straight, or as many quarters turned as it was.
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
        // Whatever the finger does outside the window, the thing stays in sight.
        var half = new Vector2(Renderer.Width, Renderer.Height) / 2;
        Thing.WorldPosition = Vector2.Clamp(finger.World, -half, half) + _grip;
        if (_shade != null)
            _shade.WorldPosition = Thing.WorldPosition;
        Offer(Nearest());
    }

    private Node? Nearest()
    {
        Node? nearest = null;
        var least = Reach * Reach;
        foreach (var place in Places)
        {
            if (!place.Exists() || !place.OnInTree || !IsFree(place))
                continue;
            var distance = Vector2.DistanceSquared(place.WorldPosition, Thing.WorldPosition);
            if (distance > least || distance == least && nearest != null)
                continue;
            (nearest, least) = (place, distance);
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

    /// <summary>Lifts it above its canvas, without a new parent: a row that it is a part of stays as it is.</summary>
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
