namespace Velmora;

/// <summary>Makes its node as large as the whole canvas, whatever its parent is.</summary>
public sealed class FullScreenBackground : Component
{
    /// <summary>The outermost canvas that contains the node.</summary>
    internal static Node? CanvasOf(Node node)
    {
        Node? canvas = null;
        for (var above = node; above != null; above = above.Parent)
        {
            if (above.Get<CanvasLayer>() != null)
                canvas = above;
        }

        return canvas;
    }

    protected override void OnCreate() => Node.Box.Pivot = default;

    protected override void OnShow() => Cover();

    protected override void OnResize()
    {
        if (ActiveAndEnabled)
            Cover();
    }

    private void Cover()
    {
        if (CanvasOf(Node) is { } canvas)
            Node.Box.Size = canvas.Box.Size;
    }
}
