using System.Numerics;

namespace Velmora;

/// <summary>Draws patterns of dots to count. A block, shifted rows, a whirl and a mirrored pattern take turns.</summary>
public sealed class DotPatterns(MG_countDots.countDotsConfig config, ISeededRandom random)
{
    /// <summary>Side of the square that a pattern fills.</summary>
    public const float Side = 540;

    public const int Answers = 4;

    // Some ranges have no count that the pattern can reach.
    private const int MaxTries = 200;
    private const float FullTurn = 6.28f,
        MaxSpread = 3;

    private readonly bool _more = config.dotMods.Contains('+'),
        _less = config.dotMods.Contains('-');
    private int _prevNumber = -999;

    /// <param name="Group">Number of the dot's row, arm or quarter in the pattern.</param>
    /// <param name="Missing">The dot is shown as a gap and is not counted.</param>
    /// <param name="Extra">The dot is outside the regular pattern.</param>
    public readonly record struct Dot(Vector2 Place, int Group, bool Missing = false, bool Extra = false);

    public sealed record Question(IReadOnlyList<Dot> Dots, int Count, int FirstAnswer)
    {
        public int Correct => Count - FirstAnswer;

        /// <summary>Middle of all dots. Some patterns are not centred on the origin.</summary>
        public Vector2 Middle =>
            (
                new Vector2(Dots.Min(dot => dot.Place.X), Dots.Min(dot => dot.Place.Y))
                + new Vector2(Dots.Max(dot => dot.Place.X), Dots.Max(dot => dot.Place.Y))
            ) / 2;

        /// <summary>Smallest distance between two dots.</summary>
        public float Nearest => Dots.SelectMany((dot, i) => Dots.Take(i).Select(other => Vector2.Distance(dot.Place, other.Place))).Min();
    }

    /// <summary>Draws a pattern whose count differs from the previous one, and is in the configured range if possible.</summary>
    public Question Next(int index)
    {
        var best = Draw(index % 4);
        for (var tries = 1; Miss(best) > 0 && tries < MaxTries; tries++)
        {
            var other = Draw(index % 4);
            if (Miss(other) < Miss(best))
                best = other;
        }
        _prevNumber = Count(best);
        return new(best, _prevNumber, Math.Max(_prevNumber - random.Range(0, Answers), 1));
    }

    private static int Count(Dot[] dots) => dots.Count(dot => !dot.Missing);

    /// <summary>0 if the count is allowed. Otherwise higher values are worse.</summary>
    private int Miss(Dot[] dots)
    {
        var count = Count(dots);
        var beyond = Math.Max(config.minDots - count, 0) + Math.Max(count - config.maxDots, 0);
        return count == _prevNumber ? 1000 + beyond : beyond;
    }

    private Dot[] Draw(int pattern) =>
        pattern switch
        {
            0 => Spread(Block()),
            1 => Spread(Rows()),
            2 => Spread(Whirl()),
            _ => Mirrored(),
        };

    private Dot[] Block()
    {
        var (rows, columns) = (random.Range(2, 6), random.Range(2, 6));
        var change = config.dotMods == "" ? 0 : random.Range(_less ? 1 - columns : 0, _more ? columns : 0);
        var missing = change < 0 ? random.Range(columns, rows * columns / 2) : 0;
        var dots = new Dot[rows * columns + Math.Max(change, 0)];
        for (var i = 0; i < dots.Length; i++)
        {
            var (row, column) = (i / columns, i % columns);
            var extra = row == rows;
            var wide = extra ? change : columns;
            dots[i] = new(
                new((column - (wide - 1) / 2f) * 60, -30 * (rows - 1) + 60 * row),
                row,
                Missing: change < 0 && i >= missing && i < missing - change,
                extra
            );
        }
        return dots;
    }

    private Dot[] Rows()
    {
        var (columns, rows) = (random.Range(2, 6), random.Range(3, 6));
        var step = 500f / columns;
        var top = (int)(step / 50) - 1;
        var shift = top / 2;
        var dots = new Dot[rows * columns];
        for (var row = 0; row < rows; row++)
        {
            shift = Math.Clamp(shift + random.Range(-1, 2), 0, top);
            for (var column = 0; column < columns; column++)
                dots[row * columns + column] = new(new(50 * shift + step * column - 200, 50 * row - 50), row);
        }
        return dots;
    }

    private Dot[] Whirl()
    {
        var (arms, length) = (random.Range(2, 7), random.Range(2, 4));
        var inner = _more ? random.Range(0, 5) : 0;
        Span<float> radii = stackalloc float[6];
        radii[0] = 1;
        for (var i = 1; i < radii.Length; i++)
            radii[i] = radii[i - 1] + 0.3f * random.Next(1f);
        var phase = FullTurn * random.Next(1f);

        var dots = new Dot[arms * length + inner];
        for (var i = 0; i < arms * length; i++)
        {
            var (arm, step) = (i / length, i % length);
            dots[i] = new(At(phase + (step * 0.7f / (arms * length) + (float)arm / arms) * FullTurn, 160 * radii[step]), arm);
        }
        // A single inner dot is in the centre.
        for (var i = 0; i < inner; i++)
            dots[arms * length + i] = new(inner == 1 ? default : At(i * FullTurn / inner, 160f / 3), arms, Extra: true);
        return dots;

        static Vector2 At(float angle, float far) => far * new Vector2(MathF.Cos(angle), MathF.Sin(angle));
    }

    private Dot[] Mirrored()
    {
        var (quadrants, each) = (random.Range(2, 5), random.Range(1, 6));
        var keys = new float[4];
        for (var i = 0; i < keys.Length; i++)
            keys[i] = random.Next(1f);
        var used = Enumerable.Range(0, 4).OrderBy(i => keys[i]).Select(i => i < quadrants).ToArray();
        var upright = random.Next(100) <= 50;

        var columns = (int)MathF.Ceiling(MathF.Sqrt(each));
        var dots = new List<Dot>();
        for (var cell = 0; cell < each; cell++)
        {
            var (far, near) = (100 * (cell % columns) + 100, 100 * (cell / columns) + 100);
            var place = upright ? new Vector2(far, near) : new Vector2(near, far);
            for (var quadrant = 0; quadrant < used.Length; quadrant++)
            {
                if (used[quadrant])
                    dots.Add(new(place * new Vector2(quadrant % 2 == 0 ? 1 : -1, quadrant < 2 ? 1 : -1), quadrant));
            }
        }
        return [.. dots];
    }

    /// <summary>Stretches the pattern to fill the square. One direction is stretched at most twice as much as the other.</summary>
    private static Dot[] Spread(Dot[] dots)
    {
        var (low, high) = (dots[0].Place, dots[0].Place);
        foreach (var dot in dots)
            (low, high) = (Vector2.Min(low, dot.Place), Vector2.Max(high, dot.Place));
        var span = high - low;
        var (x, y) = (Factor(span.X), Factor(span.Y));
        var factor = new Vector2(MathF.Min(x, 2 * y), MathF.Min(y, 2 * x));
        for (var i = 0; i < dots.Length; i++)
            dots[i] = dots[i] with { Place = (dots[i].Place - (low + high) / 2) * factor };
        return dots;

        static float Factor(float span) => span <= 0 ? MaxSpread : MathF.Min(Side / span, MaxSpread);
    }
}
