using System.Numerics;

namespace Velmora;

/// <summary>A joystick for one thumb. The hero flies faster the farther it is pushed.</summary>
public sealed class VirtualJoystick : Component, IHoldable, IPotentialDrag, IDrag, IPointerUp
{
    public enum JoystickType
    {
        /// <summary>Stays in its place.</summary>
        Fixed,

        /// <summary>Moves to the position of the thumb.</summary>
        Floating,
    }

    // Small and faint, because hazards come from below too.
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

    /// <summary>Direction and speed. The length is at most 1.</summary>
    public Vector2 InputVector { get; private set; }

    protected override void OnCreate() => _home = _joystickBackgroundImage.Position;

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        // Ignore a second finger.
        if (_finger == null)
            Take(e.Id, e.World);
    }

    // Report even the smallest movement.
    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IDrag.OnDrag(PointerEvent e)
    {
        if (e.Id == _finger)
            Follow(e.World);
        // Another finger that is still down takes over when the first one is lifted.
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
        var push = _joystickBackgroundImage.ToLocal(world) / ThumbReach;
        InputVector = push.LengthSquared() > 1 ? Vector2.Normalize(push) : push;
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
