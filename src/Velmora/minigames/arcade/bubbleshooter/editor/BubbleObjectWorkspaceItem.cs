namespace Velmora;

/// <summary>A bubble in the editor. It is painted and erased, never selected or dragged.</summary>
public sealed class BubbleObjectWorkspaceItem : GameLabWorkspaceItem<BubbleObjectConfig>
{
    public IBubbleObject bubbleObject { get; private set; } = null!;

    /// <summary>Colour before the bubble became harmful. Not stored.</summary>
    public Rgba LastNonNegativeColor { get; set; }

    public override bool IsSelectable => false;
    public override bool HasAttributes => false;

    public BubbleObjectWorkspaceItem Setup(IBubbleObject bubble)
    {
        bubbleObject = bubble;
        return this;
    }
}

/// <summary>The ceiling in the editor. It cannot be selected or removed.</summary>
public sealed class CeilingWorkspaceItem : GameLabWorkspaceItem
{
    public override bool IsRemovable => false;
    public override bool HasAttributes => false;
    public override bool IsSelectable => false;
}
