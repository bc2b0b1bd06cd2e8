namespace Engine;

/// <summary>Runs the layout groups that have something to do, root by root.</summary>
public static class LayoutSystem
{
    /// <summary>Says that the group on this node has to place its children again.</summary>
    public static void MarkDirty(Node node) { }

    /// <summary>Finishes any pending layout of this node's root now.</summary>
    public static void Settle(Node node) { }

    /// <summary>The frame's layout phase.</summary>
    internal static void Run() { }
}
