using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>For graphics that leave things behind: those stay where they are in the world while the node goes on.</summary>
internal static class WorldDrawing
{
    /// <summary>From the node's own coordinates to its world's; without a world to the screen's.</summary>
    public static Matrix3x2 ToPlace(Node node) =>
        node.FindParent<WorldRoot>(withSelf: false) is { } root ? node.ToAbove(root.Node) : node.World;

    /// <summary>Lets the canvas, which stands in a graphic's rectangle, count like places: from the world's root, y upwards.</summary>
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
