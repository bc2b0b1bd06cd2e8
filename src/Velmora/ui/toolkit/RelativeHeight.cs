namespace Velmora;

/// <summary>When shown, scales the node's height in proportion to that of a reference node. Later changes are ignored.</summary>
public sealed class RelativeHeight : Component
{
    public Node? Reference { get; set; }

    /// <summary>The designed heights of the reference and of this node.</summary>
    public float ReferenceHeight { get; set; }
    public float TargetHeight { get; set; }

    /// <summary>Requests the height from the parent's layout instead of setting it; null sets it.</summary>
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
