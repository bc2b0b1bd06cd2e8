namespace Velmora;

/// <summary>
/// A square with blocks of one to four cells. Each column is a text that starts at the bottom: 0 is an empty cell, another digit
/// the number of the block.
/// </summary>
public sealed class BloxMap
{
    private const int MaxBlocks = 9;
    private const char Empty = '0';

    /// <summary>All shapes of blocks, written like a map: column by column from the left, each from the bottom.</summary>
    internal static readonly IReadOnlyList<string> ShapeLib = BuildShapeLib();

    private readonly string[] _columns;

    private BloxMap(string[] columns) => _columns = columns;

    public int Size => _columns.Length;
    public int Filled => _columns.Sum(column => column.Count(cell => cell != Empty));

    public IEnumerable<int> Blocks =>
        _columns.SelectMany(column => column).Where(cell => cell != Empty).Select(cell => cell - Empty).Distinct().Order();

    /// <summary>Number of the block in a cell; 0 for none. Rows are counted from the bottom.</summary>
    public int this[int x, int y] => _columns[x][y] - Empty;

    public override string ToString() => string.Join(' ', _columns);

    /// <summary>Draws a full map, and the goal: the same map after about half of the blocks were removed and the others fell.</summary>
    public static (BloxMap Play, BloxMap Goal) Draw(int size, ISeededRandom random)
    {
        var play = new BloxMap([.. Enumerable.Repeat(new string(Empty, size), size)]);
        var blocks = 0;
        for (var attempts = 1; blocks < MaxBlocks && (attempts <= 3 * size || blocks < size - 1); attempts++)
        {
            if (play.TryToFit(random.GetRandomFromList(ShapeLib), blocks + 1))
                blocks++;
        }

        var goal = play.Copy();
        var gone = Enumerable.Range(1, blocks).Select(block => (Block: block, Key: random.Next(1f))).OrderBy(one => one.Key).ToList();
        foreach (var (block, _) in gone.Take(blocks / 2))
            goal.Remove(block);
        while (goal.Fall() != null) { }
        return (play, goal);
    }

    public BloxMap Copy() => new([.. _columns]);

    public void Remove(int block) => Replace(block, Empty);

    private void Replace(int block, char by)
    {
        for (var x = 0; x < Size; x++)
            _columns[x] = _columns[x].Replace((char)(Empty + block), by);
    }

    /// <summary>Drops the first block that has room below it as far as possible.</summary>
    /// <returns>The block and its distance in rows; null if no block can fall.</returns>
    public (int Block, int Rows)? Fall()
    {
        foreach (var block in Blocks)
        {
            var rows = _columns.Min(column => RoomBelow(column, block));
            if (rows == 0)
                continue;
            var cell = (char)(Empty + block);
            for (var x = 0; x < Size; x++)
            {
                var lowest = _columns[x].IndexOf(cell);
                if (lowest < 0)
                    continue;
                var room = new string(Empty, rows);
                _columns[x] = _columns[x].Remove(lowest - rows, rows).Insert(_columns[x].LastIndexOf(cell) + 1 - rows, room);
            }
            return (block, rows);
        }
        return null;
    }

    private static int RoomBelow(string column, int block)
    {
        var lowest = column.IndexOf((char)(Empty + block));
        if (lowest < 0)
            return int.MaxValue;
        return column[..lowest].Reverse().TakeWhile(cell => cell == Empty).Count();
    }

    /// <summary>True if both maps have the same filled cells, whatever the blocks.</summary>
    public bool LooksLike(BloxMap other) =>
        _columns.Zip(other._columns).All(pair => pair.First.Zip(pair.Second).All(cells => cells.First == Empty == (cells.Second == Empty)));

    /// <summary>True if removing more blocks can still lead to the goal.</summary>
    public bool CanBecome(BloxMap goal)
    {
        var (goalCells, seen) = (goal.Filled, new HashSet<string>());
        return Leads(this);

        bool Leads(BloxMap map)
        {
            if (map.Filled <= goalCells || !seen.Add(map.ToString()))
                return map.LooksLike(goal);
            return map.Blocks.Any(block =>
            {
                var next = map.Copy();
                next.Remove(block);
                while (next.Fall() != null) { }
                return Leads(next);
            });
        }
    }

    /// <summary>Puts the shape into the lowest possible row, as far left as possible.</summary>
    private bool TryToFit(string shape, int block)
    {
        var parts = shape.Split('^');
        for (var y = 0; y + parts[0].Length <= Size; y++)
        {
            for (var x = 0; x + parts.Length <= Size; x++)
            {
                if (!IsFree(parts, x, y))
                    continue;
                for (var part = 0; part < parts.Length; part++)
                {
                    var column = _columns[x + part].ToCharArray();
                    for (var cell = 0; cell < parts[part].Length; cell++)
                    {
                        if (parts[part][cell] == '1')
                            column[y + cell] = (char)(Empty + block);
                    }

                    _columns[x + part] = new(column);
                }
                return true;
            }
        }
        return false;
    }

    private bool IsFree(string[] parts, int x, int y) =>
        !parts.Where((part, column) => part.Where((cell, row) => cell == '1' && _columns[x + column][y + row] != Empty).Any()).Any();

    private static List<string> BuildShapeLib()
    {
        var shapes = new List<string>();
        Add("1", 0);
        Add("11^11", 0);
        foreach (var bar in (ReadOnlySpan<string>)["11", "111", "1111"])
            Add(bar, 1);
        Add("11^10", 3);
        foreach (var (shape, turns) in (ReadOnlySpan<(string, int)>)[("111^100", 3), ("111^010", 1), ("110^011", 1)])
        {
            Add(shape, turns);
            Add(string.Join('^', shape.Split('^').Reverse()), turns);
        }
        return shapes;

        void Add(string shape, int turns)
        {
            shapes.Add(shape);
            for (var turn = 0; turn < turns; turn++)
            {
                shape = Rotate(shape);
                if (!shapes.Contains(shape))
                    shapes.Add(shape);
            }
        }
    }

    private static string Rotate(string shape)
    {
        var parts = shape.Split('^');
        return string.Join('^', parts[0].Select((_, cell) => string.Concat(parts.Reverse().Select(part => part[cell]))));
    }
}
