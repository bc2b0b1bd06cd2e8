namespace Engine;

/// <summary>A component that knows how much room its node would like.</summary>
public interface IPreferSize
{
    /// <summary>Preferred width (axis 0) or, at the present width, height (axis 1).</summary>
    float Preferred(int axis);
}

/// <summary>A component that gives its node or its children sizes and places.</summary>
internal interface ILayoutController
{
    void Arrange(int axis);
}

/// <summary>Runs the layout groups that have something to do, from the topmost one down: widths first, then heights.</summary>
public static class LayoutSystem
{
    private const int MostRounds = 8;
    private static readonly List<Node> Dirty = [];
    private static readonly List<Node> Round = [];

    /// <summary>A layout is running: whoever wants another one now gets it in the next frame.</summary>
    public static bool IsLayingOut { get; private set; }

    /// <summary>Rectangles are being set by a group: that is no reason for another layout.</summary>
    internal static bool Placing { get; set; }

    /// <summary>Says that the group on this node (or the one that holds it) has to place its children again.</summary>
    public static void MarkDirty(Node node)
    {
        var root = node.Get<ILayoutController>() != null ? node : null;
        for (var above = node.Parent; above != null && above.Get<ILayoutController>() != null; above = above.Parent) root = above;
        if (root != null && !Dirty.Contains(root)) Dirty.Add(root);
    }

    /// <summary>Finishes any pending layout now.</summary>
    public static void Settle(Node node)
    {
        if (Dirty.Count > 0 && !IsLayingOut) Run();
    }

    public static void LayoutNow(Node node)
    {
        MarkDirty(node);
        Run();
    }

    internal static void Run()
    {
        if (Dirty.Count == 0 || IsLayingOut) return;
        IsLayingOut = true;
        try
        {
            for (var round = 0; round < MostRounds && Dirty.Count > 0; round++)
            {
                Round.Clear();
                Round.AddRange(Dirty);
                Dirty.Clear();
                foreach (var root in Round)
                {
                    if (!root.Exists()) continue;
                    Arrange(root, 0);
                    Arrange(root, 1);
                }
            }
        }
        finally { IsLayingOut = false; }
    }

    internal static void Forget() => Dirty.Clear();

    private static void Arrange(Node node, int axis)
    {
        for (var i = 0; i < node.Components.Count; i++)
            if (node.Components[i] is ILayoutController { } controller)
                controller.Arrange(axis);
        for (var i = 0; i < node.Children.Count; i++)
        {
            var child = node.Children[i];
            if (child.On && child.Get<ILayoutController>() != null) Arrange(child, axis);
        }
    }

    /// <summary>The room a node would like: its layout element's word, else its components', else its present size.</summary>
    internal static float Preferred(Node node, int axis)
    {
        if (node.Get<LayoutElement>() is { } element)
        {
            var said = axis == 0 ? element.PreferredWidth : element.PreferredHeight;
            if (said >= 0) return said;
        }
        if (node.Get<IPreferSize>() is { } wishes) return wishes.Preferred(axis);
        var size = node.Box.CurrentSize;
        return axis == 0 ? size.X : size.Y;
    }
}
