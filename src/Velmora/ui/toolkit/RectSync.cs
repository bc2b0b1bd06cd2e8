namespace Velmora;

/// <summary>Lies where another node lies, as large as that one, in every frame. Both have the same pivot.</summary>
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
