using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Sorts the graphics in its subtree by <see cref="Graphic.Order"/>, then from far to near, then by their place in the tree.
/// Used for game worlds, where the tree groups things but does not say what is on top. Nested groups and masks are drawn as a
/// whole.
/// </summary>
public sealed class SortingGroup : Component
{
    /// <summary>Drawing order of the whole group inside an outer one.</summary>
    public int Order { get; set; }
}

public static partial class Renderer
{
    /// <summary>A single graphic, or a whole subtree when <c>Graphic</c> is null.</summary>
    private readonly record struct Piece(Node Node, Graphic? Graphic, int Order, float Depth, int Place, float Alpha);

    private static readonly List<Piece> Pieces = [];
    private static readonly Comparison<Piece> BackToFront = static (a, b) =>
        a.Order != b.Order ? a.Order.CompareTo(b.Order)
        : a.Depth != b.Depth ? b.Depth.CompareTo(a.Depth)
        : a.Place.CompareTo(b.Place);

    private static void DrawSorted(SKCanvas canvas, Node group, in Matrix3x2 toScreen, float alpha, bool layersToo)
    {
        var from = Pieces.Count;
        CollectOwn(group, alpha);
        CollectChildren(group, alpha, layersToo);
        var to = Pieces.Count;
        // Sorting a range with the list's own method allocates memory.
        CollectionsMarshal.AsSpan(Pieces)[from..].Sort(BackToFront);
        for (var i = from; i < to; i++)
        {
            var piece = Pieces[i];
            if (piece.Graphic == null)
            {
                DrawNode(canvas, piece.Node, toScreen, piece.Alpha, layersToo: layersToo);
                continue;
            }
            var area = piece.Node.Rect?.Area ?? default;
            SetMatrix(canvas, new Matrix3x2(1, 0, 0, -1, area.X, area.Top) * piece.Node.World * toScreen);
            DrawGraphic(canvas, piece.Graphic, area, piece.Alpha);
        }
        Pieces.RemoveRange(from, to - from);
    }

    private static void CollectOwn(Node node, float alpha)
    {
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.Components[i] is Graphic { Enabled: true } graphic)
                Pieces.Add(new(node, graphic, graphic.Order, node.WorldZ, Pieces.Count, alpha));
        }
    }

    private static void CollectChildren(Node parent, float alpha, bool layersToo)
    {
        for (var i = 0; i < parent.Children.Count; i++)
        {
            var node = parent.Children[i];
            if (!node.On || node.Destroyed || !layersToo && node.Get<CanvasLayer>() is { Enabled: true })
                continue;
            if (WholeOrder(node) is { } order)
            {
                Pieces.Add(new(node, null, order, node.WorldZ, Pieces.Count, alpha));
                continue;
            }
            var own = node.Get<OpacityGroup>() is { Enabled: true } group ? alpha * group.Alpha : alpha;
            if (own <= 0.001f)
                continue;
            CollectOwn(node, own);
            CollectChildren(node, own, layersToo);
        }
    }

    /// <summary>
    /// Whether order or depth puts node <paramref name="a"/> on top of <paramref name="b"/>, whatever their order in the tree.
    /// </summary>
    internal static bool Above(Node group, Node a, Node b)
    {
        var (first, second) = (PieceOf(group, a), PieceOf(group, b));
        return first.Order != second.Order ? first.Order > second.Order : first.Depth < second.Depth;
    }

    private static (int Order, float Depth) PieceOf(Node group, Node node)
    {
        var piece = (node.Get<Graphic>()?.Order ?? 0, node.WorldZ);
        for (var above = node; above != null && above != group; above = above.Parent)
        {
            if (WholeOrder(above) is { } order)
                piece = (order, above.WorldZ);
        }

        return piece;
    }

    /// <summary>Order of a subtree that is drawn as a whole. Null when its graphics are sorted one by one.</summary>
    private static int? WholeOrder(Node node) =>
        node.Get<SortingGroup>() is { Enabled: true } inner ? inner.Order
        : node.Get<Mask>() is { Enabled: true } ? node.FindChild<Graphic>()?.Order ?? 0
        : null;
}
