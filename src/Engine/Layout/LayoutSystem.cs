namespace Engine;

/// <summary>A component that knows the preferred size of its node.</summary>
public interface IPreferSize
{
    /// <summary>Preferred width (axis 0), or preferred height for the current width (axis 1).</summary>
    float Preferred(int axis);
}

/// <summary>A component that sets the size and place of its node or of its children.</summary>
public interface ILayoutController
{
    /// <summary>Called first for widths and horizontal places (axis 0), then for heights and vertical places (axis 1).</summary>
    void Arrange(int axis);
}

/// <summary>
/// Runs the layout groups that have changes, from the topmost down: first widths, then heights. Nested groups are handled
/// together with the group that contains them. Unchanged groups leave their children alone.
/// </summary>
public static class LayoutSystem
{
    private const int MaxRounds = 8;
    private static List<Node> _dirty = [],
        _round = [];
    private static int _pending;

    /// <summary>Whether a layout is running. <see cref="LayoutNow"/> has no immediate effect then.</summary>
    public static bool IsLayingOut { get; private set; }

    /// <summary>Call when the group on this node, and the groups that contain it, have to place their children again.</summary>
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

    /// <summary>
    /// Marks the node only when it has a group itself. Otherwise a new decoration inside a moving cell would make the group
    /// above put the cell back.
    /// </summary>
    internal static void ChildrenChanged(Node node)
    {
        if (Controls(node))
            MarkDirty(node);
    }

    /// <summary>Lays out all groups in this node at once.</summary>
    public static void LayoutNow(Node node)
    {
        InvalidateBelow(node);
        MarkDirty(node);
        Settle(node);
    }

    /// <summary>Finishes pending layouts of this node and its parents.</summary>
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

    /// <summary>Call when a rectangle has a new size, either directly or because a parent changed.</summary>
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
        // Inside another group, this one is arranged together with it.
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
        // First the node's own size, then its children in it.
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

    /// <summary>Preferred size of a node: from its layout element, else from its components, else its current size.</summary>
    internal static float Preferred(Node node, int axis)
    {
        var element = LayoutElement.Of(node);
        var size = element?.Preferred(axis) ?? -1;
        if (size < 0)
        {
            size =
                node.Get<IPreferSize>() is { } wishes ? wishes.Preferred(axis)
                : element?.Flexible(axis) > 0 ? 0
                : node.Box.CurrentSize[axis];
        }

        return MathF.Max(size, element?.Min(axis) ?? 0);
    }

    /// <summary>Whether a node may become smaller than its preferred size when there is too little space.</summary>
    internal static bool Yields(Node node, int axis) =>
        LayoutElement.Of(node) is { } element && (element.Min(axis) >= 0 || element.Flexible(axis) > 0);
}
