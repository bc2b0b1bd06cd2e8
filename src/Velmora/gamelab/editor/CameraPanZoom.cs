using System.Numerics;

namespace Velmora;

/// <summary>
/// Moves the camera of a level with one finger, two fingers or the mouse wheel. After a drag the camera slows down gradually.
/// </summary>
public sealed class CameraPanZoom : Component, IPointerDown, IPointerUp, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IWheel
{
    private const float _decelerationRate = 0.135f,
        _zoomSpeed = 2,
        MinPinch = 0.01f,
        Rest = 1,
        FlightTime = 0.5f,
        Afar = 10_000;

    private Camera? _camera;
    private PointerEvent? touchA,
        touchB;
    private Vector2 _previousPosition,
        _velocity,
        _lastMiddle;
    private float _lastDistanceBetweenTouches;

    /// <summary>Target of the current camera flight. Null when it has arrived or the player has moved the view.</summary>
    private (Vector2 Place, float Size)? _goal;

    private bool _isDragging,
        multiDraggingInstance,
        _isMultiTouchDragInstance;
    private bool _panRequiresMultitouch,
        _allowPanning = true;
    private Action<bool, bool, PointerEvent>? _onPointerUpCallback;
    private Action? _onPointerDownCallback;
    private Action? _onBeginDragCallback;
    private Action<bool, PointerEvent>? _onDragCallback;

    /// <summary>Maximum distance of the camera from the middle of the level. Null means no limit.</summary>
    public float? _maxDragDistanceX { get; set; }
    public float? _maxDragDistanceY { get; set; }

    /// <summary>The player has moved or zoomed the view since the last <see cref="LookAt"/>.</summary>
    public bool IsPlayersView { get; private set; }

    public bool IsMultiTouching => touchA != null && touchB != null;
    public float DistanceBetweenTouches => IsMultiTouching ? Vector2.Distance(touchA!.Position, touchB!.Position) : 0;

    private Vector2 Middle => (touchA!.Position + touchB!.Position) / 2;

    public void SetTargetCamera(Camera? camera)
    {
        _camera = camera;
        Rested();
    }

    /// <param name="callback">Gets whether the finger was dragging, whether two fingers were down, and the finger.</param>
    public void NotifyOnPointerUp(Action<bool, bool, PointerEvent>? callback) => _onPointerUpCallback = callback;

    public void NotifyOnPointerDown(Action? callback) => _onPointerDownCallback = callback;

    /// <summary>Called before each drag, also when it begins on an item. In that case the item receives the end of the touch.</summary>
    public void NotifyOnBeginDrag(Action? callback) => _onBeginDragCallback = callback;

    /// <param name="callback">Called for each movement of one finger. Gets whether the drag began with two fingers, and the finger.</param>
    public void NotifyOnDrag(Action<bool, PointerEvent>? callback) => _onDragCallback = callback;

    /// <summary>Set to true when one finger does something else, such as painting.</summary>
    public void PanRequiresMultitouch(bool required) => _panRequiresMultitouch = required;

    public void EnablePanning(bool enabled) => _allowPanning = enabled;

    /// <summary>Moves the camera to a point of the level.</summary>
    /// <param name="size">Half the height of the new view.</param>
    public void LookAt(Vector2 place, float size, bool animate = true)
    {
        if (_camera is not { } camera)
            return;
        Tweens.Kill(this);
        Rested();
        IsPlayersView = false;
        _goal = animate ? (place, size) : null;
        if (animate)
        {
            TweenExtensions.Value(this, () => camera.Size, value => camera.Size = value, size, FlightTime);
            TweenExtensions
                .Value(this, () => camera.Node.Position, value => camera.Node.Position = value, place, FlightTime)
                .OnEnd(() => _goal = null);
            return;
        }
        (camera.Size, camera.Node.Position) = (size, place);
        Rested();
    }

    /// <param name="offset">Distance to move the view, in screen units.</param>
    public void DraggingJoystick(Vector2 offset)
    {
        Tweens.Kill(this);
        _velocity = default;
        Pan(-offset);
    }

    // ---- fingers

    public void OnPointerDown(PointerEvent e)
    {
        multiDraggingInstance = false;
        _onPointerDownCallback?.Invoke();
    }

    public void OnPotentialDrag(PointerEvent e)
    {
        ForgetLifted(e);
        if (IsMultiTouching)
            return;
        Tweens.Kill(this);
        if (e != touchA)
        {
            if (touchA == null)
                touchA = e;
            else
                touchB = e;
        }
        if (!IsMultiTouching)
        {
            _velocity = default;
            return;
        }
        touchA!.UseThreshold = touchB!.UseThreshold = false;
        _isMultiTouchDragInstance = true;
        (_lastDistanceBetweenTouches, _lastMiddle) = (DistanceBetweenTouches, Middle);
    }

    public void OnBeginDrag(PointerEvent e)
    {
        multiDraggingInstance = false;
        _isDragging = true;
        _onBeginDragCallback?.Invoke();
    }

