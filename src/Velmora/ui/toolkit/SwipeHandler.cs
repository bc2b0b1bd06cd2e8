/*
 * Turns drag events into swipe directions. OnDrag converts the movement of one event to inches per
 * second, and Way picks the direction or rejects it. After a report, _hasSwiped blocks further
 * ones until a drag begins or ends.
 */
using System.Numerics;
using R3;

namespace Velmora;

public enum MoveDirection
{
    Left,
    Up,
    Right,
    Down,
}

/// <summary>Detects drags that are fast enough for a swipe, and reports each once.</summary>
public sealed class SwipeHandler : Component, IBeginDrag, IDrag, IEndDrag
{
    // The screen is designed for a phone with a width of 2.8 inches.
    private const float UnitsPerInch = Look.Width / 2.8f;

    private bool _hasSwiped;

    /// <summary>In inches per second.</summary>
    public float MinSwipeSpeed { get; set; } = 5;
    public bool AllowHorizontal { get; set; } = true;
    public bool AllowVertical { get; set; }

    public event Action<MoveDirection>? OnSwipe;

    /// <summary>
    /// Each subscription adds its own handler to OnSwipe, and disposing it removes that handler.
    /// </summary>
    public Observable<MoveDirection> OnSwipeAsObservable =>
        Observable.FromEvent<MoveDirection>(handler => OnSwipe += handler, handler => OnSwipe -= handler);

    public void OnBeginDrag(PointerEvent e) => _hasSwiped = false;

    public void OnEndDrag(PointerEvent e) => _hasSwiped = false;

    public void OnDrag(PointerEvent e)
    {
        var seconds = App.Clock.RawDelta;
        // Without elapsed time there is no speed to compute. If Look.Width were 280, an inch would
        // be 100 units, and 12 units in 0.02 seconds would give 6 inches per second.
        if (_hasSwiped || seconds <= 0 || Way(e.Delta / (seconds * UnitsPerInch)) is not { } direction)
            return;
        _hasSwiped = true;
        OnSwipe?.Invoke(direction);
    }

    private MoveDirection? Way(Vector2 speed)
    {
        // When both axes are allowed, the faster one wins, and a tie counts as vertical.
        var across = AllowHorizontal && (!AllowVertical || MathF.Abs(speed.X) > MathF.Abs(speed.Y));
        if (!across && !AllowVertical)
            return null;
        var along = across ? speed.X : speed.Y;
        if (MathF.Abs(along) <= MinSwipeSpeed)
            return null;
        return across
            ? along < 0
                ? MoveDirection.Left
                : MoveDirection.Right
            : along < 0
                ? MoveDirection.Down
                : MoveDirection.Up;
    }
}
