namespace Engine;

/// <summary>Sizes that a node requests from its layout group. Negative values mean "not set".</summary>
public sealed class LayoutElement : Component
{
    private float _minWidth = -1,
        _minHeight = -1,
        _width = -1,
        _height = -1,
        _flexWidth,
        _flexHeight;
    private bool _ignore;

    /// <summary>
    /// The node may shrink to this width when the group has too little space. Negative: it keeps its preferred width, unless it
    /// is flexible.
    /// </summary>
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

    /// <summary>Share of the free space in the group, relative to the other nodes.</summary>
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

    /// <summary>Whether the group ignores this node and leaves it where it is.</summary>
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

    /// <summary>The enabled layout element of the node, or null.</summary>
    internal static LayoutElement? Of(Node node) => node.Get<LayoutElement>() is { Enabled: true } element ? element : null;

    internal float Min(int axis) => axis == 0 ? _minWidth : _minHeight;

    internal float Preferred(int axis) => axis == 0 ? _width : _height;

    internal float Flexible(int axis) => axis == 0 ? _flexWidth : _flexHeight;

    protected internal override void Attached() => MarkHolder();

    protected override void OnShow() => MarkHolder();

    protected override void OnHide() => MarkHolder();

    // The parent is marked directly, because changes of an ignored node do not reach its group.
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
