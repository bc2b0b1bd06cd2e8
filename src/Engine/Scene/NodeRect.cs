using System.Numerics;

namespace Engine;

/// <summary>An upright rectangle; y points up, (X, Y) is the lower left corner.</summary>
public readonly record struct Area(float X, float Y, float Width, float Height)
{
    public float Right => X + Width;
    public float Top => Y + Height;
    public Vector2 Min => new(X, Y);
    public Vector2 Size => new(Width, Height);
    public Vector2 Center => new(X + Width / 2, Y + Height / 2);

    /// <summary>Touching edges count as inside.</summary>
    public bool Contains(Vector2 p) => p.X >= X && p.X <= Right && p.Y >= Y && p.Y <= Top;

    public bool Overlaps(Area o) => X <= o.Right && o.X <= Right && Y <= o.Top && o.Y <= Top;
}

/// <summary>
/// The layout rectangle of a node, placed by shares of the parent's rectangle (anchors) and distances in units.
/// A parent without a rectangle counts as a point.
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

    /// <summary>Shares of the parent's rectangle; may lie outside 0..1 and are tweened.</summary>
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

    /// <summary>Origin of the local coordinates, of scale and rotation, as a share of the own size.</summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set => Change(ref _pivot, value);
    }

    /// <summary>The pivot's distance from the anchor point.</summary>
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

    /// <summary>Size minus the size of the anchor box.</summary>
    public Vector2 Grow
    {
        get => _grow;
        set => Change(ref _grow, value);
    }

    /// <summary>Lower left corner minus its anchor.</summary>
    public Vector2 InsetMin
    {
        get => _place - _grow * _pivot;
        set => SetInsets(value, InsetMax);
    }

    /// <summary>Upper right corner minus its anchor.</summary>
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

    /// <summary>The resulting size, after any layout still pending above or here.</summary>
    public Vector2 Size
    {
        get
        {
            LayoutSystem.Settle(_node);
            return _size;
        }
        set => Grow = value - AnchorBox;
    }

    /// <summary>The size as it stands, without running a pending layout: for layout code itself.</summary>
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

    /// <summary>The rectangle in own coordinates (the pivot is the origin).</summary>
    public Area Area
    {
        get
        {
            var size = Size;
            return new(-size.X * _pivot.X, -size.Y * _pivot.Y, size.X, size.Y);
        }
    }

    /// <summary>Corners in the world: lower left, upper left, upper right, lower right.</summary>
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

    /// <summary>Fills the parent: anchors (0,0)-(1,1) with the given distance kept on all sides.</summary>
    public NodeRect Stretch(float inset = 0)
    {
        _anchorMin = Vector2.Zero;
        _anchorMax = Vector2.One;
        _grow = new(-2 * inset);
        _place = (_pivot - new Vector2(0.5f)) * _grow;
        Refresh();
        return this;
    }

    /// <summary>Sets both anchors (and the pivot) to one share of the parent: Pin(0, 1) is the upper left corner.</summary>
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

    /// <summary>Works out place and size again; a changed size goes on to the children.</summary>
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

    /// <summary>Sets everything on behalf of a layout: no reason for the groups above to start again.</summary>
    public void SetByLayout(Vector2 anchorMin, Vector2 anchorMax, Vector2 place, Vector2 grow)
    {
        if (anchorMin == _anchorMin && anchorMax == _anchorMax && place == _place && grow == _grow)
            return;
        (_anchorMin, _anchorMax, _place, _grow) = (anchorMin, anchorMax, place, grow);
        Refresh(fromAbove: true);
    }

    /// <summary>The own size along one axis, set by a fitter.</summary>
    internal void SetSizeByLayout(int axis, float size)
    {
        var grow = _grow;
        grow[axis] = size - AnchorBox[axis];
        SetByLayout(_anchorMin, _anchorMax, _place, grow);
    }
}
