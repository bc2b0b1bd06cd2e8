using System.Numerics;

namespace Velmora;

/// <summary>Ignores touches on transparent parts of its node, so that the player can touch what is behind it.</summary>
public sealed class SpriteAlphaRaycastFilter : Component, IHitFilter
{
    private const float _alphaCutoff = 0.1f;
    private const int Samples = 7;

    /// <summary>
    /// Distance at which a touch next to a visible part still counts as a hit, in screen units. About half the width of a finger.
    /// </summary>
    public float Reach { get; set; }

    public bool Accepts(Vector2 world)
    {
        var point = Node.ToLocal(world);
        var (side, count) =
            Reach > 0 ? (2 * Vector2.Distance(point, Node.ToLocal(world + new Vector2(Reach, 0))), Samples) : (1 / Renderer.PixelScale, 1);
        using var picture = Picture.Of(Node, new(point.X - side / 2, point.Y - side / 2, side, side), count, count);
        using var pixels = picture.PeekPixels();
        for (var i = 0; i < count * count; i++)
        {
            if (pixels.GetPixelColor(i % count, i / count).Alpha >= _alphaCutoff * 255)
                return true;
        }
        return false;
    }
}
