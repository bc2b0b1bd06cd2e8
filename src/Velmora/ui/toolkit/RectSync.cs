namespace Velmora;

/// <summary>Copies the position and size of another node in every frame. Both must have the same pivot.</summary>
public sealed class RectSync : Component
{
    public Node? ReferenceRect { get; set; }

    protected override void OnLate()
    {
        if (!ReferenceRect.Exists())
            return;
        Node.Box.Grow = ReferenceRect.Box.Size;
        Node.WorldPosition = ReferenceRect.WorldPosition;
    }
}
