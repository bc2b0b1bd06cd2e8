using System.Numerics;

namespace Velmora;

/// <summary>One finger that strokes over a level: however quick it is, it leaves no gaps.</summary>
/// <param name="step">From one place to the next at most.</param>
public sealed class FingerStroke(Camera camera, float step)
{
    private Vector2? _last;

    public bool IsUnderWay => _last != null;

    /// <summary>The places of the level that it has come over since the last time.</summary>
    public IEnumerable<Vector2> MoveTo(PointerEvent finger)
    {
        var now = camera.FromScreen(finger.World);
        var from = _last ?? camera.FromScreen(PointerSystem.ToWorld(finger.PressPosition));
        _last = now;
        var steps = Math.Max(1, (int)MathF.Ceiling(Vector2.Distance(from, now) / step));
        return Enumerable.Range(0, steps + 1).Select(i => Vector2.Lerp(from, now, (float)i / steps));
    }

    public void End() => _last = null;
}
