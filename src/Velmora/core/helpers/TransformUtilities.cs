namespace Velmora;

public static class TransformUtilities
{
    /// <summary>Destroys the children at the end of the frame. Until then they remain in the list.</summary>
    public static void DestroyChildren(this Node t)
    {
        foreach (var child in t.Children)
            child.Destroy();
    }

    public static void DestroyChildrenImmediate(this Node t)
    {
        foreach (var child in t.Children.ToArray())
            child.DestroyNow();
    }

    /// <summary>Finds a node by name or path: first among the direct children, then deeper, in child order.</summary>
    public static Node? FindChildRecursive(this Node transform, string name)
    {
        if (transform.Find(name) is { } found)
            return found;
        foreach (var child in transform.Children)
        {
            if (child.FindChildRecursive(name) is { } deeper)
                return deeper;
        }

        return null;
    }
}
