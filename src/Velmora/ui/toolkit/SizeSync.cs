namespace Velmora;

/// <summary>Copies the size of another node; by default that of its parent.</summary>
public sealed class SizeSync : Component
{
    public Node? Source { get; set; }

    protected override void OnCreate() => Source ??= Node.Parent;

    protected override void OnShow() => OnFrame();

    protected override void OnFrame()
    {
        if (Source?.Rect is { } source)
            Node.Box.Grow = source.Size;
    }
}
