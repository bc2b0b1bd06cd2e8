/*
 * Multiplies the cells, gaps and padding of the Grid or InfiniteGridLayoutGroup on its node by one
 * factor, on creation and on resize. The first update that finds a layout keeps its values in
 * _authored; later ones scale from that copy, so factors don't build up.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// Scales the grid beside it, cells, gaps and padding alike, so that its fixed number of columns fills the width (or its
/// rows the height).
/// </summary>
public sealed class AdjustGridCellSize : Component
{
    public enum Axis { X, Y }

    private (int Count, Vector2 Cell, Vector2 Spacing, Padding Padding)? _authored;

    public Axis expand { get; set; }

    protected override void OnCreate() => UpdateCellSize();
    protected override void OnResize() => UpdateCellSize();

    private void UpdateCellSize()
    {
        var (grid, infinite) = (Node.Get<Grid>(), Node.Get<InfiniteGridLayoutGroup>());
        if (!Enabled || (grid == null && infinite == null)) return;
        _authored ??= grid != null
            ? (expand == Axis.X ? grid.Columns : grid.Rows, grid.Cell, grid.Spacing, grid.Padding)
            : (infinite!.constraintCount, infinite.cellSize, infinite.spacing, infinite.padding);
        var (count, cell, spacing, padding) = _authored.Value;
        if (count <= 0) return;
        var axis = (int)expand;
        var around = expand == Axis.X ? padding.Left + padding.Right : padding.Top + padding.Bottom;
        // Available size divided by the unscaled size of all columns or rows. Three cells of 100,
        // gaps of 10 and a total padding of 20 need 340, so a width of 680 gives a factor of 2.
        var factor = Node.Box.CurrentSize[axis] / (cell[axis] * count + spacing[axis] * (count - 1) + around);
        var scaled = new Padding(Scale(padding.Left), Scale(padding.Right), Scale(padding.Top), Scale(padding.Bottom));
        if (grid != null) (grid.Spacing, grid.Padding, grid.Cell) = (spacing * factor, scaled, cell * factor);
        else (infinite!.spacing, infinite.padding, infinite.cellSize) = (spacing * factor, scaled, cell * factor);

        int Scale(int length) => (int)MathF.Floor(factor * length);
    }
}
