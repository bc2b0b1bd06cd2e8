using System.Numerics;

namespace Engine;

/// <summary>Alignment of the children in the free space, row by row from the upper left.</summary>
public enum Corner
{
    UpperLeft,
    Upper,
    UpperRight,
    Left,
    Middle,
    Right,
    LowerLeft,
    Lower,
    LowerRight,
}

public readonly record struct Padding(int Left, int Right, int Top, int Bottom)
{
    public static implicit operator Padding(int all) => new(all, all, all, all);

    internal int Before(int axis) => axis == 0 ? Left : Top;

    internal int Both(int axis) => axis == 0 ? Left + Right : Top + Bottom;
}

/// <summary>
/// Places the children of its node when one is added, removed or resized, when its own size changes, or on request. Between
/// these moments children may be moved freely.
/// </summary>
public abstract class LayoutGroup : Component, ILayoutController, IPreferSize
{
    // Cached until the next change, because nested groups ask for it many times.
    private float? _width,
        _height;
    private bool _placeX = true,
        _placeY = true;

    /// <summary>The children that are laid out, updated by <see cref="Collect"/>.</summary>
    protected List<Node> Members { get; } = [];

    public Padding Padding
    {
        get;
        set => Change(ref field, value);
    }
    public Corner Align
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>The size that the children need. Correct at any time, also before the first layout.</summary>
    public float Preferred(int axis)
    {
        LayoutSystem.Settle(Node);
        if ((axis == 0 ? _width : _height) is { } known)
            return known;
        Collect();
        var size = Measure(axis);
        if (axis == 0)
            _width = size;
        else
            _height = size;
        return size;
    }

    /// <summary>Computes the preferred size of the members, including padding.</summary>
    protected abstract float Measure(int axis);

    /// <summary>Places all members along one axis (0 for x, 1 for y).</summary>
    protected abstract void Arrange(int axis);

    /// <summary>Sets a field that affects the layout.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Changed();
    }

    protected void Changed()
    {
        if (Node != null)
            LayoutSystem.MarkDirty(Node);
    }

    protected internal override void Attached() => Changed();

    protected override void OnShow() => Changed();

    void ILayoutController.Arrange(int axis) => ArrangeChildren(axis);

    internal void ArrangeChildren(int axis)
    {
        // The heights depend on the widths that are set now. Changes that hooks make in the meantime are handled in the next
        // round.
        if (axis == 0)
            _placeX = false;
        _placeY = axis == 0;
        if (!Enabled)
            return;
        Collect();
        Arrange(axis);
    }

    internal void ForgetHeight() => _height = null;

    internal bool IsDirty(int axis) => axis == 0 ? _placeX : _placeY;

    internal void Invalidate(bool heightOnly = false)
    {
        _placeY = true;
        _height = null;
        if (heightOnly)
            return;
        _placeX = true;
        _width = null;
    }

    /// <summary>Share of the free space before the children: 0, 0.5 or 1.</summary>
    protected float Spare(int axis) => (axis == 0 ? (int)Align % 3 : (int)Align / 3) / 2f;

    protected void Collect()
    {
        Members.Clear();
        for (var i = 0; i < Node.Children.Count; i++)
        {
            var child = Node.Children[i];
            if (child.On && child.Exists() && LayoutElement.Of(child) is not { Ignore: true })
                Members.Add(child);
        }
    }

    protected float Size(int axis) => Node.Box.CurrentSize[axis];

    /// <summary>Sets a child's size and its distance from the upper left corner.</summary>
    protected static void Put(Node child, int axis, float start, float size)
    {
        var box = child.Box;
        if (axis == 0)
        {
            box.SetByLayout(
                new(0, box.AnchorMin.Y),
                new(0, box.AnchorMax.Y),
                new(start + size * box.Pivot.X, box.Place.Y),
                new(size, box.Grow.Y)
            );
        }
        else
        {
            box.SetByLayout(
                new(box.AnchorMin.X, 1),
                new(box.AnchorMax.X, 1),
                new(box.Place.X, -start - size * (1 - box.Pivot.Y)),
                new(box.Grow.X, size)
            );
        }
    }
}

/// <summary>Places children in a row or a column.</summary>
public abstract class LineGroup(int main) : LayoutGroup
{
    /// <summary>Space between the children. May be negative.</summary>
    public float Spacing
    {
        get;
        set => Change(ref field, value);
    }
    public bool Reversed
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Whether children fill the group across its direction.</summary>
    public bool Stretch
    {
        get;
        set => Change(ref field, value);
    }

    protected override float Measure(int axis)
    {
        var total = 0f;
        for (var i = 0; i < Members.Count; i++)
        {
            var size = LayoutSystem.Preferred(Members[i], axis);
            total = axis == main ? total + size : MathF.Max(total, size);
        }
        if (axis == main && Members.Count > 1)
            total += Spacing * (Members.Count - 1);
        return total + Padding.Both(axis);
    }

    protected override void Arrange(int axis)
    {
        var room = Size(axis) - Padding.Both(axis);
        if (axis == main)
            ArrangeAlong(axis, room);
        else
            ArrangeAcross(axis, room);
    }

