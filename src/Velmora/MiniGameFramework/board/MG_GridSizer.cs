using System.Numerics;

namespace Velmora;

/// <summary>Sets the cell size of the grid on the same node, so that the columns and rows fill its rectangle.</summary>
public sealed class MG_GridSizer : Component
{
    private const float SpacingRatio = 0.1f;
    private float _xSpacingRatio,
        _ySpacingRatio;
    private int _columns,
        _rows;
    private bool _firstInit = true;
    private readonly Raised _raised = new();

    public Grid Grid { get; private set; } = null!;

    /// <summary>Width of a cell divided by its height. 0 stretches the cells to fill the rectangle.</summary>
    public float Ratio { get; set; } = 1;

    /// <summary>Adds a grid with this component to the node.</summary>
    public static MG_GridSizer On(Node node, float ratio = 1, float spacing = SpacingRatio)
    {
        var sizer = node.Add<MG_GridSizer>();
        sizer.Grid = node.Add<Grid>();
        sizer.Grid.Align = Corner.Middle;
        sizer.Grid.Spacing = sizer.Grid.Cell * spacing;
        sizer.Ratio = ratio;
        return sizer;
    }

    public void Init(int columns, int rows)
    {
        if (_firstInit)
        {
            // Keep the original ratio of spacing to cell size.
            var (cell, spacing) = (Grid.Cell, Grid.Spacing);
            _xSpacingRatio = cell.X == 0 ? 0 : spacing.X / cell.X;
            _ySpacingRatio = cell.Y == 0 ? 0 : spacing.Y / cell.Y;
            _firstInit = false;
        }
        (_columns, _rows) = (columns, rows);
        Refresh();
    }

    /// <summary>Swaps columns and rows if there are more rows, for areas that are wider than high.</summary>
    /// <returns>True if there are more columns than rows.</returns>
    public bool LieDown()
    {
        if (_rows > _columns)
        {
            (_xSpacingRatio, _ySpacingRatio) = (_ySpacingRatio, _xSpacingRatio);
            Init(_rows, _columns);
        }
        return _columns > _rows;
    }

    /// <summary>Draws cells above their neighbours, the last one on top, so that they can grow. <see cref="Settle"/> ends this.</summary>
    public void Raise(params ReadOnlySpan<Node> cells)
    {
        // Freeze the layout while the order of the cells changes.
        LayoutSystem.Settle(Node);
        Grid.Enabled = false;
        _raised.Raise(cells);
    }

    public void Settle()
    {
        _raised.Settle();
        Grid.Enabled = true;
    }

    protected override void OnShow() => Refresh();

    protected override void OnResize() => Refresh();

    private void Refresh()
    {
        var size = Node.Box.CurrentSize;
        if (_firstInit || _rows <= 0 || _columns <= 0 || size == Vector2.Zero)
            return;
        var wide = _columns + _xSpacingRatio * (_columns - 1);
        var high = _rows + _ySpacingRatio * (_rows - 1);
        var cell =
            Ratio > 0
                ? new Vector2(Ratio, 1) * (MathF.Min(size.X * high / (Ratio * wide), size.Y) / high)
                : new Vector2(size.X / wide, size.Y / high);
        Grid.Columns = _columns;
        Grid.Cell = cell;
        Grid.Spacing = cell * new Vector2(_xSpacingRatio, _ySpacingRatio);
    }
}
