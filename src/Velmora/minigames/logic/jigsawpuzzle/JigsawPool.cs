using System.Numerics;

namespace Velmora;

/// <summary>Positions of the pieces before they are placed on the board.</summary>
public static class JigsawPool
{
    /// <summary>Distance between pieces, as a multiple of their side.</summary>
    private const float Room = 1.1f;

    /// <summary>Positions in rows from the bottom up, each slightly shifted, from the middle of the pool.</summary>
    public static List<Vector2> Spread(int pieces, float side, Vector2 pool, ISeededRandom random)
    {
        List<Vector2> places = [];
        var columns = Math.Max(1, Math.Min((int)(pool.X / side), (int)MathF.Sqrt(pieces)));
        var rows = (pieces + columns - 1) / columns;
        var high = pool.Y / rows;
        for (var row = 0; row < rows; row++)
        {
            columns = Math.Min(columns, pieces - places.Count);
            var wide = pool.X / columns;
            for (var column = 0; column < columns; column++)
            {
                var x = Off(wide);
                var y = Off(high);
                places.Add(new(wide * (column - (columns - 1) / 2f) + x, high * (row - (rows - 1) / 2f) + y));
            }
        }

        return places;

        float Off(float length)
        {
            var max = (length - Room * side) / 2;
            return max > 0 ? random.Range(-max, max) : 0;
        }
    }
}
