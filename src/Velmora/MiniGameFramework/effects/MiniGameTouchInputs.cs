using System.Numerics;

namespace Velmora;

/// <summary>Reports the first finger on the screen as a drag with a start and an end. For games in which the player aims.</summary>
public sealed class MiniGameTouchInputs : Component
{
    private Action? _touchBegan,
        _touchReleased;

    /// <summary>Ignores touches on buttons and other controls.</summary>
    public bool PreventTouchOnUI { get; set; }

    /// <summary>Position in screen pixels.</summary>
    public Vector2 Position { get; private set; }

    /// <summary>Position on the screen: x from -1 (left) to 1 (right), y from 0 (bottom) to 1 (top).</summary>
    public Vector2 MousePosViewport => new((Position.X / Renderer.Width - 0.5f) * 2, Position.Y / Renderer.Height);

    public bool IsDragging { get; private set; }

    public void OnTouchBeginAction(Action callback) => _touchBegan = callback;

    public void OnTouchReleasedAction(Action callback) => _touchReleased = callback;

    protected override void OnShow() => IsDragging = false;

    protected override void OnFrame()
    {
        var touches = App.Host.Pointers.Touches;
        // Check this first: a finger that was lifted over a button does not count as a release.
        if (touches.Count == 0)
            IsDragging = false;
        if (touches.Count == 0 || PreventTouchOnUI && OverUI(touches))
            return;
        var touch = touches[0];
        IsDragging |= touch.Phase == TouchPhase.Began;
        if (!IsDragging)
            return;
        Position = touch.Position;
        if (touch.Phase == TouchPhase.Began)
            _touchBegan?.Invoke();
        if (touch.Phase != TouchPhase.Ended)
            return;
        IsDragging = false;
        _touchReleased?.Invoke();
    }

    private static bool OverUI(Touches touches)
    {
        for (var i = 0; i < touches.Count; i++)
        {
            if (HitTest.OverInterface(PointerSystem.ToWorld(touches[i].Position)))
                return true;
        }

        return false;
    }
}

/// <summary>Passes the pointer events of an area to callbacks.</summary>
public sealed class SpawnAreaTouchHandlers : Component, IPointerDown, IPointerUp, IPointerClick, IDrag
{
    private Action? _down,
        _up,
        _click,
        _drag;

    public void NotifyOnPointerDown(Action callback) => _down = callback;

    public void NotifyOnPointerUp(Action callback) => _up = callback;

    public void NotifyOnPointerClick(Action callback) => _click = callback;

    public void NotifyOnDrag(Action callback) => _drag = callback;

    void IPointerDown.OnPointerDown(PointerEvent e) => _down?.Invoke();

    void IPointerUp.OnPointerUp(PointerEvent e) => _up?.Invoke();

    void IPointerClick.OnPointerClick(PointerEvent e) => _click?.Invoke();

    void IDrag.OnDrag(PointerEvent e) => _drag?.Invoke();
}