    public void OnDrag(PointerEvent e)
    {
        ForgetLifted(e);
        if (!IsMultiTouching)
        {
            _onDragCallback?.Invoke(_isMultiTouchDragInstance, e);
            if (!_panRequiresMultitouch || _isMultiTouchDragInstance)
                Pan(e.Delta);
            return;
        }
        // Use the middle of both fingers: each finger reports only its own movement, in any order.
        var (distance, middle) = (DistanceBetweenTouches, Middle);
        Pan(middle - _lastMiddle);
        _lastMiddle = middle;
        if (MathF.Abs(distance - _lastDistanceBetweenTouches) <= MinPinch)
            return;
        if (_lastDistanceBetweenTouches > 0)
            Zoom(distance / _lastDistanceBetweenTouches, middle);
        _lastDistanceBetweenTouches = distance;
    }

    public void OnEndDrag(PointerEvent e)
    {
        Lift(e);
        if (touchA == null && touchB == null)
            _isMultiTouchDragInstance = false;
    }

    public void OnPointerUp(PointerEvent e)
    {
        var wasDragging = _isDragging;
        Lift(e);
        if (_isMultiTouchDragInstance)
            multiDraggingInstance = true;
        // The touch has stopped the camera flight but did not move the view, so continue the flight.
        if (touchA == null && touchB == null && _goal is { } goal)
            LookAt(goal.Place, goal.Size);
        _onPointerUpCallback?.Invoke(wasDragging, multiDraggingInstance, e);
        if (touchA == null && touchB == null)
            _isMultiTouchDragInstance = false;
    }

    public void OnWheel(PointerEvent e)
    {
        Tweens.Kill(this);
        Zoom(1 + e.Wheel.Y * _zoomSpeed * App.Clock.Delta, e.Position);
        _velocity = default;
    }

    /// <summary>Removes fingers that were lifted without a report, because an item received the end of the touch.</summary>
    private void ForgetLifted(PointerEvent now)
    {
        if (touchB is { IsDown: false } second && second != now)
            Lift(second);
        if (touchA is { IsDown: false } first && first != now)
            Lift(first);
    }

    private void Lift(PointerEvent e)
    {
        if (e != touchA && e != touchB)
            return;
        // A remaining finger continues to move the view by itself.
        _isDragging = IsMultiTouching;
        if (e == touchA)
            touchA = null;
        else
            touchB = null;
    }

    // ---- the camera

    /// <param name="scale">Above 1 zooms in. Zero, negative and non-finite values are ignored.</param>
    /// <param name="screenPoint">The point of the level at this position does not move.</param>
    public void Zoom(float scale, Vector2 screenPoint)
    {
        if (_camera == null || !(scale > 0) || !float.IsNormal(_camera.Size / scale))
            return;
        (_goal, IsPlayersView) = (null, true);
        var point = PointerSystem.ToWorld(screenPoint);
        var place = _camera.FromScreen(point);
        _camera.Size /= scale;
        _camera.Node.Position += place - _camera.FromScreen(point);
    }

    private void Pan(Vector2 screenOffset)
    {
        if (_allowPanning && _camera != null)
            Move(-screenOffset * (2 * _camera.Size / Renderer.Height));
    }

    private void Move(Vector2 offset)
    {
        (_goal, IsPlayersView) = (null, true);
        var place = _camera!.Node.Position;
        // Outside the limits, for example after the level became shorter, the view can still move back towards the middle.
        if (DragIsInBoundsHorizontally(place + offset) || MathF.Abs(place.X + offset.X) < MathF.Abs(place.X))
            place.X += offset.X;
        if (DragIsInBoundsVertically(place + offset) || MathF.Abs(place.Y + offset.Y) < MathF.Abs(place.Y))
            place.Y += offset.Y;
        _camera.Node.Position = place;
    }

    public bool DragIsInBoundsHorizontally(Vector2 place) => !(MathF.Abs(place.X) >= _maxDragDistanceX);

    public bool DragIsInBoundsVertically(Vector2 place) => !(MathF.Abs(place.Y) >= _maxDragDistanceY);

    /// <summary>
    /// Whether a player can see an item at this position during a round. Leaves a margin for items that move or are visible from a
    /// distance.
    /// </summary>
    public bool Reaches(Vector2 place) => !(MathF.Abs(place.X) - Afar > _maxDragDistanceX || MathF.Abs(place.Y) - Afar > _maxDragDistanceY);

    private void Rested() => (_velocity, _previousPosition) = (default, _camera?.Node.Position ?? default);

    protected override void OnLate()
    {
        var time = App.Clock.RawDelta;
        if (!_camera.Exists() || time <= 0)
            return;
        var place = _camera.Node.Position;
        if (_isDragging)
        {
            _velocity += ((place - _previousPosition) / time - _velocity) * MathF.Min(10 * time, 1);
        }
        else if (_velocity != default)
        {
            _velocity *= MathF.Pow(_decelerationRate, time);
            if (_velocity.LengthSquared() < Rest)
                _velocity = default;
            Move(_velocity * time);
        }
        _previousPosition = _camera.Node.Position;
    }

    protected override void OnHide()
    {
        Tweens.Complete(this);
        (touchA, touchB, _goal, _isDragging, _isMultiTouchDragInstance) = (null, null, null, false, false);
        Rested();
    }
}
