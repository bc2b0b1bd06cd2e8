using System.Numerics;

namespace Velmora;

/// <summary>Follows one finger over the level. Fills in the points between two events, so that a fast stroke has no gaps.</summary>
/// <param name="step">Maximum distance between two points.</param>
public sealed class FingerStroke(Camera camera, float step)
{
    private Vector2? _last;

    public bool IsUnderWay => _last != null;

    /// <summary>The points between the last position of the finger and the current one.</summary>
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
