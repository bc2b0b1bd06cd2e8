using System.Numerics;

namespace Velmora;

/// <summary>A stick for one thumb. The farther it is pushed, the faster.</summary>
public sealed class VirtualJoystick : Component, IHoldable, IPotentialDrag, IDrag, IPointerUp
{
    public enum JoystickType
    {
        /// <summary>Stays where it is.</summary>
        Fixed,

        /// <summary>Jumps to the place where the thumb comes down.</summary>
        Floating,
    }

    // Small and faint: saucers come from below, too.
    private const float Size = 200,
        Knob = 88,
        ThumbReach = 135,
        KnobReach = 0.4f,
        HeldAlpha = 0.3f;

    private Node _joystickBackgroundImage = null!,
        _joystickOverlay = null!;
    private OpacityGroup _canvasGroup = null!;
    private Vector2 _home;
    private int? _finger;

    internal JoystickType _fixedOrFloat = JoystickType.Floating;

    /// <summary>Up to 1 long.</summary>
    public Vector2 InputVector { get; private set; }

    protected override void OnCreate() => _home = _joystickBackgroundImage.Position;

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        // A second finger changes nothing.
        if (_finger == null)
            Take(e.Id, e.World);
    }

    // The smallest movement counts.
    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IDrag.OnDrag(PointerEvent e)
    {
        if (e.Id == _finger)
            Follow(e.World);
        // One thumb after the other: who waited steers on when the first one has gone.
        else if (_finger == null)
            Take(e.Id, e.World);
    }

    void IPointerUp.OnPointerUp(PointerEvent e)
    {
        if (e.Id == _finger)
            LetGo();
    }

    protected override void OnHide() => LetGo();

    private void Take(int finger, Vector2 world)
    {
        _finger = finger;
        if (_fixedOrFloat == JoystickType.Floating)
            _joystickBackgroundImage.Position = Node.ToLocal(world);
        _canvasGroup.Alpha = HeldAlpha;
        Follow(world);
    }

    private void Follow(Vector2 world)
    {
        var way = _joystickBackgroundImage.ToLocal(world) / ThumbReach;
        InputVector = way.LengthSquared() > 1 ? Vector2.Normalize(way) : way;
        _joystickOverlay.Position = InputVector * Size * KnobReach;
    }

    private void LetGo()
    {
        _finger = null;
        InputVector = _joystickOverlay.Position = default;
        _joystickBackgroundImage.Position = _home;
        _canvasGroup.Alpha = 1;
    }

    internal static VirtualJoystick Build(Node board)
    {
        var node = board.Fill("Joystick");
        node.On = false;
        node.Add<TapArea>();
        var stick = node.Add<VirtualJoystick>();
        var ground = stick._joystickBackgroundImage = node.Put("Base", (Look.Width - Size) / 2, 1240, Size, Size);
        stick._canvasGroup = ground.Add<OpacityGroup>();
        ground.Sprite("survivor/stick-base", 0, 0, Size, Size).Hits = false;
        var knob = ground.Sprite("survivor/stick", (Size - Knob) / 2, (Size - Knob) / 2, Knob, Knob);
        knob.Hits = false;
        stick._joystickOverlay = knob.Node;
        return stick;
    }
}
