namespace Velmora;

/// <summary>
/// Reports how a finger moves on its area, starting with the first unit of movement. Ignores further fingers until the first one
/// is lifted.
/// </summary>
public sealed class CarRacingControlWG : Component, IHoldable, IPointerUp, IPotentialDrag, IDrag
{
    private PointerEvent? _finger;
    private Action<CarRacingControlWG, PointerEvent>? _onPointerDownCallback,
        _onPointerUpCallback,
        _onDragCallback;

    public void NotifyOnDragStart(Action<CarRacingControlWG, PointerEvent> callback) => _onPointerDownCallback = callback;

    public void NotifyOnDragEnd(Action<CarRacingControlWG, PointerEvent> callback) => _onPointerUpCallback = callback;

    public void NotifyOnDrag(Action<CarRacingControlWG, PointerEvent> callback) => _onDragCallback = callback;

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        _finger ??= e;
        if (e == _finger)
            _onPointerDownCallback?.Invoke(this, e);
    }

    void IPointerUp.OnPointerUp(PointerEvent e)
    {
        if (e == _finger)
            End();
    }

    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IDrag.OnDrag(PointerEvent e)
    {
        // When the first finger is lifted, a second one that is already down takes over.
        _finger ??= e;
        if (e == _finger)
            _onDragCallback?.Invoke(this, e);
    }

    protected override void OnHide() => End();

    private void End()
    {
        if (_finger is not { } finger)
            return;
        _finger = null;
        _onPointerUpCallback?.Invoke(this, finger);
    }
}
