namespace Velmora;

/// <summary>When shown, the node is as much higher or lower than drawn as another one is. Later changes do not count.</summary>
public sealed class RelativeHeight : Component
{
    public Node? Reference { get; set; }

    /// <summary>How high the reference and this node were drawn.</summary>
    public float ReferenceHeight { get; set; }
    public float TargetHeight { get; set; }

    /// <summary>Asks the layout above for the height in place of taking it.</summary>
    public LayoutElement? LayoutElement { get; set; }

    protected override void OnShow()
    {
        if (Reference?.Rect is { Size.Y: > 0 })
            UpdateRelativeHeight();
        else
            Log.Error("Could Not Update Relative Height");
    }

    public void UpdateRelativeHeight()
    {
        if (Reference?.Rect is not { } reference || ReferenceHeight == 0)
            return;
        var height = TargetHeight * reference.Size.Y / ReferenceHeight;
        if (LayoutElement != null)
            LayoutElement.PreferredHeight = height;
        else
            Node.Box.Height = height;
    }
}
