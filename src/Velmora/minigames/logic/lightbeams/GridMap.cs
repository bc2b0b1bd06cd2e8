namespace Velmora;

public enum CellType
{
    Outside,
    Wall,
    Floor,
    Ufo,
    LazerGun,
    Mirror,
    UserMirror,
}

/// <summary>Directions on the board, in steps of a quarter turn. x is the column, y the row from the bottom.</summary>
public enum Direction
{
    Xinc,
    Yinc,
    Xdec,
    Ydec,
}

public sealed class MapCell(int x, int y, int i, bool isOutside)
{
    public int x { get; } = x;
    public int y { get; } = y;

    /// <summary>Index in the list of all cells.</summary>
    public int i { get; } = i;

    /// <summary>True for a cell on the rim of the board.</summary>
    public bool isOutside { get; } = isOutside;

    public CellType type;
}

/// <summary>
/// A board with a light gun and a target on the rim, and walls inside. The beam reaches the target over mirrors, some of which
/// the player has to put back.
/// </summary>
public sealed class GridMap
{
    private const int Attempts = 10;

    /// <summary>Further attempts. One in eight fails, so it is practically impossible that all do.</summary>
    private const int FurtherAttempts = 1000;

    private const int FewWalls = 10;

    private readonly ISeededRandom _random;
    private readonly int _numMirrors,
        _numUserMirrors;
    private MapCell _prevCell = null!;

    /// <param name="numMirrors">
    /// Number of mirrors on the path. With more than four, the path may cross one of its own mirrors, and such a board cannot be
    /// solved.
    /// </param>
    /// <param name="numUserMirrors">Number of mirrors that the player has to put back.</param>
    public GridMap(int gridSize, int numMirrors, int numUserMirrors, ISeededRandom random)
    {
        (this.gridSize, _numMirrors, _numUserMirrors, _random) = (gridSize, numMirrors, numUserMirrors, random);
        var counted = 0;
        for (var i = 0; i < gridSize * gridSize; i++)
        {
            var (y, x) = Math.DivRem(i, gridSize);
            var cell = new MapCell(x, y, i, x == 0 || y == 0 || x == gridSize - 1 || y == gridSize - 1);
            cellList.Add(cell);
            // Unused draws. Without them, the same seed would give other boards.
            if (!cell.isOutside && counted < numUserMirrors && random.Next(100) < 30)
                counted++;
        }
        var found = TryPaths(Attempts);
        if (!found)
            ResetGrid();
        OpenWalls();
        if (!found && !TryPaths(FurtherAttempts))
            throw new InvalidOperationException($"No path for the beam with {numMirrors} mirrors was found in {FurtherAttempts} attempts");
    }

    public int gridSize { get; }
    public List<MapCell> cellList { get; } = [];

    /// <summary>The mirrors in the order in which the beam meets them.</summary>
    public List<MapCell> mirrors { get; } = [];

    /// <summary>Cells of the mirrors that the player has to put back.</summary>
    public List<MapCell> Missing { get; private set; } = [];

    private bool TryPaths(int attempts)
    {
        for (var i = 0; i < attempts; i++)
        {
            if (TryGenerateRandomPath())
                return true;
        }

        return false;
    }

    private void OpenWalls()
    {
        var walls = cellList.FindAll(cell => cell.type == CellType.Wall);
        if (walls.Count <= FewWalls)
            return;
        var opened = _random.Range(1, 5);
        foreach (var wall in Shuffled(walls).Take(opened))
            wall.type = CellType.Floor;
    }

    private List<MapCell> Shuffled(List<MapCell> cells) => [.. cells.OrderBy(_ => _random.Next(1f))];

    private void ResetGrid()
    {
        foreach (var cell in cellList)
            cell.type = cell.isOutside ? CellType.Outside : CellType.Wall;
    }

    private bool TryGenerateRandomPath()
    {
        ResetGrid();
        var (x, y, side) = (_random.Range(1, gridSize - 1), _random.Range(1, gridSize - 1), _random.Next(4));
        var last = gridSize - 1;
        _prevCell = side switch
        {
            0 => At(0, y),
            1 => At(last, y),
            2 => At(x, 0),
            _ => At(x, last),
        };
        _prevCell.type = CellType.LazerGun;
        var direction = side < 2 ? Direction.Yinc : Direction.Xinc;
        mirrors.Clear();
        for (var i = 0; i <= _numMirrors; i++)
        {
            var isLast = i == _numMirrors;
            var turn = 1 - 2 * _random.Next(2);
            var nextDirection = Turned(direction, turn);
            var ahead = CellsAhead(nextDirection, isLast);
            if (ahead.Count == 0)
            {
                nextDirection = Turned(direction, -turn);
                ahead = CellsAhead(nextDirection, isLast);
            }
            if (ahead.Count == 0)
                return false;
            var stop = isLast ? ahead.Count - 1 : _random.Next(ahead.Count);
            for (var j = 0; j < stop; j++)
                ahead[j].type = CellType.Floor;
            _prevCell = ahead[stop];
            _prevCell.type = isLast ? CellType.Ufo : CellType.Mirror;
            direction = nextDirection;
            if (!isLast)
                mirrors.Add(_prevCell);
        }
        Missing = [.. Shuffled(mirrors).Take(_numUserMirrors)];
        foreach (var mirror in Missing)
            mirror.type = CellType.Floor;
        return true;
    }

    private MapCell At(int x, int y) => cellList[x + y * gridSize];

    private static Direction Turned(Direction direction, int by) => (Direction)(((int)direction + by + 4) % 4);

    /// <summary>Free cells ahead of the beam. The last stretch must end on the rim, all others stay inside.</summary>
    private List<MapCell> CellsAhead(Direction direction, bool lastStretch)
    {
        List<MapCell> cells = [];
        for (var cell = Next(_prevCell, direction); cell != null; cell = Next(cell, direction))
        {
            if (cell.isOutside && !lastStretch || cell.type > CellType.Floor)
                break;
            cells.Add(cell);
        }

        return lastStretch && cells.Count > 0 && !cells[^1].isOutside ? [] : cells;
    }

    /// <summary>The next cell in this direction; null beyond the rim.</summary>
    public MapCell? Next(MapCell cell, Direction direction)
    {
        var (x, y) = direction switch
        {
            Direction.Xinc => (cell.x + 1, cell.y),
            Direction.Yinc => (cell.x, cell.y + 1),
            Direction.Xdec => (cell.x - 1, cell.y),
            _ => (cell.x, cell.y - 1),
        };
        return x < 0 || y < 0 || x >= gridSize || y >= gridSize ? null : At(x, y);
    }
}
