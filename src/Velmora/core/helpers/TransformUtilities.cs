namespace Velmora;

public static class TransformUtilities
{
    /// <summary>The children go at the end of the frame; until then they are still listed.</summary>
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

    /// <summary>A child of that name (or slash path), else the first one deeper down, in child order.</summary>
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
