using System.Numerics;

namespace Velmora;

/// <summary>Positions of the cells in a wall, from its lower left corner. Every second row is shifted by half a bubble.</summary>
/// <param name="Width">Width of a bubble.</param>
/// <param name="Height">Distance between two rows.</param>
public readonly record struct BubbleGrid(float Width, float Height)
{
    public const int totalColumns = 10,
        defaultTopRow = 23;
    private const float gridYOffset = 5;

    /// <summary>Grid of levels that do not set their own.</summary>
    public static readonly BubbleGrid Stock = new(BubbleArt.Size, 65);

    public float Right => Width * totalColumns;

    public static bool IsEven(int row) => row % 2 == 0;

    /// <summary>Whether the wall has this cell. Odd rows have no column 0, because half of it would lie outside.</summary>
    public static bool Has((int X, int Y) cell) => cell.X >= (IsEven(cell.Y) ? 0 : 1) && cell.X < totalColumns;

    public Vector2 GetLocalPositionBasedOnRowCol(int xi, int yi) =>
        new(Width * xi + (IsEven(yi) ? Width / 2 : 0), Height * yi + gridYOffset);

    public int GetBubbleRow(Vector2 place) => (int)MathF.Round((place.Y - gridYOffset) / Height);

    /// <param name="round">True for odd rows, whose centres lie on whole columns.</param>
    public int GetBubbleColumn(Vector2 place, bool round) => (int)(round ? MathF.Round(place.X / Width) : MathF.Floor(place.X / Width));

    public (int X, int Y) CellAt(Vector2 place)
    {
        var row = GetBubbleRow(place);
        return (GetBubbleColumn(place, !IsEven(row)), row);
    }

    /// <summary>Centre of the cell at a position. Beside the edges this is the outermost cell.</summary>
    public Vector2 GetSnappedBubbleLocalPosition(Vector2 place, out int xi, out int yi)
    {
        (xi, yi) = CellAt(place);
        var x = (int)GetLocalPositionBasedOnRowCol(xi, yi).X;
        if (x <= 0)
            xi++;
        else if (Right <= x)
            xi--;
        return GetLocalPositionBasedOnRowCol(xi, yi);
    }
}
