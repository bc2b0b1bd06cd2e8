namespace Velmora;

/// <summary>A grid of answer tiles. It makes them as large as the area allows.</summary>
public sealed class AnswerGrid : Component
{
    private const float Spacing = 0.06f,
        WaveStep = 0.06f;

    [Inject(Optional = true)]
    private readonly Scope? _scope = null;

    private readonly List<AnswerTile> _tiles = [];
    private MG_GridSizer _sizer = null!;
    private float _corner,
        _lip;

    /// <summary>The tiles, row by row.</summary>
    public IReadOnlyList<AnswerTile> Tiles => _tiles;

    public System.Numerics.Vector2 Cell => _sizer.Grid.Cell;

    public event Action<AnswerTile>? Tapped;

    public static AnswerGrid On(Node area, float corner, float lip = GameBoard.Lip)
    {
        var grid = area.Add<AnswerGrid>();
        (grid._corner, grid._lip) = (corner, lip);
        grid._sizer = MG_GridSizer.On(area, ratio: 0, Spacing);
        grid._sizer.Grid.CentreLastRow = true;
        return grid;
    }

    /// <summary>Sets the number of tiles. Existing ones keep their content.</summary>
    /// <param name="columns">0 chooses the number that gives the largest tiles.</param>
    public void Init(int count, int columns = 0)
    {
        while (_tiles.Count > count)
        {
            _tiles[^1].Node.Destroy();
            _tiles.RemoveAt(_tiles.Count - 1);
        }
        while (_tiles.Count < count)
        {
            var tile = Node.AddAnswerTile($"Tile {_tiles.Count}", _corner, _lip);
            // In a template there is no scope yet. The whole tree gets its services later.
            _scope?.Inject(tile.Node);
            tile.Button.Clicked += () => Tapped?.Invoke(tile);
            _tiles.Add(tile);
        }
        if (count == 0)
            return;
        if (columns <= 0)
            columns = BestColumns(count, Node.Box.CurrentSize.X, Node.Box.CurrentSize.Y);
        _sizer.Init(columns, Rows(count, columns));
    }

    /// <summary>The number of columns that gives the largest tiles and few empty cells.</summary>
    internal static int BestColumns(int count, float width, float height) =>
        Enumerable
            .Range(1, count)
            .MaxBy(columns =>
            {
                var rows = Rows(count, columns);
                return MathF.Min(width / columns, height / rows) * count / (columns * rows);
            });

    private static int Rows(int count, int columns) => (count + columns - 1) / columns;

    /// <summary>Gives all texts the same size: the given one, or less if the longest text does not fit.</summary>
    public void Even(float size)
    {
        foreach (var tile in _tiles)
            tile.Label.Size = size;
        var fitting = _tiles.Min(tile => tile.Label.FittedSize);
        foreach (var tile in _tiles)
            tile.Label.Size = fitting;
    }

    /// <summary>
    /// Lets the tiles grow to full size. If <c>apart</c> is above 0, they start one after another with this delay in seconds.
    /// </summary>
    public void PopIn(float from = 0, float duration = 0.2f, float apart = 0)
    {
        for (var i = 0; i < _tiles.Count; i++)
            _tiles[i].Node.ScaleTo(1, duration).From(new(from)).Ease(GameBoard.Appearing).Delay(i * apart);
    }

    public void PopOut(float duration = 0.2f, float apart = 0)
    {
        for (var i = 0; i < _tiles.Count; i++)
            _tiles[i].Node.ScaleTo(0, duration).Ease(Ease.InBack).Delay(i * apart);
    }

    /// <summary>
    /// Moves the tiles off the board. If <c>apart</c> is above 0, they start one after another with this delay in seconds.
    /// </summary>
    public void MoveAway(System.Numerics.Vector2 way, float duration, float apart = 0)
    {
        for (var i = 0; i < _tiles.Count; i++)
        {
            _tiles[i].Node.MoveBy(way, duration).Ease(Ease.InQuad).Delay(i * apart);
            _tiles[i].Group.FadeTo(0, duration).Ease(Ease.InCubic).Delay(i * apart);
        }
    }

    /// <summary>Dims all tiles except these two.</summary>
    public void DimAllBut(Node? one, Node? other, float alpha = 0.5f)
    {
        foreach (var tile in _tiles)
            tile.Brightness = tile.Node == one || tile.Node == other ? 1 : alpha;
    }

    /// <summary>Lets the tiles pulse one after another like a wave.</summary>
    public void Wave(bool on, float scale = 1.06f)
    {
        for (var i = 0; i < _tiles.Count; i++)
            _tiles[i].Button.Face.Breathe(on, scale, delay: i * WaveStep);
    }

    /// <summary>Resets the tiles to their look before an answer.</summary>
    internal void Refresh()
    {
        _sizer.Settle();
        foreach (var tile in _tiles)
        {
            tile.Group.Alpha = tile.Brightness = 1;
            tile.Golden = false;
        }
    }
}
