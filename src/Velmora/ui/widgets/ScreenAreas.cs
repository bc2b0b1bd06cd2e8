namespace Velmora;

/// <summary>Keeps the upper and right edge of its rectangle clear of notches and system bars.</summary>
public sealed class DeviceBounds : Component
{
    private Area _deviceArea;

    protected override void OnCreate() => OnFrame();

    protected override void OnFrame()
    {
        var area = App.Host.SafeArea;
        if (area == _deviceArea) return;
        _deviceArea = area;
        Node.Box.AnchorMax = new(area.Right, area.Top);
    }
}

/// <summary>A strip that grows from its place upwards over whatever lies above the safe area.</summary>
public sealed class ExtendToSafeArea : Component
{
    private Node? _root;

    protected override void OnShow() => Refresh();

    protected override void OnReparent()
    {
        if (ActiveAndEnabled && _root == null) Refresh();
    }

    private void Refresh()
    {
        _root ??= FullScreenBackground.CanvasOf(Node);
        if (_root == null) return;
        var box = Node.Box;
        box.Pivot = new(box.Pivot.X, 0);
        box.Grow = new(box.Grow.X, (1 - App.Host.SafeArea.Top) * _root.Box.Height);
    }
}

/// <summary>As large as the whole canvas, whatever it stands in.</summary>
public sealed class FullScreenBackground : Component
{
    /// <summary>The outermost canvas around a node.</summary>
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
        if (ActiveAndEnabled) Cover();
    }

    private void Cover()
    {
        if (CanvasOf(Node) is { } canvas) Node.Box.Size = canvas.Box.Size;
    }
}
