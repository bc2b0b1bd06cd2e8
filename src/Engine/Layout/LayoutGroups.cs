using System.Numerics;

namespace Engine;

/// <summary>Sizes that a node asks of the group it stands in; below 0 means "not said".</summary>
public sealed class LayoutElement : Component
{
    private float _minWidth = -1, _minHeight = -1, _width = -1, _height = -1, _flexWidth, _flexHeight;
    private bool _ignore;

    public float MinWidth { get => _minWidth; set => Set(ref _minWidth, value); }
    public float MinHeight { get => _minHeight; set => Set(ref _minHeight, value); }
    public float PreferredWidth { get => _width; set => Set(ref _width, value); }
    public float PreferredHeight { get => _height; set => Set(ref _height, value); }
    /// <summary>Share of the room that is left over.</summary>
    public float FlexibleWidth { get => _flexWidth; set => Set(ref _flexWidth, value); }
    public float FlexibleHeight { get => _flexHeight; set => Set(ref _flexHeight, value); }

    /// <summary>Stands in the group's node without being laid out.</summary>
    public bool Ignore
    {
        get => _ignore;
        set
        {
            _ignore = value;
            LayoutSystem.MarkDirty(Node);
        }
    }

    internal float Min(int axis) => axis == 0 ? _minWidth : _minHeight;
    internal float Flexible(int axis) => axis == 0 ? _flexWidth : _flexHeight;

    private void Set(ref float field, float value)
    {
        if (field == value) return;
        field = value;
        LayoutSystem.MarkDirty(Node);
    }
}

/// <summary>Where children stand in the room that is left, row by row from the upper left.</summary>
public enum Corner { UpperLeft, Upper, UpperRight, Left, Middle, Right, LowerLeft, Lower, LowerRight }

public readonly record struct Padding(int Left, int Right, int Top, int Bottom)
{
    public static implicit operator Padding(int all) => new(all, all, all, all);
    internal int Before(int axis) => axis == 0 ? Left : Top;
    internal int Both(int axis) => axis == 0 ? Left + Right : Top + Bottom;
}

public abstract class LayoutGroup : Component, ILayoutController, IPreferSize
{
    private Padding _padding;
    private Corner _align;
    protected readonly List<Node> Members = [];

    public Padding Padding { get => _padding; set { if (_padding != value) { _padding = value; Changed(); } } }
    public Corner Align { get => _align; set { if (_align != value) { _align = value; Changed(); } } }

    protected void Changed()
    {
        if (Node != null) LayoutSystem.MarkDirty(Node);
    }

    protected internal override void Attached() => Changed();

    /// <summary>Share of the spare room before the children: 0, 0.5 or 1.</summary>
    protected float Spare(int axis) => (axis == 0 ? (int)_align % 3 : (int)_align / 3) / 2f;

    protected void Collect()
    {
        Members.Clear();
        for (var i = 0; i < Node.Children.Count; i++)
        {
            var child = Node.Children[i];
            if (child.On && child.Exists() && child.Get<LayoutElement>() is not { Ignore: true }) Members.Add(child);
        }
    }

    public abstract float Preferred(int axis);
    protected abstract void Arrange(int axis);

    void ILayoutController.Arrange(int axis)
    {
        if (!Enabled) return;
        Collect();
        Arrange(axis);
    }

    protected float Size(int axis) => axis == 0 ? Node.Box.CurrentSize.X : Node.Box.CurrentSize.Y;

    /// <summary>Puts a child at a distance from the upper left corner, at a size.</summary>
    protected static void Put(Node child, int axis, float start, float size)
    {
        var box = child.Box;
        LayoutSystem.Placing = true;
        try
        {
            if (axis == 0)
            {
                box.SetByLayout(new(0, box.AnchorMin.Y), new(0, box.AnchorMax.Y), new(start + size * box.Pivot.X, box.Place.Y), new(size, box.Grow.Y));
            }
            else
            {
                box.SetByLayout(new(box.AnchorMin.X, 1), new(box.AnchorMax.X, 1), new(box.Place.X, -start - size * (1 - box.Pivot.Y)), new(box.Grow.X, size));
            }
        }
        finally { LayoutSystem.Placing = false; }
    }
}

