using System.Numerics;

namespace Velmora;

/// <summary>Ways on the ground, and how far a thing that was drawn looking up is turned to look along them.</summary>
internal static class Heading
{
    /// <summary>In degrees.</summary>
    public static float Of(Vector2 way) => MathF.Atan2(-way.X, way.Y) * 180 / MathF.PI;

    /// <summary>One unit long; nothing for hardly any way.</summary>
    public static Vector2 Unit(Vector2 way) => way.Length() is > 1e-5f and var length ? way / length : default;

    /// <summary>To the right of who goes that way.</summary>
    public static Vector2 Aside(Vector2 way) => new(way.Y, -way.X);
}
