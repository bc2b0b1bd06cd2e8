/*
 * Sizes a node by its content or by a fixed ratio. FitContent only marks its node dirty;
 * LayoutSystem then calls its Arrange for the width and later for the height, each time before a
 * group on the node places its children. FitAspect is no layout controller: it sets the box at
 * once when a property changes or a hook runs.
 */
namespace Engine;

/// <summary>Resizes the node to the preferred size of its content.</summary>
public sealed class FitContent : Component, ILayoutController
{
    private bool _width,
        _height = true;

    public bool Width
    {
        get => _width;
        set => Set(ref _width, value);
    }
    public bool Height
    {
        get => _height;
        set => Set(ref _height, value);
    }

    private void Set(ref bool field, bool value)
    {
        field = value;
        // Without a node there is nothing to mark yet; Attached does it later.
        if (Node != null)
            LayoutSystem.MarkDirty(Node);
    }

    protected internal override void Attached() => LayoutSystem.MarkDirty(Node);

    protected override void OnShow() => LayoutSystem.MarkDirty(Node);

    void ILayoutController.Arrange(int axis)
    {
        if ((axis == 0 ? _width : _height) && Node.Get<IPreferSize>() is { } wishes)
            Node.Box.SetSizeByLayout(axis, wishes.Preferred(axis));
    }
}

public enum AspectMode
{
    FitInside,
    Cover,
    WidthLeads,
    HeightLeads,
}

/// <summary>Keeps the node's ratio of width to height.</summary>
public sealed class FitAspect : Component
{
    private float _ratio = 1;
    private AspectMode _mode;
    private bool _applying;

    public float Ratio
    {
        get => _ratio;
        set
        {
            if (_ratio != value)
            {
                _ratio = value;
                Apply();
            }
        }
    }
    public AspectMode Mode
    {
        get => _mode;
        set
        {
            if (_mode != value)
            {
                _mode = value;
                Apply();
            }
        }
    }

    protected override void OnShow() => Apply();

    protected override void OnResize() => Apply();

    protected override void OnReparent() => Apply();

    private void Apply()
    {
        // Values set while hidden take effect through OnShow. The flag stops recursion, because
        // setting the size runs OnResize, which calls this again.
        if (!ActiveAndEnabled || _ratio <= 0 || _applying)
            return;
        _applying = true;
        var box = Node.Box;
        var size = box.Size;
        if (_mode == AspectMode.WidthLeads)
        {
            box.Size = new(size.X, size.X / _ratio);
        }
        else if (_mode == AspectMode.HeightLeads)
        {
            box.Size = new(size.Y * _ratio, size.Y);
        }
        else if (Node.Parent?.Rect is { } parent)
        {
            // Stretched over the parent, the node gets OnResize when the parent changes its size.
            box.Stretch();
            var room = parent.Size;
            // In a 200 x 100 parent with ratio 1, the full width would need height 200, so
            // FitInside gives 100 x 100 and Cover 200 x 200.
            var byWidth = room.X / _ratio <= room.Y == (_mode == AspectMode.FitInside);
            box.Size = byWidth ? new(room.X, room.X / _ratio) : new(room.Y * _ratio, room.Y);
            // Keeps the node centred for any pivot; at pivot 0.5 the offset is zero.
            box.Place = (box.Pivot - new System.Numerics.Vector2(0.5f)) * box.Grow;
        }
        _applying = false;
    }
}
