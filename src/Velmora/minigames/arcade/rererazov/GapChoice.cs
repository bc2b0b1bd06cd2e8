using System.Numerics;

namespace Velmora;

/// <summary>
/// Chooses gaps with the random numbers of the round, so that both players of a duel get the same course. Each gap takes a stroke to
/// reach, but stays within reach.
/// </summary>
internal static class GapChoice
{
    /// <summary>Distance over which the heights of gaps may differ by the level's maximum difference.</summary>
    public const float SlopeLength = 400;

    private const float MinSlope = 0.2f,
        MaxCheckDistance = 600,
        Slice = 200;
    private const int MinHeight = 250,
        MaxHeight = 1200,
        MaxTries = 100,
        MaxPoints = 50;

    private static readonly Vector2 BeforeTheFirst = new(0, 400);

    /// <summary>
    /// Heights at which the squid can pass a gap: one for every 200 units or a little more, or only the centre of a small gap.
    /// </summary>
    /// <param name="lowest">Lower edge of the gap, relative to the centre.</param>
    public static IEnumerable<float> SplitGap(float center, float lowest, float height)
    {
        // Limit the number, because levels of other players may have gaps of any size.
        var count = (int)MathF.Min(height / Slice, MaxPoints);
        if (count < 2)
            return [center];
        var step = height / count;
        return Enumerable.Range(0, count).Select(i => center + lowest + step * (i + 0.5f));
    }

    /// <summary>Draws the height of a gap that begins at an edge of the course.</summary>
    /// <param name="points">Heights at which the squid can pass a gap of the given height.</param>
    /// <returns>Null if no height fits. Even then all devices draw the same random numbers.</returns>
    public static int? DrawHeight(
        ISeededRandom random,
        IReadOnlyList<Vector2>? before,
        float x,
        float maxSlope,
        Func<int, IEnumerable<float>> points
    )
    {
        var passage = new Passage(before, x, maxSlope);
        for (var i = 0; i < MaxTries; i++)
        {
            var height = random.Range(MinHeight, MaxHeight);
            passage.Shuffle(random);
            if (passage.Reaches(from => points(height)) is { } found && found.Rise != 0)
                return height;
        }
        return null;
    }

    /// <summary>Draws the middle of a gap of fixed size.</summary>
    /// <param name="bound">Maximum distance from the middle line.</param>
    public static float? DrawCenter(ISeededRandom random, IReadOnlyList<Vector2>? before, float x, float maxSlope, float bound)
    {
        var passage = new Passage(before, x, maxSlope);
        for (var i = 0; i < MaxTries; i++)
        {
            var rise = random.Range(passage.MinRise, passage.MaxRise);
            if (random.Next() % 2 != 0)
                rise = -rise;
            passage.Shuffle(random);
            if (passage.Reaches(from => [Math.Clamp(from.Y + rise, -bound, bound)]) is { } found && found.Rise != 0)
                return found.Y;
        }
        return null;
    }

    /// <summary>The stretch between the gaps of the last obstacle and the next obstacle.</summary>
    private sealed class Passage
    {
        private readonly float _distance;
        private IReadOnlyList<Vector2> _from;

        public Passage(IReadOnlyList<Vector2>? before, float x, float maxSlope)
        {
            _from = before is { Count: > 0 } ? before : [BeforeTheFirst];
            _distance = MathF.Abs(x - _from[0].X);
            (MinRise, MaxRise) = (_distance * MinSlope, _distance * maxSlope);
        }

        public float MinRise { get; }
        public float MaxRise { get; }

        public void Shuffle(ISeededRandom random)
        {
            if (_from.Count >= 2)
                _from = random.RandomizeList(_from);
        }

        /// <summary>The first point that the squid can reach from one of the last gaps, or null.</summary>
        public (float Y, float Rise)? Reaches(Func<Vector2, IEnumerable<float>> points)
        {
            foreach (var from in _from)
            {
                foreach (var y in points(from))
                {
                    var rise = MathF.Abs(from.Y - y);
                    if (_distance >= MaxCheckDistance || rise >= MinRise && rise <= MaxRise)
                        return (y, rise);
                }
            }
            return null;
        }
    }
}
