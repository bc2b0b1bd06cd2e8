using System.Numerics;

namespace Velmora;

[Flags]
public enum SwipeWay
{
    None = 0,
    Left = 1,
    Right = 2,
    Up = 4,
    Down = 8,
    Any = 15,
}

/// <summary>
/// Recognises swipes and taps on its node. A swipe counts as soon as the finger moves fast enough along one axis, even before it
/// is lifted. Each drag gives at most one swipe.
/// </summary>
public sealed class SwipeArea : Component, IBeginDrag, IDrag, IEndDrag, IPointerClick
{
    /// <summary>The current drag, or null. Further fingers are ignored.</summary>
    private PointerEvent? _drag;
    private bool _swiped;

    /// <summary>The allowed directions.</summary>
    public SwipeWay Ways { get; set; } = SwipeWay.Any;

    /// <summary>Minimum movement per frame in screen units.</summary>
    public float MinStep { get; set; } = 5;

    /// <summary>The game accepts a swipe now, usually <c>() =&gt; MG_waitForAnswer</c>.</summary>
    public Func<bool> IsOpen { get; set; } = static () => true;

    /// <summary>Called for each fast movement in any direction, for example to play a sound.</summary>
    public event Action? Rushed;
    public event Action<SwipeWay>? Swiped;

    /// <summary>Arrow keys count as swipes too. Use this only if one area controls the whole game.</summary>
    public bool TakesKeys { get; set; }

    /// <summary>Called during a drag with the distance from its start, and with zero at the end.</summary>
    public event Action<Vector2>? Moved;
    public event Action? Tapped;

    void IBeginDrag.OnBeginDrag(PointerEvent e)
    {
        if (_drag != null)
            return;
        (_drag, _swiped) = (e, false);
    }

    void IDrag.OnDrag(PointerEvent e)
    {
        if (e != _drag)
            return;
        Moved?.Invoke(e.Position - e.PressPosition);
        if (_swiped || !IsOpen() || e.Delta.LengthSquared() < MinStep * MinStep)
            return;
        Rushed?.Invoke();
        var way = WayOf(e.Delta) & Ways;
        if (way == SwipeWay.None)
            return;
        _swiped = true;
        Swiped?.Invoke(way);
    }

    void IEndDrag.OnEndDrag(PointerEvent e)
    {
        if (e == _drag)
            End();
    }

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (IsOpen())
            Tapped?.Invoke();
    }

    protected override void OnHide() => End();

    protected override void OnFrame()
    {
        if (!TakesKeys || !IsOpen() || App.Host.Keyboard.Focus != null)
            return;
        foreach (var (key, way) in Keys)
        {
            if (!App.Host.Keyboard.Pressed(key) || (way & Ways) == 0 || !HitTest.Reaches(Node))
                continue;
            Rushed?.Invoke();
            Swiped?.Invoke(way);
            return;
        }
    }

    private static readonly (Key, SwipeWay)[] Keys =
    [
        (Key.Left, SwipeWay.Left),
        (Key.Right, SwipeWay.Right),
        (Key.Up, SwipeWay.Up),
        (Key.Down, SwipeWay.Down),
    ];

    private void End()
    {
        if (_drag == null)
            return;
        _drag = null;
        Moved?.Invoke(Vector2.Zero);
    }

    /// <summary>Returns <c>None</c> for a diagonal movement.</summary>
    private static SwipeWay WayOf(Vector2 step)
    {
        var (x, y) = (MathF.Abs(step.X), MathF.Abs(step.Y));
        if (x < 0.5f * y)
            return step.Y > 0 ? SwipeWay.Up : SwipeWay.Down;
        if (y < 0.5f * x)
            return step.X > 0 ? SwipeWay.Right : SwipeWay.Left;
        return SwipeWay.None;
    }
}

public static class SwipeWays
{
    public static Vector2 Direction(this SwipeWay way) =>
        way switch
        {
            SwipeWay.Left => -Vector2.UnitX,
            SwipeWay.Right => Vector2.UnitX,
            SwipeWay.Up => Vector2.UnitY,
            SwipeWay.Down => -Vector2.UnitY,
            _ => Vector2.Zero,
        };

    /// <summary>Rotation in degrees for an object that points right by default.</summary>
    public static float Angle(this SwipeWay way) =>
        way switch
        {
            SwipeWay.Up => 90,
            SwipeWay.Left => 180,
            SwipeWay.Down => -90,
            _ => 0,
        };
}
