using System.Numerics;

namespace Velmora;

public static class RectTransformUtilities
{
    /// <summary>Makes the node fill its parent.</summary>
    public static void StretchToParent(this Node node) => node.Box.Stretch();

    /// <summary>
    /// Moves the anchors to the corners of the rectangle. Its position stays the same, but it now scales with its parent.
    /// </summary>
    public static void AnchorsToCorners(this Node? node)
    {
        if (node?.Rect is not { } rect || node.Parent?.Rect is not { } parent)
            return;
        var size = parent.Size;
        var (min, max) = (rect.AnchorMin + rect.InsetMin / size, rect.AnchorMax + rect.InsetMax / size);
        (rect.AnchorMin, rect.AnchorMax) = (min, max);
        rect.InsetMin = rect.InsetMax = Vector2.Zero;
    }
}
