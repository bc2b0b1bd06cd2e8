using System.Numerics;

namespace Engine;

/// <summary>A rectangle without rotation. y points up, and (X, Y) is the lower left corner.</summary>
public readonly record struct Area(float X, float Y, float Width, float Height)
{
    public float Right => X + Width;
    public float Top => Y + Height;
    public Vector2 Min => new(X, Y);
    public Vector2 Size => new(Width, Height);
    public Vector2 Center => new(X + Width / 2, Y + Height / 2);

    /// <summary>Points on the edges are inside.</summary>
    public bool Contains(Vector2 p) => p.X >= X && p.X <= Right && p.Y >= Y && p.Y <= Top;

    public bool Overlaps(Area o) => X <= o.Right && o.X <= Right && Y <= o.Top && o.Y <= Top;
}

/// <summary>
/// The layout rectangle of a node. It is placed by anchors, which are shares (0 to 1) of the parent's rectangle, and by
/// distances in units. A parent without a rectangle counts as a point.
/// </summary>
public sealed class NodeRect
{
    private readonly Node _node;
    private Vector2 _anchorMin = new(0.5f),
        _anchorMax = new(0.5f),
        _pivot = new(0.5f),
        _place,
        _grow = new(100, 100),
        _size;

    internal NodeRect(Node node)
    {
        _node = node;
        _size = ComputeSize();
        node.MarkMoved();
    }

    /// <summary>
    /// Lower left corner of the anchor box, as shares of the parent's rectangle. May be outside 0 to 1, for example for pages
    /// that slide in.
    /// </summary>
    public Vector2 AnchorMin
    {
        get => _anchorMin;
        set => Change(ref _anchorMin, value);
    }
    public Vector2 AnchorMax
    {
        get => _anchorMax;
        set => Change(ref _anchorMax, value);
    }

    /// <summary>Origin of the local coordinates, of scaling and of rotation, as shares of the node's own size.</summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set => Change(ref _pivot, value);
    }

    /// <summary>Distance from the anchor point to the pivot.</summary>
    public Vector2 Place
    {
        get => _place;
        set
        {
            if (_place == value)
                return;
            _place = value;
            _node.MarkMoved();
        }
    }

    /// <summary>The node's size minus the size of the anchor box.</summary>
    public Vector2 Grow
    {
        get => _grow;
        set => Change(ref _grow, value);
    }

    /// <summary>Distance from <see cref="AnchorMin"/> to the lower left corner.</summary>
    public Vector2 InsetMin
    {
        get => _place - _grow * _pivot;
        set => SetInsets(value, InsetMax);
    }

    /// <summary>Distance from <see cref="AnchorMax"/> to the upper right corner.</summary>
    public Vector2 InsetMax
    {
        get => _place + _grow * (Vector2.One - _pivot);
        set => SetInsets(InsetMin, value);
    }

    private void Change(ref Vector2 field, Vector2 value)
    {
        if (field == value)
            return;
        field = value;
        Refresh();
    }

    private void SetInsets(Vector2 min, Vector2 max)
    {
        _grow = max - min;
        _place = min + _grow * _pivot;
        Refresh();
    }

    /// <summary>The actual size. Reading it first finishes pending layouts of this node and its parents.</summary>
    public Vector2 Size
    {
        get
        {
            LayoutSystem.Settle(_node);
            return _size;
        }
        set => Grow = value - AnchorBox;
    }

    /// <summary>The size before any pending layout. For code that runs inside a layout.</summary>
    public Vector2 CurrentSize => _size;

    public float Width
    {
        get => Size.X;
        set => Size = new(value, _size.Y);
    }
    public float Height
    {
        get => Size.Y;
        set => Size = new(_size.X, value);
    }

    /// <summary>The rectangle in the node's own coordinates, with the pivot as origin.</summary>
    public Area Area
    {
        get
        {
            var size = Size;
            return new(-size.X * _pivot.X, -size.Y * _pivot.Y, size.X, size.Y);
        }
    }

    /// <summary>The corners in world coordinates: lower left, upper left, upper right, lower right.</summary>
    public Vector2[] Corners
    {
        get
        {
            var a = Area;
            return
            [
                _node.ToWorld(a.Min),
                _node.ToWorld(new(a.X, a.Top)),
                _node.ToWorld(new(a.Right, a.Top)),
                _node.ToWorld(new(a.Right, a.Y)),
            ];
        }
    }

    internal void CopyFrom(NodeRect other)
    {
        (_anchorMin, _anchorMax, _pivot) = (other._anchorMin, other._anchorMax, other._pivot);
        (_place, _grow) = (other._place, other._grow);
        Refresh();
    }

    /// <summary>Fills the parent, with this distance to all its sides.</summary>
    public NodeRect Stretch(float inset = 0)
    {
        _anchorMin = Vector2.Zero;
        _anchorMax = Vector2.One;
        _grow = new(-2 * inset);
        _place = (_pivot - new Vector2(0.5f)) * _grow;
        Refresh();
        return this;
    }

    /// <summary>
    /// Pins the node to one point of the parent by setting both anchors (and the pivot): Pin(0, 1) is the upper left corner.
    /// </summary>
    public NodeRect Pin(float x, float y, bool pivotToo = true)
    {
        _anchorMin = _anchorMax = new(x, y);
        if (pivotToo)
            _pivot = new(x, y);
        Refresh();
        return this;
    }

    private Vector2 AnchorBox => ParentSize * (_anchorMax - _anchorMin);
    private Vector2 ParentSize => _node.Parent?.Rect?._size ?? Vector2.Zero;

    private Vector2 ComputeSize() => AnchorBox + _grow;

    internal Vector2 LocalPosition
    {
        get => AnchorPoint + _place;
        set => Place = value - AnchorPoint;
    }

    private Vector2 AnchorPoint
    {
        get
        {
            var parent = _node.Parent?.Rect;
            if (parent == null)
                return Vector2.Zero;
            var share = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
            return (share - parent._pivot) * parent._size;
        }
    }

    /// <summary>Recomputes position and size. A new size is passed on to the children.</summary>
    internal void Refresh(bool fromAbove = false)
    {
        _node.MarkMoved();
        var size = ComputeSize();
        if (size == _size)
            return;
        var heightOnly = size.X == _size.X;
        _size = size;
        LayoutSystem.Resized(_node, fromAbove, heightOnly);
        for (var i = 0; i < _node.Components.Count; i++)
            _node.Components[i].CallResize();
        for (var i = 0; i < _node.Children.Count; i++)
            _node.Children[i].Rect?.Refresh(fromAbove: true);
    }

    /// <summary>Sets all values for a layout. Unlike the properties, it does not start the layouts of the parents again.</summary>
    public void SetByLayout(Vector2 anchorMin, Vector2 anchorMax, Vector2 place, Vector2 grow)
    {
        if (anchorMin == _anchorMin && anchorMax == _anchorMax && place == _place && grow == _grow)
            return;
        (_anchorMin, _anchorMax, _place, _grow) = (anchorMin, anchorMax, place, grow);
        Refresh(fromAbove: true);
    }

    /// <summary>Sets the size along one axis (0 for x, 1 for y) for a fitter.</summary>
    internal void SetSizeByLayout(int axis, float size)
    {
        var grow = _grow;
        grow[axis] = size - AnchorBox[axis];
        SetByLayout(_anchorMin, _anchorMax, _place, grow);
    }
}
