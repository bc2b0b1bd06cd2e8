namespace Velmora;

public sealed class LCell(int number, int color)
{
    /// <summary>The right number for the cell.</summary>
    public int number { get; } = number;

    /// <summary>Number of the cell's colour group.</summary>
    public int color { get; } = color;

    /// <summary>The shown number, or <see cref="LGrid.Blank"/> if the player has to find it.</summary>
    public int _value = number;
}

/// <summary>A board on which no number appears twice in a row, a column or a colour.</summary>
public sealed class LGrid
{
    public const int Blank = -1;

    // Numbers and colours of the boards, column by column from the top.
    private static readonly (string Numbers, string Colors)[] Small =
        [("123231312", "011001222"), ("321213132", "211221000"), ("312231123", "002022111")],
        Large =

        [
            ("4123341223411234", "0011011203323322"),
            ("3412234112344123", "0022012301231133"),
            ("4231134224133124", "3330311022102210"),
            ("3142142342312314", "3100311032103222"),
            ("4231134231242413", "1100110022332233"),
            ("1342423131242413", "0111000122332233"),
            ("2143432132141432", "0112011203320332"),
        ];

    public LGrid(int size, ISeededRandom random)
    {
        gridSize = size;
        var boards = size == 3 ? Small : Large;
        var (numbers, colors) = boards[random.Range(0, boards.Length)];
        Func<int, int, (int X, int Y)> from = (x, y) => (x, y);
        for (var turns = random.Range(0, 4); turns > 0; turns--)
            from = After(from, (x, y) => (size - 1 - y, x));
        var (flipX, flipY) = (random.Range(0, 2) == 0, random.Range(0, 2) == 0);
        if (flipX)
            from = After(from, (x, y) => (x, size - 1 - y));
        if (flipY)
            from = After(from, (x, y) => (size - 1 - x, y));
        cellList =
        [
            .. Enumerable
                .Range(0, size * size)
                .Select(i =>
                {
                    var (x, y) = from(i % size, i / size);
                    return new LCell(numbers[x * size + y] - '0', colors[x * size + y] - '0');
                }),
        ];

        // Combines two mappings of coordinates: first `step`, then `before`.
        static Func<int, int, (int, int)> After(Func<int, int, (int, int)> before, Func<int, int, (int X, int Y)> step) =>
            (x, y) =>
            {
                var (oldX, oldY) = step(x, y);
                return before(oldX, oldY);
            };
    }

    public int gridSize { get; }

    /// <summary>All cells, row by row from the top.</summary>
    public IReadOnlyList<LCell> cellList { get; }

    /// <summary>Hides up to `count` numbers. It may be fewer, because a cell can be drawn twice.</summary>
    public void hideNumbers(int count, ISeededRandom random)
    {
        for (var i = 0; i < count; i++)
            cellList[random.Range(0, cellList.Count)]._value = Blank;
    }
}
