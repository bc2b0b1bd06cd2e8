using System.Numerics;

namespace Engine;

/// <summary>
/// Finds the nodes under a world point: first the layers by their order, then the tree from its end to its start.
/// </summary>
public static class HitTest
{
    private static readonly List<Hit> Found = [];

    /// <summary>The node that a tap at this point would reach. Null for none.</summary>
    public static Node? Topmost(Vector2 world)
    {
        Found.Clear();
        Find(world, firstOnly: true);
        return Found.Count > 0 ? Found[0].Node : null;
    }

    /// <summary>
    /// Whether a tap on the middle of a node would reach it or one of its children. Keys use it too, so that they only reach
    /// what a tap could reach.
    /// </summary>
    public static bool Reaches(Node node) =>
        node.OnInTree && Topmost(node.ToWorld(node.Box.Area.Center)) is { } top && PointerSystem.Within(top, node);

    /// <summary>
    /// Whether typed text reaches a node. Like a tap, but elements on top that disappear by themselves do not block it.
    /// </summary>
    public static bool Hears(Node node) =>
        node.OnInTree
        && Array.Find(All(node.ToWorld(node.Box.Area.Center)), hit => hit.Node.FindParent<IPassing>() is not { Passes: true })
            is { Node: { } top }
        && PointerSystem.Within(top, node);

    /// <summary>Whether a touch at this point hits a button or other interface element, and not the game world.</summary>
    public static bool OverInterface(Vector2 world) => Topmost(world) is { } node && node.FindParent<WorldRoot>() == null;

    /// <summary>All nodes under the point, topmost first.</summary>
    public static Hit[] All(Vector2 world)
    {
        Found.Clear();
        Find(world, firstOnly: false);
        return [.. Found];
    }

    private static void Find(Vector2 world, bool firstOnly)
    {
        var layers = Renderer.Order();
        var i = layers.Count - 1;
        for (; i >= 0 && layers[i].Order >= 0; i--)
        {
            if (Reachable(layers[i].Node) && Search(layers[i].Node, world, firstOnly, true))
                return;
        }

        var scenes = App.Scenes.Loaded;
        for (var s = scenes.Count - 1; s >= 0; s--)
        {
            for (var r = scenes[s].Roots.Count - 1; r >= 0; r--)
            {
                if (Search(scenes[s].Roots[r], world, firstOnly, false))
                    return;
            }
        }

        for (; i >= 0; i--)
        {
            if (Reachable(layers[i].Node) && Search(layers[i].Node, world, firstOnly, true))
                return;
        }
    }

    // A layer ignores the masks of its parents, but not the groups that let taps through.
    private static bool Reachable(Node node)
    {
        for (var above = node.Parent; above != null; above = above.Parent)
        {
            if (above.Get<OpacityGroup>() is { Enabled: true, BlocksHits: false })
                return false;
        }

        return true;
    }

    /// <summary>An element that throws an exception here is skipped, so that all others can still be touched.</summary>
    private static bool Search(Node node, Vector2 world, bool firstOnly, bool top)
    {
        try
        {
            return SearchIn(node, world, firstOnly, top);
        }
        catch (Exception e)
        {
            Log.Error($"'{node.Path}' failed in a hit test and is skipped", e);
            return false;
        }
    }

    private static bool SearchIn(Node node, Vector2 world, bool firstOnly, bool top)
    {
        // A flat node has no area that could contain a point.
        if (!node.On || node.Destroyed || node.IsFlat)
            return false;
        var components = node.Components;
        Graphic? hit = null;
        var sorted = false;
        for (var i = 0; i < components.Count; i++)
        {
            switch (components[i])
            {
                case CanvasLayer { Enabled: true } when !top:
                case OpacityGroup { Enabled: true, BlocksHits: false }:
                case Mask { Enabled: true } mask when !mask.Shows(node.ToLocal(world)):
                    return false;
                case SortingGroup { Enabled: true }:
                    sorted = true;
                    break;
                case Graphic { Hits: true, ActiveAndEnabled: true } graphic when hit == null && graphic.Contains(node.ToLocal(world)):
                    hit = graphic;
                    break;
            }
        }

        var from = Found.Count;
        for (var i = node.Children.Count - 1; i >= 0; i--)
        {
            if (Search(node.Children[i], world, firstOnly && !sorted, false))
                return true;
        }

        if (hit != null && !Refused(node, world))
            Found.Add(new(node, node.LayerInTree));
        if (sorted)
            Sort(node, from);
        return firstOnly && Found.Count > from;
    }

    /// <summary>Sorts the hits of a sorting group from tree order into drawing order.</summary>
    private static void Sort(Node group, int from)
    {
        for (var i = from + 1; i < Found.Count; i++)
        {
            for (var k = i; k > from && Renderer.Above(group, Found[k].Node, Found[k - 1].Node); k--)
                (Found[k], Found[k - 1]) = (Found[k - 1], Found[k]);
        }
    }

    private static bool Refused(Node node, Vector2 world)
    {
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.Components[i] is IHitFilter filter && node.Components[i].ActiveAndEnabled && !filter.Accepts(world))
                return true;
        }

        return false;
    }
}
