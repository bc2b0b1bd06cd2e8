namespace Engine;

/// <summary>A component that knows how much room its node would like.</summary>
public interface IPreferSize
{
    /// <summary>Preferred width (axis 0) or, at the present width, height (axis 1).</summary>
    float Preferred(int axis);
}

/// <summary>A component that gives its node or its children sizes and places.</summary>
public interface ILayoutController
{
    /// <summary>Widths and horizontal places (axis 0), then heights and vertical places (axis 1).</summary>
    void Arrange(int axis);
}

/// <summary>
/// Runs the layout groups that have something to do, from the topmost one down: widths first, then heights. A group that
/// stands directly in another one belongs to the same root; groups where nothing changed leave their children alone.
/// </summary>
public static class LayoutSystem
{
    private const int MaxRounds = 8;
    private static List<Node> _dirty = [],
        _round = [];
    private static int _pending;

    /// <summary>A layout is running: whoever wants another one now gets it in the next frame.</summary>
    public static bool IsLayingOut { get; private set; }

    /// <summary>Says that the group on this node and those that hold it have to place their children again.</summary>
    public static void MarkDirty(Node node)
    {
        Node? root = null;
        if (Controls(node))
        {
            Invalidate(node);
            root = node;
        }
        for (var child = node; HeldByGroup(child); child = child.Parent!)
        {
            Invalidate(child.Parent!);
            root = child.Parent;
        }
        if (root != null)
            Queue(root);
    }

    /// <summary>Only a group cares what stands in it. What decorates a moving cell of one must not send the cell home.</summary>
    internal static void ChildrenChanged(Node node)
    {
        if (Controls(node))
            MarkDirty(node);
    }

    /// <summary>Places everything in this node's groups again, now.</summary>
    public static void LayoutNow(Node node)
    {
        InvalidateBelow(node);
        MarkDirty(node);
        Settle(node);
    }

    /// <summary>Finishes what is pending at this node and above it.</summary>
    public static void Settle(Node node)
    {
        if (_pending == 0 || IsLayingOut)
            return;
        for (var round = 0; round < MaxRounds; round++)
        {
            Node? top = null;
            for (var above = node; above != null; above = above.Parent)
            {
                if (above.LayoutPending)
                    top = above;
            }

            if (top == null)
                return;
            IsLayingOut = true;
            try
            {
                Process(top);
            }
            finally
            {
                IsLayingOut = false;
            }
        }
    }

    /// <summary>A rectangle has a new size, set by itself or as a consequence of what happened above it.</summary>
    internal static void Resized(Node node, bool fromAbove, bool heightOnly)
    {
        if (!fromAbove)
        {
            MarkDirty(node);
            return;
        }
        if (!Controls(node))
            return;
        node.Get<LayoutGroup>()?.Invalidate(heightOnly);
        // The group that holds it is being arranged, or will be, and takes this one along.
        if (!HeldByGroup(node))
            Queue(node);
    }

    internal static void Run()
    {
        if (_dirty.Count == 0 || IsLayingOut)
            return;
        IsLayingOut = true;
        try
        {
            for (var round = 0; round < MaxRounds && _dirty.Count > 0; round++)
            {
                (_dirty, _round) = (_round, _dirty);
                foreach (var root in _round)
                    Process(root);
                _round.Clear();
            }
        }
        finally
        {
            IsLayingOut = false;
        }
    }

    internal static void Forget()
    {
        foreach (var root in _dirty)
            root.LayoutPending = false;
        _dirty.Clear();
        _pending = 0;
    }

    private static void Queue(Node root)
    {
        if (root.LayoutPending)
            return;
        root.LayoutPending = true;
        _pending++;
        _dirty.Add(root);
    }

    private static void Process(Node root)
    {
        if (!root.LayoutPending)
            return;
        root.LayoutPending = false;
        _pending--;
        if (!root.Exists())
            return;
        try
        {
            Arrange(root, 0);
            Arrange(root, 1);
        }
        catch (Exception e)
        {
            Log.Error($"The layout of '{root.Path}' failed", e);
        }
    }

    private static void Arrange(Node node, int axis)
    {
        var group = node.Get<LayoutGroup>();
        if (group != null && !group.IsDirty(axis))
            return;
        // The node's own size first, then its children in it.
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.Components[i] is ILayoutController controller and not LayoutGroup && node.Components[i].Enabled)
                controller.Arrange(axis);
        }

        group?.ArrangeChildren(axis);
        for (var i = 0; i < node.Children.Count; i++)
        {
            var child = node.Children[i];
            if (child.On && Controls(child))
                Arrange(child, axis);
        }
        if (axis == 0)
            group?.ForgetHeight();
    }

    private static bool Controls(Node node)
    {
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.Components[i] is ILayoutController && !node.Components[i].Destroyed)
                return true;
        }

        return false;
    }

    private static bool HeldByGroup(Node node) =>
        node.On && node.Parent is { } above && Controls(above) && LayoutElement.Of(node) is not { Ignore: true };

    private static void Invalidate(Node node) => node.Get<LayoutGroup>()?.Invalidate();

    private static void InvalidateBelow(Node node)
    {
        for (var i = 0; i < node.Children.Count; i++)
        {
            var child = node.Children[i];
            if (!Controls(child))
                continue;
            Invalidate(child);
            InvalidateBelow(child);
        }
    }

    /// <summary>The room a node would like: its layout element's word, else its components', else its present size.</summary>
    internal static float Preferred(Node node, int axis)
    {
        var element = LayoutElement.Of(node);
        var said = element?.Preferred(axis) ?? -1;
        if (said < 0)
        {
            said =
                node.Get<IPreferSize>() is { } wishes ? wishes.Preferred(axis)
                : element?.Flexible(axis) > 0 ? 0
                : node.Box.CurrentSize[axis];
        }

        return MathF.Max(said, element?.Min(axis) ?? 0);
    }

    /// <summary>Whether a node may become smaller than it would like when there is no room.</summary>
    internal static bool Yields(Node node, int axis) =>
        LayoutElement.Of(node) is { } element && (element.Min(axis) >= 0 || element.Flexible(axis) > 0);
}
