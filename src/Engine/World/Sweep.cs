/*
 * Treats the moving circle as a point and grows the shape by its radius instead, so that each test
 * is a point on a line against a moved side or a rounded corner. Against tries all of them and
 * keeps the touch with the smallest share of the path, from 0 to 1. Shapes other than circles and
 * polygons give null.
 */
using System.Numerics;
using nkast.Aether.Physics2D.Collision.Shapes;
using nkast.Aether.Physics2D.Dynamics;

namespace Engine;

/// <summary>Finds where a circle on a straight path first touches a shape. A ray is a circle with radius 0.</summary>
internal static class Sweep
{
    public readonly record struct Touch(float Share, Vector2 Normal);

    public static Touch? Against(Fixture fixture, Vector2 from, Vector2 path, float radius)
    {
        if (fixture.Shape is CircleShape circle)
        {
            var middle = Physics.FromMetres(fixture.Body.GetWorldPoint(circle.Position));
            return Corner(middle, from, path, radius + circle.Radius / Physics.Metre);
        }
        if (fixture.Shape is not PolygonShape polygon)
            return null;
        Touch? first = null;
        var corners = polygon.Vertices;
        // Beginning with the last corner makes the first side the one that closes the loop.
        var a = Physics.FromMetres(fixture.Body.GetWorldPoint(corners[^1]));
        foreach (var corner in corners)
        {
            var b = Physics.FromMetres(fixture.Body.GetWorldPoint(corner));
            first = Nearer(first, Side(a, b, from, path, radius));
            // A ray needs no corner test, because a side includes both its ends.
            if (radius > 0)
                first = Nearer(first, Corner(b, from, path, radius));
            a = b;
        }
        return first;
    }

    private static Touch? Nearer(Touch? one, Touch? other) =>
        one == null || other is { } touch && touch.Share < one.Value.Share ? other : one;

    /// <summary>Tests the side from a to b, with the inside on its left, moved outwards by the radius.</summary>
    private static Touch? Side(Vector2 a, Vector2 b, Vector2 from, Vector2 path, float radius)
    {
        var along = b - a;
        var normal = Vector2.Normalize(new(along.Y, -along.X));
        var against = Vector2.Dot(path, normal);
        // A path along the side or outwards cannot enter here; this also keeps the divisor below
        // from being 0.
        if (against >= 0)
            return null;
        // Starting 5 away with radius 1 and a path of 8 straight at the side: (1 - 5) / -8 = 0.5.
        var share = (radius - Vector2.Dot(from - a, normal)) / against;
        if (share is < 0 or > 1)
            return null;
        var on = Vector2.Dot(from + path * share - a, along);
        return on >= 0 && on <= along.LengthSquared() ? new(share, normal) : null;
    }

    private static Touch? Corner(Vector2 corner, Vector2 from, Vector2 path, float radius)
    {
        var away = from - corner;
        var (a, b, c) = (path.LengthSquared(), Vector2.Dot(away, path), away.LengthSquared() - radius * radius);
        var root = b * b - a * c;
        // No touch when the start is already within the radius, the path leads away or the line
        // misses. A path without length has b = 0, so a is above 0 in the division.
        if (c < 0 || b >= 0 || root < 0)
            return null;
        var share = (-b - MathF.Sqrt(root)) / a;
        return share <= 1 ? new(share, Vector2.Normalize(away + path * share)) : null;
    }
}
