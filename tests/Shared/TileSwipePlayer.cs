namespace Velmora.Tests;

/// <summary>Solves the game with swiped tiles in the fewest swipes.</summary>
public static class TileSwipePlayer
{
    /// <summary>All possible swipes. One start cell for each row and column is enough, so they lie on the diagonal.</summary>
    public static readonly IReadOnlyList<(int Cell, SwipeWay Way)> Swipes =
    [
        .. from cell in (int[])[0, 4, 8]
        from direction in (SwipeWay[])[SwipeWay.Up, SwipeWay.Down, SwipeWay.Left, SwipeWay.Right]
        select (cell, direction),
    ];

    public static (int Cell, SwipeWay Way) Next(MG_tileSwipe game) =>
        Next(string.Concat(game.Goal), string.Concat(game.PlayerTiles.Select(tile => tile.intTag)));

    /// <param name="tiles">One letter for the colour of each tile, row by row from the lower left.</param>
    public static (int Cell, SwipeWay Way) Next(string goal, string tiles)
    {
        var away = Distances(goal);
        return Swipes.MinBy(swipe => away[Swiped(tiles, swipe.Cell, swipe.Way)]);
    }

    private static string Swiped(string tiles, int cell, SwipeWay direction)
    {
        var (line, swiped) = (TilePattern.Line(cell, direction), tiles.ToCharArray());
        for (var i = 0; i < line.Length; i++)
            swiped[line[(i + 1) % line.Length]] = tiles[line[i]];
        return new(swiped);
    }

    /// <summary>
    /// Number of swipes from every pattern to the goal. Works backwards from the goal, because each swipe can be undone by its opposite.
    /// </summary>
    public static Dictionary<string, int> Distances(string goal)
    {
        var away = new Dictionary<string, int> { [goal] = 0 };
        var next = new Queue<string>([goal]);
        while (next.TryDequeue(out var tiles))
        {
            foreach (var (cell, direction) in Swipes)
            {
                var swiped = Swiped(tiles, cell, direction);
                if (away.TryAdd(swiped, away[tiles] + 1))
                    next.Enqueue(swiped);
            }
        }
        return away;
    }
}
