namespace Velmora;

/// <summary>A square board with one free cell. Tiles and cells are counted row by row, and tile i belongs into cell i.</summary>
public sealed class SlidingBoard
{
    private const int None = -1;

    /// <summary>Limit for shuffling, far above the steps that any board needs.</summary>
    private const int MaxSteps = 1000;

    private readonly int[] _tiles,
        _cells,
        _timesShuffled;

    public SlidingBoard(int columns)
    {
        Columns = columns;
        _tiles = [.. Enumerable.Range(0, columns * columns - 1), None];
        _cells = [.. Enumerable.Range(0, columns * columns - 1)];
        _timesShuffled = new int[_cells.Length];
    }

    public int Columns { get; }
    public int Tiles => _cells.Length;
    public int Gap => Array.IndexOf(_tiles, None);
    public bool IsSolved => TilesAtHome == Tiles;
    public int TilesAtHome => Enumerable.Range(0, Tiles).Count(IsHome);

    /// <summary>Rows in which each tile is in its right cell. The last row has one tile fewer.</summary>
    public IEnumerable<int> RowsAtHome => Enumerable.Range(0, Columns).Where(row => Row(row).All(IsHome));

    public IEnumerable<int> Row(int row) => Enumerable.Range(row * Columns, row < Columns - 1 ? Columns : Columns - 1);

    public int CellOf(int tile) => _cells[tile];

    public bool IsHome(int tile) => _cells[tile] == tile;

    /// <summary>Moves the tile, and all tiles between it and the gap, by one cell.</summary>
    /// <returns>The moved tiles, starting beside the gap. Empty if the tile is not in the row or column of the gap.</returns>
    public List<int> Slide(int tile)
    {
        List<int> moved = [];
        var (gap, from) = (Gap, _cells[tile]);
        int step;
        if (from % Columns == gap % Columns)
            step = from > gap ? Columns : -Columns;
        else if (from / Columns == gap / Columns)
            step = from > gap ? 1 : -1;
        else
            return moved;
        while (gap != from)
        {
            var next = _tiles[gap + step];
            moved.Add(next);
            (_tiles[gap], _cells[next]) = (next, gap);
            gap += step;
        }
        _tiles[gap] = None;
        return moved;
    }

    /// <summary>
    /// Shuffles the board until almost no neighbours of the solved order are left. It can always be solved. Returns the moved
    /// tiles of each step.
    /// </summary>
    /// <param name="steps">Minimum number of steps; 0 leaves the board solved.</param>
    public IEnumerable<List<int>> Shuffle(int steps, ISeededRandom random)
    {
        var lastGap = None;
        for (var i = 0; i < MaxSteps && steps > 0 && (i < steps || NeighboursLeft > 1); i++)
        {
            var gap = Gap;
            var choice = Choices(gap, lastGap);
            var tile = choice[random.Next(choice.Count)];
            _timesShuffled[tile]++;
            lastGap = gap;
            yield return Slide(tile);
        }
    }

    /// <summary>Tiles that were moved least often, without the one that would undo the last step.</summary>
    private List<int> Choices(int gap, int lastGap)
    {
        var near = _tiles
            .Where((tile, cell) => tile != None && (cell / Columns == gap / Columns || cell % Columns == gap % Columns))
            .ToList();
        var least = near.Min(tile => _timesShuffled[tile]);
        var fresh = near.FindAll(tile => _timesShuffled[tile] == least && _cells[tile] != lastGap);
        return fresh.Count > 0 ? fresh : near;
    }

    /// <summary>Number of pairs that are still neighbours as on the solved board.</summary>
    private int NeighboursLeft =>
        Enumerable.Range(1, Tiles - 1).Count(tile => _cells[tile] == _cells[tile - 1] + 1)
        + Enumerable.Range(Columns, Tiles - Columns).Count(tile => _cells[tile] == _cells[tile - Columns] + Columns);
}
