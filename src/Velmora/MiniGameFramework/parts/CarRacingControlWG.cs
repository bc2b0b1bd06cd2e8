namespace Velmora;

/// <summary>Tells whoever steers with it what a finger does on its area, from the first unit of its way.</summary>
public sealed class CarRacingControlWG : Component, IHoldable, IPointerUp, IPotentialDrag, IDrag
{
    private Action<CarRacingControlWG, PointerEvent>? _onPointerDownCallback,
        _onPointerUpCallback,
        _onDragCallback;

    public void NotifyOnDragStart(Action<CarRacingControlWG, PointerEvent> callback) => _onPointerDownCallback = callback;

    public void NotifyOnDragEnd(Action<CarRacingControlWG, PointerEvent> callback) => _onPointerUpCallback = callback;

    public void NotifyOnDrag(Action<CarRacingControlWG, PointerEvent> callback) => _onDragCallback = callback;

    void IPointerDown.OnPointerDown(PointerEvent e) => _onPointerDownCallback?.Invoke(this, e);

    void IPointerUp.OnPointerUp(PointerEvent e) => _onPointerUpCallback?.Invoke(this, e);

    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IDrag.OnDrag(PointerEvent e) => _onDragCallback?.Invoke(this, e);
}
