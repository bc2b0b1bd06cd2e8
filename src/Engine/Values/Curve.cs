/*
 * Interpolates a value over time with cubic Hermite pieces. The constructor sorts a copy of the
 * keys, and At relies on that order to find the pair around a time. Through only derives the
 * slopes for plain points.
 */
namespace Engine;

public readonly record struct CurveKey(float Time, float Value, float SlopeIn, float SlopeOut);

/// <summary>A smooth curve through keys. Constant before the first and after the last key.</summary>
public sealed class Curve
{
    private readonly CurveKey[] _keys;

    public Curve(params CurveKey[] keys) => _keys = [.. keys.OrderBy(key => key.Time)];

    /// <summary>A curve through these points. Its slope at each point is that of the line between the two neighbours.</summary>
    public static Curve Through(params (float Time, float Value)[] points) =>
        new(
            points
                .Select(
                    (point, i) =>
                    {
                        // An end point is its own missing neighbour: (0,0), (1,2), (4,6) get the
                        // slopes 2, 1.5 and 4/3. Pass the points in time order.
                        var (left, right) = (points[Math.Max(i - 1, 0)], points[Math.Min(i + 1, points.Length - 1)]);
                        var slope = right.Time > left.Time ? (right.Value - left.Value) / (right.Time - left.Time) : 0;
                        return new CurveKey(point.Time, point.Value, slope, slope);
                    }
                )
                .ToArray()
        );

    public IReadOnlyList<CurveKey> Keys => _keys;

    public float At(float time)
    {
        if (_keys.Length == 0)
            return 0;
        if (time <= _keys[0].Time)
            return _keys[0].Value;
        for (var i = 1; i < _keys.Length; i++)
        {
            if (time >= _keys[i].Time)
                continue;
            // from.Time <= time < to.Time holds here, so length is above 0 even when keys share a
            // time.
            var (from, to) = (_keys[i - 1], _keys[i]);
            var length = to.Time - from.Time;
            var t = (time - from.Time) / length;
            var (t2, t3) = (t * t, t * t * t);
            // Slopes are per unit of time, but t runs from 0 to 1, hence the factor length.
            return (2 * t3 - 3 * t2 + 1) * from.Value
                + (t3 - 2 * t2 + t) * length * from.SlopeOut
                + (3 * t2 - 2 * t3) * to.Value
                + (t3 - t2) * length * to.SlopeIn;
        }
        return _keys[^1].Value;
    }
}
