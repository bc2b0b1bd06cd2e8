namespace Velmora;

/// <summary>Members of a bubble that the rules of the wall need.</summary>
public interface IWallBubble
{
    /// <summary>Column and row.</summary>
    (int X, int Y) Coordinates { get; }

    Rgba BubbleColor { get; }

    /// <summary>Not set for bubbles of one colour.</summary>
    Rgba SecondBubbleColor { get; }

    /// <summary>Whether it connects bubbles of its two colours.</summary>
    bool IsMultiColored { get; }

    /// <summary>Whether it resists matches and most powers at the moment.</summary>
    bool DontAllowBreak { get; }

    bool HasPower { get; }
    bool IsNegativePower { get; }

    /// <summary>Set when a search has visited the bubble.</summary>
    bool IsFlagged { get; set; }

    void ChangeBubbleColor(Rgba color);
    void ChangeBubbleColors(Rgba color, Rgba second);
}

/// <summary>Neighbours and groups of bubbles in a wall. All lists have a fixed order, so that seeded choices stay the same.</summary>
public static class BubbleShooterHelper
{
    public const int ClusterToBreak = 3;

    private static readonly (int X, int Y)[] EvenNeighbours = [(1, 0), (1, 1), (0, 1), (-1, 0), (0, -1), (1, -1)];
    private static readonly (int X, int Y)[] OddNeighbours = [(1, 0), (0, 1), (-1, 1), (-1, 0), (-1, -1), (0, -1)];

    private static readonly (int X, int Y)[] EvenBlast =
    [
        (-1, 2),
        (0, 2),
        (1, 2),
        (-1, 1),
        (0, 1),
        (1, 1),
        (2, 1),
        (-2, 0),
        (-1, 0),
        (1, 0),
        (2, 0),
        (-1, -1),
        (0, -1),
        (1, -1),
        (2, -1),
        (-1, -2),
        (0, -2),
        (1, -2),
    ];

    private static readonly (int X, int Y)[] OddBlast =
    [
        (-1, 2),
        (0, 2),
        (1, 2),
        (-2, 1),
        (-1, 1),
        (0, 1),
        (1, 1),
        (-2, 0),
        (-1, 0),
        (1, 0),
        (2, 0),
        (-2, -1),
        (-1, -1),
        (0, -1),
        (1, -1),
        (-1, -2),
        (0, -2),
        (1, -2),
    ];

    private static readonly Dictionary<(int, int), string> Keys = [];

    public static string BubbleKey(int x, int y) =>
        Keys.TryGetValue((x, y), out var key) ? key : Keys[(x, y)] = FormattableString.Invariant($"{x}/{y}");

    public static string BubbleKey((int X, int Y) cell) => BubbleKey(cell.X, cell.Y);

    public static IEnumerable<(int X, int Y)> CellsAround((int X, int Y) cell) =>
        Moved(cell, BubbleGrid.IsEven(cell.Y) ? EvenNeighbours : OddNeighbours);

    /// <summary>Cells within two steps, which a bomb destroys.</summary>
    public static IEnumerable<(int X, int Y)> BlastAround((int X, int Y) cell) =>
        Moved(cell, BubbleGrid.IsEven(cell.Y) ? EvenBlast : OddBlast);

    private static IEnumerable<(int X, int Y)> Moved((int X, int Y) cell, (int X, int Y)[] steps) =>
        steps.Select(step => (cell.X + step.X, cell.Y + step.Y));

    public static IEnumerable<T> In<T>(this SlotMap<string, T> placedBubbles, IEnumerable<(int X, int Y)> cells)
        where T : IWallBubble
    {
        foreach (var cell in cells)
        {
            if (placedBubbles.TryGetValue(BubbleKey(cell), out var bubble))
                yield return bubble;
        }
    }

    public static List<T> GetNeighbours<T>(SlotMap<string, T> placedBubbles, (int X, int Y) cell)
        where T : IWallBubble => [.. placedBubbles.In(CellsAround(cell))];

    /// <summary>
    /// All bubbles that are connected to a bubble, beginning with itself. Bubbles of two colours take the colour of the match.
    /// </summary>
    /// <param name="matchColors">Whether only bubbles of equal colours are connected.</param>
    /// <param name="resetFlags">If false, bubbles that an earlier search has visited are left out.</param>
    public static List<T> GetCluster<T>(SlotMap<string, T> placedBubbles, T bubbleObject, bool matchColors, bool resetFlags)
        where T : IWallBubble
    {
        if (resetFlags)
            Forget(placedBubbles);
        bubbleObject.IsFlagged = true;
        var cluster = new List<T> { bubbleObject };
        var open = new Stack<T>(cluster);
        while (open.TryPop(out var bubble))
        {
            foreach (var next in placedBubbles.In(CellsAround(bubble.Coordinates)))
            {
                if (next.IsFlagged)
                    continue;
                next.IsFlagged = true;
                if (matchColors)
                {
                    if (next.DontAllowBreak || !Match(bubble, next))
                        continue;
                    if (next.IsMultiColored)
                        next.ChangeBubbleColor(bubble.BubbleColor);
                }
                cluster.Add(next);
                open.Push(next);
            }
        }
        return cluster;
    }

    private static bool Match(IWallBubble bubble, IWallBubble next) =>
        bubble.BubbleColor == next.BubbleColor
        || next.IsMultiColored && bubble.BubbleColor == next.SecondBubbleColor
        || !next.IsMultiColored && bubble.IsMultiColored && next.BubbleColor == bubble.SecondBubbleColor;

    /// <summary>Groups that are not connected to the top row.</summary>
    public static List<List<T>> FindFloatingClusters<T>(SlotMap<string, T> placedBubbles, int topRow)
        where T : IWallBubble
    {
        Forget(placedBubbles);
        var floating = new List<List<T>>();
        foreach (var (_, bubble) in placedBubbles)
        {
            if (bubble.IsFlagged)
                continue;
            var cluster = GetCluster(placedBubbles, bubble, matchColors: false, resetFlags: false);
            if (cluster.TrueForAll(one => one.Coordinates.Y != topRow))
                floating.Add(cluster);
        }
        return floating;
    }

    /// <summary>
    /// Colour of the largest group that contains one of these bubbles. Not set if there is none. The first one wins a tie.
    /// </summary>
    /// <param name="negativePowerBubble">The last harmful bubble among them, or null.</param>
    public static Rgba GetLargestClusterForPower<T>(SlotMap<string, T> placedBubbles, List<T> directNeighbours, out T? negativePowerBubble)
        where T : class, IWallBubble
    {
        negativePowerBubble = null;
        var (color, size) = (default(Rgba), 0);
        foreach (var bubble in directNeighbours)
        {
            if (bubble.IsNegativePower)
            {
                negativePowerBubble = bubble;
                continue;
            }
            if (bubble.DontAllowBreak)
                continue;
            var count = GetCluster(placedBubbles, bubble, matchColors: true, resetFlags: true).Count;
            if (count > size)
                (color, size) = (bubble.BubbleColor, count);
        }
        return color;
    }

    private static void Forget<T>(SlotMap<string, T> placedBubbles)
        where T : IWallBubble
    {
        foreach (var (_, bubble) in placedBubbles)
            bubble.IsFlagged = false;
    }
}
