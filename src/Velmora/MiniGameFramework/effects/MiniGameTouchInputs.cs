using System.Numerics;

namespace Velmora;

/// <summary>The first finger on the screen as a drag with a begin and a release, for games that aim.</summary>
public sealed class MiniGameTouchInputs : Component
{
    private Action? _touchBegan,
        _touchReleased;

    /// <summary>Fingers over buttons and the like do not count.</summary>
    public bool PreventTouchOnUI { get; set; }

    /// <summary>In pixels of the screen, as touches have it.</summary>
    public Vector2 Position { get; private set; }

    /// <summary>x from -1 at the left edge to 1 at the right, y from 0 at the bottom to 1 at the top.</summary>
    public Vector2 MousePosViewport => new((Position.X / Renderer.Width - 0.5f) * 2, Position.Y / Renderer.Height);

    public bool IsDragging { get; private set; }

    public void OnTouchBeginAction(Action callback) => _touchBegan = callback;

    public void OnTouchReleasedAction(Action callback) => _touchReleased = callback;

    protected override void OnShow() => IsDragging = false;

    protected override void OnFrame()
    {
        var touches = App.Host.Pointers.Touches;
        // A finger that was lifted over a button has not been let go here.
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

/// <summary>Tells a play area's pointer events to whoever asked.</summary>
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
