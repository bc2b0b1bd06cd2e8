namespace Velmora;

/// <summary>Draws a pattern of dots that the player has to find among others although it is turned.</summary>
/// <param name="items">Number of items to draw the patterns with.</param>
/// <param name="tiles">Number of answers, one of which is right.</param>
public sealed class RotatorQuestions(int items, int tiles, ISeededRandom random)
{
    public const int Dots = 9,
        Columns = 3;

    /// <summary>Patterns, and whether they may be mirrored. For the others the mirror image is the same pattern, turned.</summary>
    private static readonly (string Dots, bool CanReflect)[] Patterns =
    [
        ("111011000", true),
        ("011011000", false),
        ("111001000", true),
        ("000111001", true),
        ("111001001", false),
        ("110011000", true),
        ("111010000", false),
        ("000111010", false),
        ("110111010", false),
        ("110100110", false),
        ("001101111", true),
        ("111111000", false),
        ("100111100", false),
        ("100110011", false),
    ];

    public static int MaxTiles => Patterns.Length - 1;

    public readonly record struct Tile(int Pattern, bool IsReflected)
    {
        /// <summary>True if this dot is filled. Dots are counted from the upper left.</summary>
        public bool Has(int dot)
        {
            var (row, column) = Math.DivRem(dot, Columns);
            return Patterns[Pattern].Dots[row * Columns + (IsReflected ? Columns - 1 - column : column)] == '1';
        }
    }

    /// <param name="Turns">Number of quarter turns of the pattern in the question.</param>
    /// <param name="Tiles">The patterns of the answers. The first one is right.</param>
    /// <param name="Places">Index of the tile at each position on the ring, clockwise from the top.</param>
    public sealed record Question(int Item, int Turns, IReadOnlyList<Tile> Tiles, IReadOnlyList<int> Places);

    private int _last;

    public Question Next()
    {
        var item = random.Range(0, items);
        var asked = _last;
        while (asked == _last)
            asked = random.Range(0, Patterns.Length);
        _last = asked;
        List<Tile> shown = [Reflected(asked)];
        var turns = random.Next(4);
        var others = random.RandomizeList(Enumerable.Range(0, Patterns.Length).Where(pattern => pattern != asked));
        for (var i = 1; i < tiles; i++)
            shown.Add(Reflected(others[i]));
        return new(item, turns, shown, random.RandomizeList(random.GetSequenceIntList(tiles)));
    }

    private Tile Reflected(int pattern) => new(pattern, Patterns[pattern].CanReflect && random.Next(100) > 50);
}
