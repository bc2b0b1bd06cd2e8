namespace Velmora;

/// <summary>Requests a width from the parent's layout, in proportion to the node's own height.</summary>
public sealed class AspectRatioPreferredSizeSetter : Component
{
    private float _previousHeight = -1;

    /// <summary>Width divided by height.</summary>
    public float AspectRatio { get; set; } = 1;

    /// <summary>Also requests that width as the minimum.</summary>
    public bool ApplyToMinWidth { get; set; } = true;

    protected override void OnShow() => OnFrame();

    protected override void OnFrame()
    {
        var height = Node.Box.Height;
        if (height == _previousHeight)
            return;
        _previousHeight = height;
        var element = Node.GetOrAdd<LayoutElement>();
        element.PreferredWidth = height * AspectRatio;
        if (ApplyToMinWidth)
            element.MinWidth = element.PreferredWidth;
    }
}