/// <summary>Children side by side or under each other.</summary>
public abstract class LineGroup(int main) : LayoutGroup
{
    private float _spacing;
    private bool _reversed, _stretch;

    /// <summary>Room between the children; may be negative.</summary>
    public float Spacing { get => _spacing; set { if (_spacing != value) { _spacing = value; Changed(); } } }
    public bool Reversed { get => _reversed; set { if (_reversed != value) { _reversed = value; Changed(); } } }

    /// <summary>Children fill the group across its direction.</summary>
    public bool Stretch { get => _stretch; set { if (_stretch != value) { _stretch = value; Changed(); } } }

    public override float Preferred(int axis)
    {
        Collect();
        var total = 0f;
        foreach (var child in Members)
        {
            var size = MathF.Max(LayoutSystem.Preferred(child, axis), child.Get<LayoutElement>()?.Min(axis) ?? 0);
            total = axis == main ? total + size : MathF.Max(total, size);
        }
        if (axis == main && Members.Count > 1) total += _spacing * (Members.Count - 1);
        return total + Padding.Both(axis);
    }

    protected override void Arrange(int axis)
    {
        var room = Size(axis) - Padding.Both(axis);
        if (axis != main)
        {
            foreach (var child in Members)
            {
                var wide = _stretch || child.Get<LayoutElement>() is { } e && e.Flexible(axis) > 0;
                var size = wide ? room : LayoutSystem.Preferred(child, axis);
                Put(child, axis, Padding.Before(axis) + (room - size) * Spare(axis), size);
            }
            return;
        }
        var used = _spacing * Math.Max(0, Members.Count - 1);
        var flexible = 0f;
        foreach (var child in Members)
        {
            used += MathF.Max(LayoutSystem.Preferred(child, axis), child.Get<LayoutElement>()?.Min(axis) ?? 0);
            flexible += child.Get<LayoutElement>()?.Flexible(axis) ?? 0;
        }
        var left = room - used;
        var at = Padding.Before(axis) + (flexible > 0 ? 0 : left * Spare(axis));
        for (var i = 0; i < Members.Count; i++)
        {
            var child = Members[_reversed ? Members.Count - 1 - i : i];
            var element = child.Get<LayoutElement>();
            var size = MathF.Max(LayoutSystem.Preferred(child, axis), element?.Min(axis) ?? 0);
            if (flexible > 0 && element != null)
                size = MathF.Max(MathF.Max(0, element.Min(axis)), size + left * element.Flexible(axis) / flexible);
            Put(child, axis, at, size);
            at += size + _spacing;
        }
    }
}

public sealed class Row() : LineGroup(0);

public sealed class Column() : LineGroup(1);

/// <summary>Equal cells in rows.</summary>
public sealed class Grid : LayoutGroup
{
    private Vector2 _cell = new(100), _spacing;
    private int _columns, _rows;
    private bool _bottomUp, _rightToLeft, _columnsFirst;

    public Vector2 Cell { get => _cell; set { if (_cell != value) { _cell = value; Changed(); } } }
    public Vector2 Spacing { get => _spacing; set { if (_spacing != value) { _spacing = value; Changed(); } } }

    /// <summary>Fixed number of columns; 0 leaves it to the rows or the width.</summary>
    public int Columns { get => _columns; set { if (_columns != value) { _columns = value; Changed(); } } }
    public int Rows { get => _rows; set { if (_rows != value) { _rows = value; Changed(); } } }
    public bool BottomUp { get => _bottomUp; set { if (_bottomUp != value) { _bottomUp = value; Changed(); } } }
    public bool RightToLeft { get => _rightToLeft; set { if (_rightToLeft != value) { _rightToLeft = value; Changed(); } } }

