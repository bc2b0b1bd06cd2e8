using System.Numerics;

namespace Velmora;

/// <summary>Middle lines of the tiles, before they are turned. The node is at the origin.</summary>
internal static class RoadShape
{
    /// <summary>Distance from the middle line to the outer edge of the kerb.</summary>
    public const float HalfWidth = 290;

    private const float Half = Racetrack.Grid / 2,
        HalfDiagonal = Half * 1.41421356f,
        WideRadius = 1207.1068f;
    private const int PointsOnCurve = 10;

    private readonly record struct Point(Vector2 Place, Vector2 Way);

    private static readonly Point[][] Lines =
    [
        [new(new(0, -Half), Vector2.UnitY), new(new(0, Half), Vector2.UnitY)],
        [new(new(0, -HalfDiagonal), Vector2.UnitY), new(new(0, HalfDiagonal), Vector2.UnitY)],
        [.. ToTheRight(Half, Half, 90)],
        [.. ToTheRight(HalfDiagonal, HalfDiagonal, 90)],
        [.. ToTheRight(Half, WideRadius, 45), new(new(Half), Vector2.Normalize(Vector2.One))],
    ];

    private static IEnumerable<Point> ToTheRight(float below, float radius, float degrees)
    {
        for (var i = 0; i <= PointsOnCurve; i++)
        {
            var (sin, cos) = MathF.SinCos(degrees * i / PointsOnCurve * MathF.PI / 180);
            yield return new(new(radius * (1 - cos), radius * sin - below), new(sin, cos));
        }
    }

    /// <summary>Line along the tile, at this distance to the right of the middle line.</summary>
    public static Vector2[] Beside(RacetrackTile.TileType type, float right) =>
        [.. Lines[(int)type].Select(point => point.Place + Heading.Aside(point.Way) * right)];

    /// <summary>Both ends of the middle line, each with the direction out of the tile.</summary>
    public static (Vector2 Place, Vector2 Way)[] Ends(RacetrackTile.TileType type) =>
        Lines[(int)type] is [var first, .., var last] ? [(first.Place, -first.Way), (last.Place, last.Way)] : [];

    /// <summary>Two positions on the middle line, half a tile apart, each with the direction of the road.</summary>
    public static IEnumerable<(Vector2 Place, Vector2 Way)> Spots(RacetrackTile.TileType type)
    {
        var line = Lines[(int)type];
        foreach (var share in (float[])[0.25f, 0.75f])
        {
            var at = share * (line.Length - 1);
            var (from, to) = (line[(int)at], line[(int)at + 1]);
            yield return (Vector2.Lerp(from.Place, to.Place, at % 1), Vector2.Lerp(from.Way, to.Way, at % 1));
        }
    }

    /// <summary>Distance of a position from the middle line, in the coordinates of the tile.</summary>
    public static float Distance(RacetrackTile.TileType type, Vector2 place)
    {
        var line = Lines[(int)type];
        var closest = float.MaxValue;
        for (var i = 1; i < line.Length; i++)
        {
            var (from, segment) = (line[i - 1].Place, line[i].Place - line[i - 1].Place);
            var along = Math.Clamp(Vector2.Dot(place - from, segment) / segment.LengthSquared(), 0, 1);
            closest = MathF.Min(closest, Vector2.DistanceSquared(place, from + segment * along));
        }
        return MathF.Sqrt(closest);
    }
}
