namespace Velmora;

/// <summary>A pattern of dots, and others among which it has to be found again although it is turned.</summary>
/// <param name="items">How many things there are to lay the patterns with.</param>
/// <param name="tiles">Answers to a question: one is right.</param>
public sealed class RotatorQuestions(int items, int tiles, ISeededRandom random)
{
    public const int Dots = 9,
        Columns = 3;

    /// <summary>Nobody may mirror the others: that would be the same pattern, turned.</summary>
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
        /// <summary>Whether there is something on a place, counted from the upper left corner.</summary>
        public bool Has(int dot)
        {
            var (row, column) = Math.DivRem(dot, Columns);
            return Patterns[Pattern].Dots[row * Columns + (IsReflected ? Columns - 1 - column : column)] == '1';
        }
    }

    /// <param name="Turns">Quarters that the asked pattern is turned by.</param>
    /// <param name="Tiles">The first one is the asked pattern.</param>
    /// <param name="Places">On the ring, clockwise from the top: which tile stands there.</param>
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
