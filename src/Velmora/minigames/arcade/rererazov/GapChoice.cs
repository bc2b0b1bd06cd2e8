using System.Numerics;

namespace Velmora;

/// <summary>
/// Chooses gaps by the round's random: high or low enough to ask for a stroke, near enough to be reached. Both players of a duel
/// swim the same course.
/// </summary>
internal static class GapChoice
{
    /// <summary>Gaps may differ by the level's greatest difference over this way.</summary>
    public const float SlopeLength = 400;

    private const float MinSlope = 0.2f,
        MaxCheckDistance = 600,
        Slice = 200;
    private const int MinHeight = 250,
        MaxHeight = 1200,
        MaxTries = 100,
        MaxPoints = 50;

    private static readonly Vector2 BeforeTheFirst = new(0, 400);

    /// <summary>A wide band has a point every 200 units or a little more, a small one only the place that it is given by.</summary>
    /// <param name="lowest">Its lower edge, counted from that place.</param>
    public static IEnumerable<float> SplitGap(float center, float lowest, float height)
    {
        // Levels come from other players, and their gaps may be of any size.
        var count = (int)MathF.Min(height / Slice, MaxPoints);
        if (count < 2)
            return [center];
        var step = height / count;
        return Enumerable.Range(0, count).Select(i => center + lowest + step * (i + 0.5f));
    }

    /// <summary>The height of a gap that reaches up or down to the edge of the course.</summary>
    /// <param name="points">Where one gets through a gap of that height.</param>
    /// <returns>None when nothing fits; the draws are the same on all devices even then.</returns>
    public static int? DrawHeight(
        ISeededRandom random,
        IReadOnlyList<Vector2>? before,
        float x,
        float maxSlope,
        Func<int, IEnumerable<float>> points
    )
    {
        var way = new Way(before, x, maxSlope);
        for (var i = 0; i < MaxTries; i++)
        {
            var height = random.Range(MinHeight, MaxHeight);
            way.Shuffle(random);
            if (way.Reaches(from => points(height)) is { } found && found.Rise != 0)
                return height;
        }
        return null;
    }

    /// <summary>The middle of a gap of fixed size.</summary>
    /// <param name="bound">As far from the middle line as it may lie.</param>
    public static float? DrawCenter(ISeededRandom random, IReadOnlyList<Vector2>? before, float x, float maxSlope, float bound)
    {
        var way = new Way(before, x, maxSlope);
        for (var i = 0; i < MaxTries; i++)
        {
            var rise = random.Range(way.Least, way.Most);
            if (random.Next() % 2 != 0)
                rise = -rise;
            way.Shuffle(random);
            if (way.Reaches(from => [Math.Clamp(from.Y + rise, -bound, bound)]) is { } found && found.Rise != 0)
                return found.Y;
        }
        return null;
    }

    /// <summary>From the gaps of the last obstacle to the next one.</summary>
    private sealed class Way
    {
        private readonly float _distance;
        private IReadOnlyList<Vector2> _from;

        public Way(IReadOnlyList<Vector2>? before, float x, float maxSlope)
        {
            _from = before is { Count: > 0 } ? before : [BeforeTheFirst];
            _distance = MathF.Abs(x - _from[0].X);
            (Least, Most) = (_distance * MinSlope, _distance * maxSlope);
        }

        public float Least { get; }
        public float Most { get; }

        public void Shuffle(ISeededRandom random)
        {
            if (_from.Count >= 2)
                _from = random.RandomizeList(_from);
        }

        /// <summary>The first point that can be swum to from one of the last gaps.</summary>
        public (float Y, float Rise)? Reaches(Func<Vector2, IEnumerable<float>> points)
        {
            foreach (var from in _from)
            {
                foreach (var y in points(from))
                {
                    var rise = MathF.Abs(from.Y - y);
                    if (_distance >= MaxCheckDistance || rise >= Least && rise <= Most)
                        return (y, rise);
                }
            }
            return null;
        }
    }
}
