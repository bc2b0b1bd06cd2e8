namespace Velmora;

/// <summary>
/// A maze of square tiles with two quarter circles each, so that a path turns at every tile. Tiles are counted row by row from
/// the lower left. The hero enters from above. The goal and the enemies wait below every second column.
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

    /// <summary>A tile of a path, and which of its two arcs the path uses.</summary>
    public readonly record struct Step(int Tile, bool IsTopArc);

    /// <param name="Dot">Number of the burrow at the end of the path, from the left; null if the path ends elsewhere.</param>
    public sealed record Path(IReadOnlyList<Step> Steps, int? Dot);

    private readonly bool[] _flipped;

    /// <param name="columns">Number of columns. Columns and rows must be odd, or no path reaches the goal.</param>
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
            // Sets the tiles around the start and the goal so that the first path leaves the field at once.
            _flipped[tile] = tile != goal - 1 && (isEven && tile != Start || tile == Start - 1 || tile == goal);
        }
    }

    public int Columns { get; }
    public int Rows { get; }

    /// <summary>Tile where the hero enters.</summary>
    public int Start { get; }

    /// <summary>Number of the burrow with the goal, from the left.</summary>
    public int GoalDot { get; }

    public int Dots => Columns / 2 + 1;

    public bool IsFlipped(int tile) => _flipped[tile];

    /// <summary>Turns a tile by a quarter.</summary>
    public void Flip(int tile) => _flipped[tile] = !_flipped[tile];

    /// <summary>Follows the path from the hero. It always ends, because it cannot use the same arc of a tile twice.</summary>
    public Path Trace()
    {
        var steps = new List<Step>();
        var (tile, direction) = (Start, Way.Down);
        while (true)
        {
            (direction, var isTopArc) = Next(direction, _flipped[tile]);
            steps.Add(new(tile, isTopArc));
            if (tile < Columns && direction == Way.Down)
                return new(steps, tile % 2 == 0 ? tile / 2 : null);
            if (Neighbour(tile, direction) is not { } next)
                return new(steps, null);
            tile = next;
        }
    }

    /// <summary>Finds sets of tiles whose turning leads the path to the goal. The smallest set comes first.</summary>
    public IEnumerable<List<int>> TurnsToGoal()
    {
        const int maxTries = 20000;
        // A path must not turn a tile that it has already crossed.
        var paths = new PriorityQueue<(int Tile, Way Way, Dictionary<int, bool> Flipped, List<int> Turned), int>();
        paths.Enqueue((Start, Way.Down, [], []), 0);
        for (var tries = 0; tries < maxTries && paths.TryDequeue(out var path, out _); tries++)
        {
            foreach (var flipped in path.Flipped.TryGetValue(path.Tile, out var known) ? [known] : new[] { false, true })
            {
                var stays = path.Flipped.ContainsKey(path.Tile) || flipped == _flipped[path.Tile];
                var turned = stays ? path.Turned : [.. path.Turned, path.Tile];
                var next = Next(path.Way, flipped).Way;
                if (path.Tile < Columns && next == Way.Down)
                {
                    if (path.Tile == 2 * GoalDot)
                        yield return turned;
                }
                else if (Neighbour(path.Tile, next) is { } tile)
                {
                    paths.Enqueue((tile, next, new(path.Flipped) { [path.Tile] = flipped }, turned), turned.Count);
                }
            }
        }
    }

    public static (Way Way, bool IsTopArc) Next(Way direction, bool flipped) =>
        (direction, flipped) switch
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

    /// <summary>The next tile in this direction; null at the edge.</summary>
    public int? Neighbour(int tile, Way direction) =>
        direction switch
        {
            Way.Down when tile >= Columns => tile - Columns,
            Way.Up when tile + Columns < _flipped.Length => tile + Columns,
            Way.Left when tile % Columns > 0 => tile - 1,
            Way.Right when tile % Columns < Columns - 1 => tile + 1,
            _ => null,
        };
}