    private void ArrangeAcross(int axis, float room)
    {
        for (var i = 0; i < Members.Count; i++)
        {
            var child = Members[i];
            var size = LayoutSystem.Preferred(child, axis);
            var element = LayoutElement.Of(child);
            // Text and nested groups shrink to the available space. Things of fixed size keep their size.
            if (Stretch || element?.Flexible(axis) > 0)
                size = MathF.Max(room, element?.Min(axis) ?? 0);
            else if (size > room && child.Get<IPreferSize>() != null && !(element?.Preferred(axis) >= 0))
                size = MathF.Max(room, element?.Min(axis) ?? 0);
            Put(child, axis, Padding.Before(axis) + (room - size) * Spare(axis), size);
        }
    }

    private void ArrangeAlong(int axis, float room)
    {
        float used = Spacing * Math.Max(0, Members.Count - 1),
            flexible = 0,
            yielding = 0;
        for (var i = 0; i < Members.Count; i++)
        {
            var size = LayoutSystem.Preferred(Members[i], axis);
            used += size;
            flexible += LayoutElement.Of(Members[i])?.Flexible(axis) ?? 0;
            if (LayoutSystem.Yields(Members[i], axis))
                yielding += size - Floor(Members[i], axis);
        }
        var left = room - used;
        var shrink = left < 0 && yielding > 0 ? MathF.Min(1, -left / yielding) : 0;
        var filled = left > 0 && flexible > 0;
        var at = Padding.Before(axis) + (filled ? 0 : (left + shrink * yielding) * Spare(axis));
        for (var i = 0; i < Members.Count; i++)
        {
            var child = Members[Reversed ? Members.Count - 1 - i : i];
            var size = LayoutSystem.Preferred(child, axis);
            if (filled)
                size += left * (LayoutElement.Of(child)?.Flexible(axis) ?? 0) / flexible;
            else if (shrink > 0 && LayoutSystem.Yields(child, axis))
                size -= shrink * (size - Floor(child, axis));
            Put(child, axis, at, size);
            at += size + Spacing;
        }
    }

    private static float Floor(Node child, int axis) => MathF.Max(0, LayoutElement.Of(child)?.Min(axis) ?? 0);
}

public sealed class Row() : LineGroup(0);

public sealed class Column() : LineGroup(1);

/// <summary>Equal cells in rows and columns.</summary>
public sealed class Grid : LayoutGroup
{
    public Vector2 Cell
    {
        get;
        set => Change(ref field, value);
    } = new(100);
    public Vector2 Spacing
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>
    /// Fixed number of columns. 0 derives it from <see cref="Rows"/>, or from the available space when that is 0 too.
    /// </summary>
    public int Columns
    {
        get;
        set => Change(ref field, value);
    }
    public int Rows
    {
        get;
        set => Change(ref field, value);
    }
    public bool BottomUp
    {
        get;
        set => Change(ref field, value);
    }
    public bool RightToLeft
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Whether an incomplete last row is centred. Only for grids that are filled row by row.</summary>
    public bool CentreLastRow
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Fills column by column instead of row by row.</summary>
    public bool ColumnsFirst
    {
        get;
        set => Change(ref field, value);
    }

    private (int Columns, int Rows) Count()
    {
        var count = Members.Count;
        if (Columns > 0)
            return (Columns, Lines(count, Columns));
        if (Rows > 0)
            return (Lines(count, Rows), Rows);
        var fitting = Fitting(ColumnsFirst ? 1 : 0);
        return ColumnsFirst ? (Lines(count, fitting), fitting) : (fitting, Lines(count, fitting));
    }

    // The number of columns depends on the height here, so the widths must be computed again.
    protected override void OnResize()
    {
        if (ColumnsFirst && Columns <= 0 && Rows <= 0)
            Changed();
    }

    private static int Lines(int count, int each) => (count + each - 1) / each;

    private int Fitting(int axis) =>
        Math.Max(1, (int)((Size(axis) - Padding.Both(axis) + Spacing[axis] + 0.001f) / MathF.Max(1, Cell[axis] + Spacing[axis])));

    protected override float Measure(int axis)
    {
        var (columns, rows) = Count();
        return Extent(axis == 0 ? columns : rows, axis) + Padding.Both(axis);
    }

    private float Extent(int count, int axis) => count <= 0 ? 0 : count * Cell[axis] + (count - 1) * Spacing[axis];

    protected override void Arrange(int axis)
    {
        var (columns, rows) = Count();
        // With fewer children than cells in a line, align only the used cells.
        if (ColumnsFirst)
            columns = Lines(Members.Count, rows = Math.Clamp(Members.Count, 1, Math.Max(1, rows)));
        else
            rows = Lines(Members.Count, columns = Math.Clamp(Members.Count, 1, Math.Max(1, columns)));
        var start = Padding.Before(axis) + (Size(axis) - Padding.Both(axis) - Extent(axis == 0 ? columns : rows, axis)) * Spare(axis);
        var step = Cell[axis] + Spacing[axis];
        var inset = CentreLastRow && !ColumnsFirst && axis == 0 ? (columns * rows - Members.Count) * step / 2 : 0;
        if (RightToLeft)
            inset = -inset;
        for (var i = 0; i < Members.Count; i++)
        {
            var column = ColumnsFirst ? i / rows : i % columns;
            var row = ColumnsFirst ? i % rows : i / columns;
            if (RightToLeft)
                column = columns - 1 - column;
            var isLast = row == rows - 1;
            if (BottomUp)
                row = rows - 1 - row;
            Put(Members[i], axis, start + (axis == 0 ? column : row) * step + (isLast ? inset : 0), Cell[axis]);
        }
    }
}
