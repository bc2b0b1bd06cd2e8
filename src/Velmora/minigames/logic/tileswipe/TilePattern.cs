namespace Velmora;

/// <summary>
/// Nine tiles whose rows and columns go round. They count from the lower left, row by row. Every order of a pattern can be reached from
/// every other one, since at least two of its tiles look the same.
/// </summary>
public static class TilePattern
{
    public const int Side = 3,
        Cells = Side * Side;

    /// <summary>What the player has to copy, and what lies there at first.</summary>
    public static (List<int> Goal, List<int> Start) Draw(int colors, ISeededRandom random)
    {
        var cells = new List<int>();
        for (var color = 0; color < colors; color++)
        {
            var count = color == colors - 1 ? Cells : random.Range(Cells / (colors + 1), 2 * Cells / (colors + 1));
            // The last colour fills what the others left.
            cells.AddRange(Enumerable.Repeat(color, Math.Min(count, Cells - cells.Count)));
        }
        var goal = random.RandomizeList(cells);
        return (goal, random.RandomizeList(goal));
    }

    /// <summary>The three cells that a swipe moves. Each tile goes on to the next one, the last one comes in again at the first.</summary>
    public static int[] Line(int cell, SwipeWay way)
    {
        var (row, column) = Math.DivRem(cell, Side);
        return way switch
        {
            SwipeWay.Up => [column, column + Side, column + 2 * Side],
            SwipeWay.Down => [column + 2 * Side, column + Side, column],
            SwipeWay.Right => [row * Side, row * Side + 1, row * Side + 2],
            _ => [row * Side + 2, row * Side + 1, row * Side],
        };
    }
}
