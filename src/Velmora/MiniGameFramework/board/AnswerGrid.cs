namespace Velmora;

/// <summary>Any number of answers that fill an area, as large and as even as they fit.</summary>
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

    /// <summary>The answers in their order, row by row.</summary>
    public IReadOnlyList<AnswerTile> Tiles => _tiles;

    public System.Numerics.Vector2 Cell => _sizer.Grid.Cell;

    public event Action<AnswerTile>? Tapped;

    /// <summary>Makes the node such a grid.</summary>
    public static AnswerGrid On(Node area, float corner, float lip = GameBoard.Lip)
    {
        var grid = area.Add<AnswerGrid>();
        (grid._corner, grid._lip) = (corner, lip);
        grid._sizer = MG_GridSizer.On(area, ratio: 0, Spacing);
        grid._sizer.Grid.CentreLastRow = true;
        return grid;
    }

    /// <summary>Shows that many tiles. Those that stay keep what they show.</summary>
    /// <param name="columns">0: as many as make the tiles largest.</param>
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
            // In a template the whole tree is filled later.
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

    /// <summary>The columns that give the largest tiles, with few places left empty.</summary>
    internal static int BestColumns(int count, float width, float height) =>
        Enumerable
            .Range(1, count)
            .MaxBy(columns =>
            {
                var rows = Rows(count, columns);
                return MathF.Min(width / columns, height / rows) * count / (columns * rows);
            });

    private static int Rows(int count, int columns) => (count + columns - 1) / columns;

    /// <summary>All words stand in one size: up to this, that in which the longest fit.</summary>
    public void Even(float size)
    {
        foreach (var tile in _tiles)
            tile.Label.Size = size;
        var fitting = _tiles.Min(tile => tile.Label.FittedSize);
        foreach (var tile in _tiles)
            tile.Label.Size = fitting;
    }

    /// <summary>The tiles grow to their size, one after another when they are some time apart.</summary>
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

    /// <summary>The tiles leave the board, one after another when they are some time apart.</summary>
    public void MoveAway(System.Numerics.Vector2 way, float duration, float apart = 0)
    {
        for (var i = 0; i < _tiles.Count; i++)
        {
            _tiles[i].Node.MoveBy(way, duration).Ease(Ease.InQuad).Delay(i * apart);
            _tiles[i].Group.FadeTo(0, duration).Ease(Ease.InCubic).Delay(i * apart);
        }
    }

    /// <summary>Only the answers that matter stay bright.</summary>
    public void DimAllBut(Node? one, Node? other, float alpha = 0.5f)
    {
        foreach (var tile in _tiles)
            tile.Brightness = tile.Node == one || tile.Node == other ? 1 : alpha;
    }

    /// <summary>The tiles breathe one after another, as if a wave ran over them.</summary>
    public void Wave(bool on, float scale = 1.06f)
    {
        for (var i = 0; i < _tiles.Count; i++)
            _tiles[i].Button.Face.Breathe(on, scale, delay: i * WaveStep);
    }

    /// <summary>As if nobody had answered yet.</summary>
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
