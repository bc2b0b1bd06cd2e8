namespace Velmora;

/// <summary>A bubble in the editor. It is painted and rubbed out, never selected or dragged: fingers go through it.</summary>
public sealed class BubbleObjectWorkspaceItem : GameLabWorkspaceItem<BubbleObjectConfig>
{
    public IBubbleObject bubbleObject { get; private set; } = null!;

    /// <summary>The colour that it had before it became harmful; not stored.</summary>
    public Rgba LastNonNegativeColor { get; set; }

    public override bool IsSelectable => false;
    public override bool HasAttributes => false;

    public BubbleObjectWorkspaceItem Setup(IBubbleObject bubble)
    {
        bubbleObject = bubble;
        return this;
    }
}

/// <summary>The beam in the editor: it stands on the wall, and fingers go through it.</summary>
public sealed class CeilingWorkspaceItem : GameLabWorkspaceItem
{
    public override bool IsRemovable => false;
    public override bool HasAttributes => false;
    public override bool IsSelectable => false;
}