    /// <summary>Fills column by column.</summary>
    public bool ColumnsFirst { get => _columnsFirst; set { if (_columnsFirst != value) { _columnsFirst = value; Changed(); } } }

    private (int Columns, int Rows) Count(int members)
    {
        if (_columns > 0) return (_columns, (members + _columns - 1) / _columns);
        if (_rows > 0) return ((members + _rows - 1) / _rows, _rows);
        var fitting = Math.Max(1, (int)((Size(0) - Padding.Both(0) + _spacing.X + 0.001f) / MathF.Max(1, _cell.X + _spacing.X)));
        return (fitting, (members + fitting - 1) / fitting);
    }

    public override float Preferred(int axis)
    {
        Collect();
        var (columns, rows) = Count(Members.Count);
        return axis == 0 ? Extent(columns, _cell.X, _spacing.X) + Padding.Both(0) : Extent(rows, _cell.Y, _spacing.Y) + Padding.Both(1);
    }

    private static float Extent(int count, float cell, float spacing) => count <= 0 ? 0 : count * cell + (count - 1) * spacing;

    protected override void Arrange(int axis)
    {
        var (columns, rows) = Count(Members.Count);
        var across = Math.Min(columns, Math.Max(1, Members.Count));
        var wide = Extent(axis == 0 ? across : rows, axis == 0 ? _cell.X : _cell.Y, axis == 0 ? _spacing.X : _spacing.Y);
        var start = Padding.Before(axis) + (Size(axis) - Padding.Both(axis) - wide) * Spare(axis);
        for (var i = 0; i < Members.Count; i++)
        {
            var column = _columnsFirst ? i / Math.Max(1, rows) : i % columns;
            var row = _columnsFirst ? i % Math.Max(1, rows) : i / columns;
            if (_rightToLeft) column = across - 1 - column;
            if (_bottomUp) row = rows - 1 - row;
            if (axis == 0) Put(Members[i], 0, start + column * (_cell.X + _spacing.X), _cell.X);
            else Put(Members[i], 1, start + row * (_cell.Y + _spacing.Y), _cell.Y);
        }
    }
}

/// <summary>Gives the node the size that its own content prefers.</summary>
public sealed class FitContent : Component, ILayoutController
{
    public bool Width { get; set; }
    public bool Height { get; set; } = true;

    protected internal override void Attached() => LayoutSystem.MarkDirty(Node);

    void ILayoutController.Arrange(int axis)
    {
        if (!Enabled || !(axis == 0 ? Width : Height) || Node.Get<IPreferSize>() is not { } wishes) return;
        var size = wishes.Preferred(axis);
        LayoutSystem.Placing = true;
        try { Node.Box.Size = axis == 0 ? new(size, Node.Box.CurrentSize.Y) : new(Node.Box.CurrentSize.X, size); }
        finally { LayoutSystem.Placing = false; }
    }
}

public enum AspectMode { FitInside, Cover, WidthLeads, HeightLeads }

/// <summary>Keeps the node's width to height at a ratio.</summary>
public sealed class FitAspect : Component
{
    public float Ratio { get; set; } = 1;
    public AspectMode Mode { get; set; }

    protected override void OnShow() => Apply();
    protected override void OnResize() => Apply();

    public void Apply()
    {
        var box = Node.Box;
        var size = box.CurrentSize;
        if (Mode == AspectMode.WidthLeads) box.Size = new(size.X, size.X / Ratio);
        else if (Mode == AspectMode.HeightLeads) box.Size = new(size.Y * Ratio, size.Y);
        else if (Node.Parent?.Rect is { } parent)
        {
            var room = parent.CurrentSize;
            var byWidth = room.X / Ratio <= room.Y == (Mode == AspectMode.FitInside);
            box.Size = byWidth ? new(room.X, room.X / Ratio) : new(room.Y * Ratio, room.Y);
        }
    }
}
