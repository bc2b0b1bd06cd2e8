using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Helps graphics whose particles or trails stay in place in the world while the node moves.</summary>
internal static class WorldDrawing
{
    /// <summary>
    /// Transformation from the node's own coordinates to those of its world. Without a world, to those of the screen.
    /// </summary>
    public static Matrix3x2 ToPlace(Node node) =>
        node.FindParent<WorldRoot>(withSelf: false) is { } root ? node.ToAbove(root.Node) : node.World;

    /// <summary>Changes the canvas of a graphic to world coordinates, with y upwards. False when the node's scale is 0.</summary>
    public static bool Enter(SKCanvas canvas, Node node)
    {
        if (!Matrix3x2.Invert(ToPlace(node), out var m))
            return false;
        var area = node.Rect?.Area ?? default;
        canvas.Save();
        canvas.Translate(-area.X, area.Top);
        canvas.Scale(1, -1);
        var matrix = new SKMatrix(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);
        canvas.Concat(in matrix);
        return true;
    }
}
