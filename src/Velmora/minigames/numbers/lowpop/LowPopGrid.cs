namespace Velmora;

/// <summary>Draws different numbers for different cells of a 4 x 4 grid.</summary>
public static class LowPopGrid
{
    public const int Width = 4,
        Places = Width * Width;

    /// <param name="Row">Row of the cell; 0 is the lowest.</param>
    public readonly record struct Cell(int Number, int Column, int Row, int Color);

    /// <returns>The cells in ascending order of their numbers.</returns>
    public static Cell[] Make(int range, int count, int colors, ISeededRandom random)
    {
        var numbers = random.RandomizeList(Enumerable.Range(-range, 2 * range)).Take(count).Order().ToArray();
        var places = random.RandomizeList(Enumerable.Range(0, Places));
        return [.. numbers.Select((number, i) => new Cell(number, places[i] % Width, places[i] / Width, random.Range(0, colors)))];
    }
}
