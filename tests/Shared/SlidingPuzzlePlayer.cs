namespace Velmora.Tests;

/// <summary>Solves the sliding puzzle with eight tiles in the fewest taps.</summary>
public static class SlidingPuzzlePlayer
{
    private static readonly Lazy<Dictionary<string, int>> NextTiles = new(Solve);

    /// <summary>The tile to tap next. Null if the board cannot be solved.</summary>
    public static int? Next(SlidingBoard board) => NextTiles.Value.TryGetValue(Show(board), out var tile) ? tile : null;

    /// <summary>The cell of each tile, as a text.</summary>
    public static string Show(SlidingBoard board) => string.Join(" ", Enumerable.Range(0, board.Tiles).Select(board.CellOf));

    /// <summary>Maps every solvable board to the tile to tap next.</summary>
    private static Dictionary<string, int> Solve()
    {
        var solved = new SlidingBoard(3);
        Dictionary<string, int> nextTiles = new() { [Show(solved)] = 0 };
        Queue<int[]> next = new([
            [.. Enumerable.Range(0, 8)],
        ]);
        while (next.TryDequeue(out var cells))
        {
            var gap = 36 - cells.Sum();
            for (var tile = 0; tile < 8; tile++)
            {
                var from = cells[tile];
                if (from % 3 != gap % 3 && from / 3 != gap / 3)
                    continue;
                var step = (from % 3 == gap % 3 ? 3 : 1) * Math.Sign(gap - from);
                var between = Enumerable.Range(0, 3).Select(i => from + i * step).TakeWhile(cell => cell != gap).ToList();
                var moved = cells.Select(cell => between.Contains(cell) ? cell + step : cell).ToArray();
                // To undo this move, tap the last tile of the row that moved.
                var last = Array.IndexOf(cells, between[^1]);
                if (nextTiles.TryAdd(string.Join(" ", moved), last))
                    next.Enqueue(moved);
            }
        }

        return nextTiles;
    }
}
