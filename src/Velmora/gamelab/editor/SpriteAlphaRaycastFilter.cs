namespace Velmora;

/// <summary>Lets touches through where its node shows nothing, so that what lies behind can be taken.</summary>
public sealed class SpriteAlphaRaycastFilter : Component, IHitFilter
{
    private const float _alphaCutoff = 0.1f;

    public bool Accepts(System.Numerics.Vector2 world)
    {
        var point = Node.ToLocal(world);
        var side = 1 / Renderer.PixelScale;
        using var picture = Picture.Of(Node, new(point.X - side / 2, point.Y - side / 2, side, side), 1, 1);
        using var pixels = picture.PeekPixels();
        return pixels.GetPixelColor(0, 0).Alpha >= _alphaCutoff * 255;
    }
}
