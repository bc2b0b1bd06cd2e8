namespace Velmora;

/// <summary>A trail over a grid of dots. Each move leads to a neighbouring dot, and dots may be visited again.</summary>
public sealed class TrailQuestion
{
    public enum Direction
    {
        Left,
        Right,
        Up,
        Down,
    }

    /// <summary>A dot. Rows are counted from the top.</summary>
    public readonly record struct GridPoint(int x, int y)
    {
        public static GridPoint operator +(GridPoint point, Direction direction) =>
            direction switch
            {
                Direction.Left => point with { x = point.x - 1 },
                Direction.Right => point with { x = point.x + 1 },
                Direction.Up => point with { y = point.y - 1 },
                _ => point with { y = point.y + 1 },
            };
    }

    /// <param name="targets">Number of items to draw the one at the end from.</param>
    public TrailQuestion(int columns, int rows, int moves, int targets, ISeededRandom random)
    {
        Target = random.Range(0, targets);
        var point = new GridPoint(random.Range(0, columns), random.Range(0, rows));
        Points.Add(point);
        for (var i = 0; i < moves; i++)
        {
            var open = Enum.GetValues<Direction>().Where(direction => Lies(point + direction)).ToList();
            Moves.Add(open[random.Range(0, open.Count)]);
            point += Moves[^1];
            Points.Add(point);
        }

        bool Lies(GridPoint at) => at.x >= 0 && at.y >= 0 && at.x < columns && at.y < rows;
    }

    public int Target { get; }
    public List<Direction> Moves { get; } = [];

    /// <summary>The start and the dot after each move.</summary>
    public List<GridPoint> Points { get; } = [];

    /// <summary>Indices of the moves that remain without the pairs that cancel each other out. They lead to the same end.</summary>
    public List<int> Shortcut()
    {
        var left = new List<int>();
        for (var i = 0; i < Moves.Count; i++)
        {
            var undone = left.FindLastIndex(move => Moves[move] == Opposite(Moves[i]));
            if (undone < 0)
                left.Add(i);
            else
                left.RemoveAt(undone);
        }
        return left;
    }

    private static Direction Opposite(Direction direction) =>
        direction switch
        {
            Direction.Left => Direction.Right,
            Direction.Right => Direction.Left,
            Direction.Up => Direction.Down,
            _ => Direction.Up,
        };
}
