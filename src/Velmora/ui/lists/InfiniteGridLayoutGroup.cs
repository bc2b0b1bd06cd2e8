using System.Numerics;

namespace Velmora;

/// <summary>Lays out records in equal cells.</summary>
public sealed class InfiniteGridLayoutGroup : InfiniteLayoutGroup, IAdjustableGrid
{
    public enum Corner
    {
        UpperLeft,
        UpperRight,
        LowerLeft,
        LowerRight,
    }

    public enum Constraint
    {
        Flexible,
        FixedColumnCount,
        FixedRowCount,
    }

    /// <summary>Maximum of height divided by width for enlarged cells. Higher ones would look empty.</summary>
    public const float Upright = 1.25f;

    // For rounding errors, when the cells fit exactly.
    private const float Tolerance = 0.001f;

    public Corner startCorner
    {
        get;
        set => SetProperty(ref field, value);
    }
    public Axis startAxis
    {
        get;
        set => SetProperty(ref field, value);
    }
    public Vector2 cellSize
    {
        get;
        set => SetProperty(ref field, value);
    } = new(100, 100);

    /// <summary>Minimum height of the cells when there are at most two rows, so that a few cells fill more of the page.</summary>
    public float HeightOfFew
    {
        get;
        set => SetProperty(ref field, value);
    }

    /// <summary>
    /// Avoids a last row with a single cell: uses one column more or fewer. If that doesn't help, the last cell fills its row.
    /// </summary>
    public bool FillsRows
    {
        get;
        set => SetProperty(ref field, value);
    }
    public Vector2 spacing
    {
        get;
        set => SetProperty(ref field, value);
    }
    public Constraint constraint
    {
        get;
        set => SetProperty(ref field, value);
    }
    public int constraintCount
    {
        get;
        set => SetProperty(ref field, Math.Max(1, value));
    } = 2;

    /// <summary>The number of columns, near the usual one, that leaves no single cell in the last row.</summary>
    public static int ColumnsFor(int cells, int usual)
    {
        var rows = (cells - 1) / usual + 1;
        // With two columns, another number would change the look of the list too much.
        if (usual <= 2 || rows == 1)
            return usual;
        // With few rows, each of them can give a cell to the last row.
        var other = rows < usual ? usual - 1 : usual + 1;
        return new[] { usual, other, usual - 1 }.FirstOrDefault(columns => cells % columns != 1, usual);
    }

    private int Usual => constraint == Constraint.Flexible ? Fitting(0) : constraintCount;

    private int Columns => FillsRows ? ColumnsFor(ChildElements.Count, Usual) : Usual;

    private Vector2 Cell
    {
        get
        {
            if (constraint == Constraint.FixedRowCount)
                return cellSize;
            var (cell, columns) = (cellSize, Columns);
            // Keep the width of the rows.
            if (columns != Usual)
                cell.X = Usual * (cell.X + spacing.X) / columns - spacing.X;
            if (LinesFor(columns) <= 2)
                cell.Y = MathF.Max(cell.Y, MathF.Min(HeightOfFew, cell.X * Upright));
            return cell;
        }
    }

    private int LinesFor(int each) => ChildElements.Count == 0 ? 0 : (ChildElements.Count - 1) / each + 1;

    private int Fitting(int axis)
    {
        var step = cellSize[axis] + spacing[axis];
        return step <= 0 ? int.MaxValue : Math.Max(1, (int)((Size(axis) - PaddingSum(axis) + spacing[axis] + Tolerance) / step));
    }

    protected override void Measure(int axis)
    {
        int min,
            preferred;
        var held = constraint == (axis == 0 ? Constraint.FixedColumnCount : Constraint.FixedRowCount);
        if (held)
            min = preferred = axis == 0 ? Columns : constraintCount;
        else if (constraint != Constraint.Flexible)
            min = preferred = LinesFor(axis == 0 ? constraintCount : Columns);
        else if (axis == 0)
            (min, preferred) = (1, (int)MathF.Ceiling(MathF.Sqrt(ChildElements.Count)));
        else
            min = preferred = LinesFor(cellSize.X + spacing.X > 0 ? Columns : 1);
        SetLayoutInputForAxis(Extent(min), Extent(preferred), -1, axis);

        float Extent(int cells) => PaddingSum(axis) + (Cell[axis] + spacing[axis]) * cells - spacing[axis];
    }

    protected override void Place(int axis)
    {
        var cell = Cell;
        if (axis == 0)
        {
            foreach (var child in ChildElements)
                child.sizeDelta = cell;
            return;
        }
        var count = ChildElements.Count;
        if (count == 0)
            return;
        var (columns, rows) = constraint switch
        {
            Constraint.FixedColumnCount => (Columns, LinesFor(Columns)),
            Constraint.FixedRowCount => (LinesFor(constraintCount), constraintCount),
            _ => (Columns, Fitting(1)),
        };
        var across = startAxis == Axis.Horizontal;
        var perLine = across ? columns : rows;
        var lines = LinesFor(perLine);
        var usedColumns = Math.Clamp(columns, 1, across ? count : lines);
        var usedRows = Math.Clamp(rows, 1, across ? lines : count);
        var step = cell + spacing;
        var start = new Vector2(GetStartOffset(0, usedColumns * step.X - spacing.X), GetStartOffset(1, usedRows * step.Y - spacing.Y));
        for (var i = 0; i < count; i++)
        {
            var (line, place) = Math.DivRem(i, perLine);
            var (column, row) = across ? (place, line) : (line, place);
            if (startCorner is Corner.UpperRight or Corner.LowerRight)
                column = usedColumns - 1 - column;
            if (startCorner is Corner.LowerLeft or Corner.LowerRight)
                row = usedRows - 1 - row;
            var isAlone = FillsRows && across && place == 0 && i == count - 1 && constraint != Constraint.FixedRowCount;
            var width = isAlone ? usedColumns * step.X - spacing.X : cell.X;
            SetChildAlongAxis(ChildElements[i], 0, start.X + step.X * column, width);
            SetChildAlongAxis(ChildElements[i], 1, start.Y + step.Y * row, cell.Y);
        }
    }
}
