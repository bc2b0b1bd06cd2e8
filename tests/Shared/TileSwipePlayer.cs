namespace Velmora.Tests;

/// <summary>Swipes tiles into their pattern on the shortest way.</summary>
public static class TileSwipePlayer
{
    /// <summary>All there are: the diagonal crosses every row and every column.</summary>
    public static readonly IReadOnlyList<(int Cell, SwipeWay Way)> Swipes =
    [
        .. from cell in (int[])[0, 4, 8]
        from way in (SwipeWay[])[SwipeWay.Up, SwipeWay.Down, SwipeWay.Left, SwipeWay.Right]
        select (cell, way),
    ];

    public static (int Cell, SwipeWay Way) Next(MG_tileSwipe game) =>
        Next(string.Concat(game.Goal), string.Concat(game.PlayerTiles.Select(tile => tile.intTag)));

    /// <param name="tiles">One letter for each colour, row by row from the lower left.</param>
    public static (int Cell, SwipeWay Way) Next(string goal, string tiles)
    {
        var away = Distances(goal);
        return Swipes.MinBy(swipe => away[Swiped(tiles, swipe.Cell, swipe.Way)]);
    }

    private static string Swiped(string tiles, int cell, SwipeWay way)
    {
        var (line, swiped) = (TilePattern.Line(cell, way), tiles.ToCharArray());
        for (var i = 0; i < line.Length; i++)
            swiped[line[(i + 1) % line.Length]] = tiles[line[i]];
        return new(swiped);
    }

    /// <summary>How many swipes every pattern is away from the goal. A swipe and its opposite are as far.</summary>
    public static Dictionary<string, int> Distances(string goal)
    {
        var away = new Dictionary<string, int> { [goal] = 0 };
        var next = new Queue<string>([goal]);
        while (next.TryDequeue(out var tiles))
        {
            foreach (var (cell, way) in Swipes)
            {
                var swiped = Swiped(tiles, cell, way);
                if (away.TryAdd(swiped, away[tiles] + 1))
                    next.Enqueue(swiped);
            }
        }
        return away;
    }
}
