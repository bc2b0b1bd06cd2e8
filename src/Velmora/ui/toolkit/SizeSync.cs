namespace Velmora;

/// <summary>As large as another node, its parent unless one is named.</summary>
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
