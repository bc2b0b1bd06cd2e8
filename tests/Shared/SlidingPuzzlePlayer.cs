namespace Velmora.Tests;

/// <summary>Knows the shortest way home on the board of eight tiles.</summary>
public static class SlidingPuzzlePlayer
{
    private static readonly Lazy<Dictionary<string, int>> WaysHome = new(Solve);

    /// <summary>The tile to tap; none on a board that no slide leads to.</summary>
    public static int? Next(SlidingBoard board) => WaysHome.Value.TryGetValue(Show(board), out var tile) ? tile : null;

    /// <summary>Where each tile lies.</summary>
    public static string Show(SlidingBoard board) => string.Join(" ", Enumerable.Range(0, board.Tiles).Select(board.CellOf));

    /// <summary>From every order of the small board, the tile that leads home by the fewest taps.</summary>
    private static Dictionary<string, int> Solve()
    {
        var solved = new SlidingBoard(3);
        Dictionary<string, int> ways = new() { [Show(solved)] = 0 };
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
                // The way back: the last of the row that moved.
                var last = Array.IndexOf(cells, between[^1]);
                if (ways.TryAdd(string.Join(" ", moved), last))
                    next.Enqueue(moved);
            }
        }

        return ways;
    }
}
