using System.Numerics;

namespace Velmora;

/// <summary>How the pieces of road run, unturned, with the node in the middle.</summary>
internal static class RoadShape
{
    /// <summary>From the middle line to the outer edge of the kerb.</summary>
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

    /// <summary>A line along the piece, that far to the right of its middle.</summary>
    public static Vector2[] Beside(RacetrackTile.TileType type, float right) =>
        [.. Lines[(int)type].Select(point => point.Place + Heading.Aside(point.Way) * right)];

    /// <summary>Both ends of the middle line, each with the way out of the piece.</summary>
    public static (Vector2 Place, Vector2 Way)[] Ends(RacetrackTile.TileType type) =>
        Lines[(int)type] is [var first, .., var last] ? [(first.Place, -first.Way), (last.Place, last.Way)] : [];

    /// <summary>Two places on the middle line, half a tile apart, each with the way of the piece there.</summary>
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

    /// <summary>How far a place, as the piece sees it, lies from the middle line.</summary>
    public static float Distance(RacetrackTile.TileType type, Vector2 place)
    {
        var line = Lines[(int)type];
        var least = float.MaxValue;
        for (var i = 1; i < line.Length; i++)
        {
            var (from, way) = (line[i - 1].Place, line[i].Place - line[i - 1].Place);
            var along = Math.Clamp(Vector2.Dot(place - from, way) / way.LengthSquared(), 0, 1);
            least = MathF.Min(least, Vector2.DistanceSquared(place, from + way * along));
        }
        return MathF.Sqrt(least);
    }
}
