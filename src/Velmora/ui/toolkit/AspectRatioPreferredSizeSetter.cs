namespace Velmora;

/// <summary>Asks the layout above for a width that follows the node's own height.</summary>
public sealed class AspectRatioPreferredSizeSetter : Component
{
    private float _previousHeight = -1;

    /// <summary>Width to height.</summary>
    public float AspectRatio { get; set; } = 1;

    /// <summary>The layout may not go below that width either.</summary>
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
