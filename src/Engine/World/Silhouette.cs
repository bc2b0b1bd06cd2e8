/*
 * Draws the sprite into a small square image, gathers the outer edges of the solid pixels in each
 * row and wraps a convex hull around them, so dents and holes are filled in.
 */
using System.Numerics;
using nkast.Aether.Physics2D.Common;
using nkast.Aether.Physics2D.Common.ConvexHull;
using SkiaSharp;
using Vector2 = System.Numerics.Vector2;

namespace Engine;

/// <summary>Finds the convex outline of a sprite's visible part.</summary>
public static class Silhouette
{
    private const int Side = 64;
    private const byte Solid = 128;

    /// <summary>The corners, as shares (0 to 1) of the sprite's rectangle from its lower left.</summary>
    public static Vector2[] Of(Sprite sprite)
    {
        using var image = sprite.ToImage(Side, Side);
        using var pixels = SKBitmap.FromImage(image);
        var rim = new Vertices();
        for (var y = 0; y < Side; y++)
        {
            var (first, last) = (-1, -1);
            for (var x = 0; x < Side; x++)
            {
                if (pixels.GetPixel(x, y).Alpha < Solid)
                    continue;
                if (first < 0)
                    first = x;
                // One past the pixel is its right edge: a lone solid pixel at x = 5 gives 5 and 6,
                // so the outline has a width.
                last = x + 1;
            }
            if (first < 0)
                continue;
            foreach (var x in (ReadOnlySpan<int>)[first, last])
            {
                // Image rows count downwards, so row 0 spans the heights 64 to 63.
                rim.Add(new(x, Side - y));
                rim.Add(new(x, Side - y - 1));
            }
        }
        return rim.Count == 0 ? [] : [.. ChainHull.GetConvexHull(rim).Select(corner => new Vector2(corner.X, corner.Y) / Side)];
    }
}
