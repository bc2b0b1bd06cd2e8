namespace Velmora;

/// <summary>Different numbers on different places of a field of four by four.</summary>
public static class LowPopGrid
{
    public const int Width = 4,
        Places = Width * Width;

    /// <param name="Row">0 is the lowest.</param>
    public readonly record struct Cell(int Number, int Column, int Row, int Color);

    /// <returns>In ascending order of their numbers.</returns>
    public static Cell[] Make(int range, int count, int colors, ISeededRandom random)
    {
        var numbers = random.RandomizeList(Enumerable.Range(-range, 2 * range)).Take(count).Order().ToArray();
        var places = random.RandomizeList(Enumerable.Range(0, Places));
        return [.. numbers.Select((number, i) => new Cell(number, places[i] % Width, places[i] / Width, random.Range(0, colors)))];
    }
}
