namespace Velmora;

/// <summary>
/// Draws the arcs of one half. They alternate between left and right along a row, and between up and down along a column, so that
/// they join to waves and rings.
/// </summary>
public static class WavePicture
{
    /// <summary>Corner of a tile that has the arc, counted counterclockwise.</summary>
    private const int LowerLeft = 0,
        LowerRight = 1,
        UpperRight = 2,
        UpperLeft = 3;

    /// <param name="wild">True: each row and column starts at random. False: all start alike or alternate.</param>
    /// <returns>Corner of each arc, row by row.</returns>
    public static IReadOnlyList<int> Draw(int columns, int rows, bool wild, ISeededRandom random)
    {
        var (right, up) = (Begin(rows), Begin(columns));
        return
        [
            .. from row in Enumerable.Range(0, rows)
            from column in Enumerable.Range(0, columns)
            select ((column + right[row]) % 2, (row + up[column]) % 2) switch
            {
                (0, 0) => LowerLeft,
                (1, 0) => LowerRight,
                (1, 1) => UpperRight,
                _ => UpperLeft,
            },
        ];

        int[] Begin(int count)
        {
            var (first, step) = (random.Range(0, 2), random.Range(0, 2));
            return [.. Enumerable.Range(0, count).Select(i => wild ? random.Range(0, 2) : first + i * step)];
        }
    }

    /// <summary>The corner in the mirror image.</summary>
    public static int Mirrored(int corner) =>
        corner switch
        {
            LowerLeft => LowerRight,
            LowerRight => LowerLeft,
            UpperRight => UpperLeft,
            _ => UpperRight,
        };
}
