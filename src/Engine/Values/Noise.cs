namespace Engine;

/// <summary>Smooth random values that are always the same for the same point.</summary>
public static class Noise
{
    /// <summary>From 0 to 1. Always 0.5 at whole numbers.</summary>
    public static float At(float x, float y)
    {
        var (left, bottom) = ((int)MathF.Floor(x), (int)MathF.Floor(y));
        var (dx, dy) = (x - left, y - bottom);
        var (u, v) = (Fade(dx), Fade(dy));
        var low = float.Lerp(Slope(left, bottom, dx, dy), Slope(left + 1, bottom, dx - 1, dy), u);
        var high = float.Lerp(Slope(left, bottom + 1, dx, dy - 1), Slope(left + 1, bottom + 1, dx - 1, dy - 1), u);
        return Math.Clamp(0.5f + float.Lerp(low, high, v) * 0.7071f, 0, 1);
    }

    private static float Fade(float t) => t * t * t * (t * (t * 6 - 15) + 10);

    // Each grid point slopes in a direction that comes from a hash of its coordinates.
    private static float Slope(int x, int y, float dx, float dy)
    {
        var hash = (uint)x * 0x9E3779B1u ^ (uint)y * 0x85EBCA77u;
        hash = (hash ^ hash >> 15) * 0xC2B2AE3Du;
        var (sin, cos) = MathF.SinCos((hash ^ hash >> 13) % 1024 * MathF.Tau / 1024);
        return cos * dx + sin * dy;
    }
}
