namespace Velmora;

/// <summary>A square board with one tile less than cells. Both are counted row by row; tile i belongs into cell i.</summary>
public sealed class SlidingBoard
{
    private const int None = -1;

    /// <summary>Far more steps than any board takes.</summary>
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

    /// <summary>In the last row only the gap is missing.</summary>
    public IEnumerable<int> RowsAtHome => Enumerable.Range(0, Columns).Where(row => Row(row).All(IsHome));

    public IEnumerable<int> Row(int row) => Enumerable.Range(row * Columns, row < Columns - 1 ? Columns : Columns - 1);

    public int CellOf(int tile) => _cells[tile];

    public bool IsHome(int tile) => _cells[tile] == tile;

    /// <summary>Moves the tile and all between it and the gap by one cell.</summary>
    /// <returns>What moved, the one beside the gap first. Nothing when the tile is neither in the gap's row nor in its column.</returns>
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
    /// Slides tiles about until next to nothing of the solved order is left; the way back always exists. Gives what moved, step by step.
    /// </summary>
    /// <param name="steps">At least so many; 0 leaves the board solved.</param>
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

    /// <summary>Those that were chosen least, and not the one that would undo the last step.</summary>
    private List<int> Choices(int gap, int lastGap)
    {
        var near = _tiles
            .Where((tile, cell) => tile != None && (cell / Columns == gap / Columns || cell % Columns == gap % Columns))
            .ToList();
        var least = near.Min(tile => _timesShuffled[tile]);
        var fresh = near.FindAll(tile => _timesShuffled[tile] == least && _cells[tile] != lastGap);
        return fresh.Count > 0 ? fresh : near;
    }

    /// <summary>Pairs of tiles that still lie beside or below each other as on the solved board.</summary>
    private int NeighboursLeft =>
        Enumerable.Range(1, Tiles - 1).Count(tile => _cells[tile] == _cells[tile - 1] + 1)
        + Enumerable.Range(Columns, Tiles - Columns).Count(tile => _cells[tile] == _cells[tile - Columns] + Columns);
}
