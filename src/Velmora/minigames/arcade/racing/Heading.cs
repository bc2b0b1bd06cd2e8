using System.Numerics;

namespace Velmora;

/// <summary>Converts directions on the ground to angles of nodes that are drawn looking up.</summary>
internal static class Heading
{
    /// <summary>Angle in degrees.</summary>
    public static float Of(Vector2 direction) => MathF.Atan2(-direction.X, direction.Y) * 180 / MathF.PI;

    /// <summary>Vector of length 1, or zero if the direction is almost zero.</summary>
    public static Vector2 Unit(Vector2 direction) => direction.Length() is > 1e-5f and var length ? direction / length : default;

    /// <summary>Vector to the right of the direction.</summary>
    public static Vector2 Aside(Vector2 direction) => new(direction.Y, -direction.X);
}
