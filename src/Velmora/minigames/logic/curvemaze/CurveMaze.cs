namespace Velmora;

/// <summary>
/// A field of square tiles with two quarter circles each, so that whoever enters one leaves it round a corner. Tiles count from the
/// lower left, row by row. The hero comes in from above; below every second column somebody waits.
/// </summary>
public sealed class CurveMaze
{
    public enum Way
    {
        Down,
        Left,
        Up,
        Right,
    }

    /// <summary>One tile of a path, and which of its two arcs is used.</summary>
    public readonly record struct Step(int Tile, bool IsTopArc);

    /// <param name="Dot">Who is reached below the field, counted from the left; none for a path that ends anywhere else.</param>
    public sealed record Path(IReadOnlyList<Step> Steps, int? Dot);

    private readonly bool[] _flipped;

    /// <param name="columns">Odd, and so are the rows: otherwise no path reaches the goal.</param>
    public CurveMaze(int columns, int rows, int question, ISeededRandom random)
    {
        (Columns, Rows) = (columns, rows);
        Start = columns * (rows - 1) + 2 * random.Range(0, columns / 2) + 1;
        GoalDot = question % (columns / 2 + 1);
        var goal = 2 * GoalDot;
        _flipped = new bool[columns * rows];
        for (var tile = 0; tile < _flipped.Length; tile++)
        {
            var isEven = random.Next() % 2 == 0;
            // The first path leaves the field at once, whatever was drawn.
            _flipped[tile] = tile != goal - 1 && (isEven && tile != Start || tile == Start - 1 || tile == goal);
        }
    }

    public int Columns { get; }
    public int Rows { get; }

    /// <summary>The tile below the hero.</summary>
    public int Start { get; }

    /// <summary>Where the goal is among those who wait.</summary>
    public int GoalDot { get; }

    public int Dots => Columns / 2 + 1;

    public bool IsFlipped(int tile) => _flipped[tile];

    /// <summary>Gives a tile a quarter turn.</summary>
    public void Flip(int tile) => _flipped[tile] = !_flipped[tile];

    /// <summary>The way from the hero. It always ends: no tile is crossed twice by the same arc.</summary>
    public Path Trace()
    {
        var steps = new List<Step>();
        var (tile, way) = (Start, Way.Down);
        while (true)
        {
            (way, var isTopArc) = Next(way, _flipped[tile]);
            steps.Add(new(tile, isTopArc));
            if (tile < Columns && way == Way.Down)
                return new(steps, tile % 2 == 0 ? tile / 2 : null);
            if (Neighbour(tile, way) is not { } next)
                return new(steps, null);
            tile = next;
        }
    }

    /// <summary>Sets of tiles to turn, so that the way ends at the goal; the smallest first.</summary>
    public IEnumerable<List<int>> TurnsToGoal()
    {
        const int mostTries = 20000;
        // What a way has once crossed it cannot turn any more.
        var ways = new PriorityQueue<(int Tile, Way Way, Dictionary<int, bool> Flipped, List<int> Turned), int>();
        ways.Enqueue((Start, Way.Down, [], []), 0);
        for (var tries = 0; tries < mostTries && ways.TryDequeue(out var way, out _); tries++)
        {
            foreach (var flipped in way.Flipped.TryGetValue(way.Tile, out var known) ? [known] : new[] { false, true })
            {
                var stays = way.Flipped.ContainsKey(way.Tile) || flipped == _flipped[way.Tile];
                var turned = stays ? way.Turned : [.. way.Turned, way.Tile];
                var next = Next(way.Way, flipped).Way;
                if (way.Tile < Columns && next == Way.Down)
                {
                    if (way.Tile == 2 * GoalDot)
                        yield return turned;
                }
                else if (Neighbour(way.Tile, next) is { } tile)
                {
                    ways.Enqueue((tile, next, new(way.Flipped) { [way.Tile] = flipped }, turned), turned.Count);
                }
            }
        }
    }

    public static (Way Way, bool IsTopArc) Next(Way way, bool flipped) =>
        (way, flipped) switch
        {
            (Way.Down, false) => (Way.Left, true),
            (Way.Left, false) => (Way.Down, false),
            (Way.Up, false) => (Way.Right, false),
            (Way.Right, false) => (Way.Up, true),
            (Way.Down, true) => (Way.Right, true),
            (Way.Left, true) => (Way.Up, true),
            (Way.Up, true) => (Way.Left, false),
            _ => (Way.Down, false),
        };

    /// <summary>None beyond the edges.</summary>
    public int? Neighbour(int tile, Way way) =>
        way switch
        {
            Way.Down when tile >= Columns => tile - Columns,
            Way.Up when tile + Columns < _flipped.Length => tile + Columns,
            Way.Left when tile % Columns > 0 => tile - 1,
            Way.Right when tile % Columns < Columns - 1 => tile + 1,
            _ => null,
        };
}
