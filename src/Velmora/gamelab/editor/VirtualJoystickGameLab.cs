using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>
/// A joystick that moves the view along a long course while the player holds it. Pushing it farther moves the view faster.
/// </summary>
public sealed class VirtualJoystickGameLab : Component, IPointerDown, IPotentialDrag, IDrag, IPointerUp
{
    private const float Size = 112,
        Knob = 60,
        KnobReach = 0.4f,
        Fastest = 1300;

    /// <summary>
    /// Sideways movement below this share of the forward movement is ignored, because no finger moves perfectly straight.
    /// </summary>
    private const float Aslant = 0.35f;

    private CameraPanZoom _cameraPanZoom = null!;
    private Node _knob = null!;
    private Vector2 _inputVector;
    private int? _finger;

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        if (_finger != null)
            return;
        _finger = e.Id;
        Follow(e);
    }

    // React to the smallest movement.
    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IDrag.OnDrag(PointerEvent e)
    {
        if (e.Id == _finger)
            Follow(e);
    }

    void IPointerUp.OnPointerUp(PointerEvent e)
    {
        if (e.Id == _finger)
            LetGo();
    }

    protected override void OnHide() => LetGo();

    private void Follow(PointerEvent e)
    {
        var direction = Node.ToLocal(e.World) * 2 / Size;
        _inputVector = direction.LengthSquared() > 1 ? Vector2.Normalize(direction) : direction;
        _knob.Position = _inputVector * Size * KnobReach;
    }

    private void LetGo()
    {
        _finger = null;
        _inputVector = _knob.Position = default;
    }

    protected override void OnFrame()
    {
        if (_inputVector != default)
            _cameraPanZoom.DraggingJoystick(Straightened(_inputVector) * (_inputVector.Length() * Fastest * App.Clock.RawDelta));
    }

    private static Vector2 Straightened(Vector2 direction)
    {
        var (across, up) = (MathF.Abs(direction.X), MathF.Abs(direction.Y));
        return new(across < Aslant * up ? 0 : direction.X, up < Aslant * across ? 0 : direction.Y);
    }

    /// <param name="x">Distance from the left of the parent. <paramref name="y"/> is the distance from its top.</param>
    public static VirtualJoystickGameLab On(Node parent, float x, float y, CameraPanZoom camera)
    {
        var ground = parent.Put("Stick", x, y, Size, Size);
        ground.AddBox(new BoxStyle { Fill = Look.Well.WithAlpha(0.8f), Corner = Size / 2 });
        ground.Sign(MaterialIconKind.ArrowAll, Look.VioletText, 8, 8, Size - 16).Hits = false;
        var stick = ground.Add<VirtualJoystickGameLab>();
        stick._cameraPanZoom = camera;
        stick._knob = ground.PutMiddle("Knob", default, Knob);
        stick._knob.AddBox(RaisedButton.StyleOf(ButtonKind.Light, 6, Knob / 2)).Hits = false;
        return stick;
    }
}
