namespace Velmora;

/// <summary>
/// Nine tiles in rows and columns that can be rotated. They are counted row by row from the lower left. Each order can be reached
/// from every other, because at least two tiles have the same colour.
/// </summary>
public static class TilePattern
{
    public const int Side = 3,
        Cells = Side * Side;

    /// <summary>Draws the pattern to copy, and the order of the tiles at the start.</summary>
    public static (List<int> Goal, List<int> Start) Draw(int colors, ISeededRandom random)
    {
        var cells = new List<int>();
        for (var color = 0; color < colors; color++)
        {
            var count = color == colors - 1 ? Cells : random.Range(Cells / (colors + 1), 2 * Cells / (colors + 1));
            // The last colour fills the remaining cells.
            cells.AddRange(Enumerable.Repeat(color, Math.Min(count, Cells - cells.Count)));
        }
        var goal = random.RandomizeList(cells);
        return (goal, random.RandomizeList(goal));
    }

    /// <summary>The three cells that a swipe moves. Each tile moves to the next cell, and the last one to the first cell.</summary>
    public static int[] Line(int cell, SwipeWay direction)
    {
        var (row, column) = Math.DivRem(cell, Side);
        return direction switch
        {
            SwipeWay.Up => [column, column + Side, column + 2 * Side],
            SwipeWay.Down => [column + 2 * Side, column + Side, column],
            SwipeWay.Right => [row * Side, row * Side + 1, row * Side + 2],
            _ => [row * Side + 2, row * Side + 1, row * Side],
        };
    }
}
