namespace Engine;

/// <summary>Sizes that a node asks of the group it stands in; below 0 means "not said".</summary>
public sealed class LayoutElement : Component
{
    private float _minWidth = -1,
        _minHeight = -1,
        _width = -1,
        _height = -1,
        _flexWidth,
        _flexHeight;
    private bool _ignore;

    /// <summary>Said, the node may shrink down to it when the group is short of room.</summary>
    public float MinWidth
    {
        get => _minWidth;
        set => Set(ref _minWidth, value);
    }
    public float MinHeight
    {
        get => _minHeight;
        set => Set(ref _minHeight, value);
    }
    public float PreferredWidth
    {
        get => _width;
        set => Set(ref _width, value);
    }
    public float PreferredHeight
    {
        get => _height;
        set => Set(ref _height, value);
    }

    /// <summary>Share of the room that is left over.</summary>
    public float FlexibleWidth
    {
        get => _flexWidth;
        set => Set(ref _flexWidth, value);
    }
    public float FlexibleHeight
    {
        get => _flexHeight;
        set => Set(ref _flexHeight, value);
    }

    /// <summary>Stands in the group's node without being laid out.</summary>
    public bool Ignore
    {
        get => _ignore;
        set
        {
            if (_ignore == value)
                return;
            _ignore = value;
            MarkHolder();
        }
    }

    /// <summary>The node's element, when it has one that is switched on.</summary>
    internal static LayoutElement? Of(Node node) => node.Get<LayoutElement>() is { Enabled: true } element ? element : null;

    internal float Min(int axis) => axis == 0 ? _minWidth : _minHeight;

    internal float Preferred(int axis) => axis == 0 ? _width : _height;

    internal float Flexible(int axis) => axis == 0 ? _flexWidth : _flexHeight;

    protected internal override void Attached() => MarkHolder();

    protected override void OnShow() => MarkHolder();

    protected override void OnHide() => MarkHolder();

    // An ignored node no longer reaches its group by itself.
    private void MarkHolder()
    {
        if (Node?.Parent is { } above)
            LayoutSystem.ChildrenChanged(above);
    }

    private void Set(ref float field, float value)
    {
        if (field == value)
            return;
        field = value;
        if (!_ignore)
            MarkHolder();
    }
}
