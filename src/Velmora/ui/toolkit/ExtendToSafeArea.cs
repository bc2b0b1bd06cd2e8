namespace Velmora;

/// <summary>A strip that extends upwards to cover the area above the safe area.</summary>
public sealed class ExtendToSafeArea : Component
{
    private Node? _root;

    protected override void OnShow() => Refresh();

    protected override void OnReparent()
    {
        if (ActiveAndEnabled && _root == null)
            Refresh();
    }

    private void Refresh()
    {
        _root ??= FullScreenBackground.CanvasOf(Node);
        if (_root == null)
            return;
        var box = Node.Box;
        box.Pivot = new(box.Pivot.X, 0);
        box.Grow = new(box.Grow.X, (1 - App.Host.SafeArea.Top) * _root.Box.Height);
    }
}
