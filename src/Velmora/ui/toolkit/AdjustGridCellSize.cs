using System.Numerics;

namespace Velmora;

/// <summary>The properties of a grid that an adjuster changes.</summary>
public interface IAdjustableGrid
{
    int constraintCount { get; }
    Vector2 spacing { get; set; }
    Vector2 cellSize { get; set; }
    Padding padding { get; set; }
}

/// <summary>
/// Sizes the cells of the grid on the same node so that its fixed number of columns fills the width, or its rows the height.
/// </summary>
public abstract class GridAdjuster : Component
{
    public enum Axis
    {
        X,
        Y,
    }

    public Axis expand { get; set; }

    protected abstract IAdjustableGrid? GetGridReference();
    protected abstract void UpdateCellSize(IAdjustableGrid grid);

    protected override void OnCreate() => Adjust();

    protected override void OnStart() => Adjust();

    protected override void OnResize() => Adjust();

    private void Adjust()
    {
        if (Enabled && GetGridReference() is { constraintCount: > 0 } grid)
            UpdateCellSize(grid);
    }

    protected static int PaddingAlong(Padding padding, Axis axis) =>
        axis == Axis.X ? padding.Left + padding.Right : padding.Top + padding.Bottom;

    protected sealed class PlainGrid(Grid grid) : IAdjustableGrid
    {
        public int constraintCount => grid.Columns > 0 ? grid.Columns : grid.Rows;
        public Vector2 spacing
        {
            get => grid.Spacing;
            set => grid.Spacing = value;
        }
        public Vector2 cellSize
        {
            get => grid.Cell;
            set => grid.Cell = value;
        }
        public Padding padding
        {
            get => grid.Padding;
            set => grid.Padding = value;
        }
    }
}

/// <summary>Scales the whole grid in proportion: cells, gaps and padding.</summary>
public abstract class AdjustGridCellSize : GridAdjuster
{
    private (int Count, Vector2 Cell, Vector2 Spacing, Padding Padding)? _authored;

    protected override void UpdateCellSize(IAdjustableGrid grid)
    {
        var (count, cell, spacing, padding) = _authored ??= (grid.constraintCount, grid.cellSize, grid.spacing, grid.padding);
        var axis = (int)expand;
        var factor = Node.Box.CurrentSize[axis] / (cell[axis] * count + spacing[axis] * (count - 1) + PaddingAlong(padding, expand));
        grid.spacing = spacing * factor;
        grid.padding = new(Scale(padding.Left), Scale(padding.Right), Scale(padding.Top), Scale(padding.Bottom));
        grid.cellSize = cell * factor;

        int Scale(int length) => (int)MathF.Floor(factor * length);
    }
}

public sealed class AdjustGridLayoutCellSize : AdjustGridCellSize
{
    protected override IAdjustableGrid? GetGridReference() => Node.Get<Grid>() is { } grid ? new PlainGrid(grid) : null;
}

public sealed class AdjustInfiniteGridLayoutCellSize : AdjustGridCellSize
{
    protected override IAdjustableGrid? GetGridReference() => Node.Get<InfiniteGridLayoutGroup>();
}

/// <summary>Sizes only the cells; gaps and padding stay. Kept for older templates.</summary>
public abstract class AdjustGridCellSize_Legacy : GridAdjuster
{
    public enum RatioMode
    {
        Free,
        Fixed,
    }

    /// <summary>Whether the other side of the cells follows <see cref="cellRatio"/> or stays the same.</summary>
    public RatioMode ratioMode { get; set; }

    /// <summary>The other side of a cell, as a share of the side that fills the grid.</summary>
    public float cellRatio { get; set; } = 1;

    protected override void UpdateCellSize(IAdjustableGrid grid)
    {
        var (axis, count, cell) = ((int)expand, grid.constraintCount, grid.cellSize);
        cell[axis] = (Node.Box.CurrentSize[axis] - PaddingAlong(grid.padding, expand) - grid.spacing[axis] * (count - 1)) / count;
        if (ratioMode == RatioMode.Fixed)
            cell[1 - axis] = cell[axis] * cellRatio;
        grid.cellSize = cell;
    }
}

public sealed class AdjustGridLayoutCellSize_Legacy : AdjustGridCellSize_Legacy
{
    protected override IAdjustableGrid? GetGridReference() => Node.Get<Grid>() is { } grid ? new PlainGrid(grid) : null;
}

public sealed class AdjustInfiniteGridLayoutCellSize_Legacy : AdjustGridCellSize_Legacy
{
    protected override IAdjustableGrid? GetGridReference() => Node.Get<InfiniteGridLayoutGroup>();
}
