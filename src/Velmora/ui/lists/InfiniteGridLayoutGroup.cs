using System.Numerics;

namespace Velmora;

/// <summary>Records in equal cells.</summary>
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

    // An exact fit must not be lost to rounding.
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

    /// <summary>Cells that wrap into two rows at most are as high as this, if that is more: so that few fill their place too.</summary>
    public float HeightOfFew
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

    private Vector2 Cell =>
        constraint != Constraint.FixedRowCount
        && HeightOfFew > cellSize.Y
        && LinesFor(constraint == Constraint.Flexible ? Fitting(0) : constraintCount) <= 2
            ? cellSize with
            {
                Y = HeightOfFew,
            }
            : cellSize;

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
            min = preferred = constraintCount;
        else if (constraint != Constraint.Flexible)
            min = preferred = LinesFor(constraintCount);
        else if (axis == 0)
            (min, preferred) = (1, (int)MathF.Ceiling(MathF.Sqrt(ChildElements.Count)));
        else
            min = preferred = LinesFor(cellSize.X + spacing.X > 0 ? Fitting(0) : 1);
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
            Constraint.FixedColumnCount => (constraintCount, LinesFor(constraintCount)),
            Constraint.FixedRowCount => (LinesFor(constraintCount), constraintCount),
            _ => (Fitting(0), Fitting(1)),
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
            SetChildAlongAxis(ChildElements[i], 0, start.X + step.X * column, cell.X);
            SetChildAlongAxis(ChildElements[i], 1, start.Y + step.Y * row, cell.Y);
        }
    }
}
