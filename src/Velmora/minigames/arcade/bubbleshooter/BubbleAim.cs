using System.Numerics;

namespace Velmora;

/// <summary>
/// The way of a shot: from the shooter, off the side walls, to the first bubble or the ceiling, and into the cell where it stays.
/// All places are those of the wall. What the line shows and what the shot does are the same list of points.
/// </summary>
public sealed class BubbleAim
{
    /// <summary>Shots are thinner than they look, so that they slip through gaps.</summary>
    private const float raycastRadius = 20;

    /// <summary>As wide as it looks, but what only touches its side stays.</summary>
    private const float raycastRadiusFire = 36;

    /// <summary>Even the flattest shot has arrived by then.</summary>
    private const int MaxCasts = 40;

    private const int MaxFireCasts = 5;

    private readonly List<Vector2> _points = [];

    /// <summary>Begin, turning points and end.</summary>
    public IReadOnlyList<Vector2> Points => _points;

    /// <summary>Where the shot stays; a fire ball does not stay.</summary>
    public (int X, int Y)? Cell { get; private set; }

    public void Clear()
    {
        _points.Clear();
        Cell = null;
    }

    public void Trace<T>(BubbleGrid grid, SlotMap<string, T> placedBubbles, int topRow, Vector2 from, Vector2 way)
        where T : class, IWallBubble
    {
        Clear();
        _points.Add(from);
        for (var cast = 0; cast < MaxCasts; cast++)
        {
            var (length, atCeiling) = ToEdge(grid, topRow, from, way, raycastRadius);
            T? hit = null;
            foreach (var (_, bubble) in placedBubbles)
            {
                if (ToTouch(grid, bubble, from, way, raycastRadius) is not { } distance || distance >= length)
                    continue;
                (hit, length) = (bubble, distance);
            }
            from += way * length;
            if (hit != null || atCeiling)
            {
                Land(grid, placedBubbles, topRow, from, way, length, hit);
                return;
            }
            _points.Add(from);
            way.X = -way.X;
        }
        // Nobody could shoot any more while it is on its way.
        Clear();
    }

    /// <summary>Through the bubbles up to the ceiling, or to the first side wall after it has met some.</summary>
    public void TraceFire<T>(BubbleGrid grid, SlotMap<string, T> placedBubbles, int topRow, Vector2 from, Vector2 way)
        where T : class, IWallBubble
    {
        Clear();
        _points.Add(from);
        for (var cast = 0; cast < MaxFireCasts; cast++)
        {
            var (length, atCeiling) = ToEdge(grid, topRow, from, way, raycastRadiusFire);
            var burns = false;
            foreach (var (_, bubble) in placedBubbles)
                burns |= ToTouch(grid, bubble, from, way, raycastRadiusFire) < length;
            _points.Add(from += way * length);
            if (burns || atCeiling)
                return;
            way.X = -way.X;
        }
    }

    /// <summary>Whether a fire ball that goes straight from one place to the other meets the bubble.</summary>
    public static bool Burns(BubbleGrid grid, IWallBubble bubble, Vector2 from, Vector2 to)
    {
        var way = to - from;
        var length = way.Length();
        return length > 0 && ToTouch(grid, bubble, from, way / length, raycastRadiusFire) <= length;
    }

    /// <summary>Bubbles turn back where their own edge meets the side of the wall.</summary>
    private static (float Length, bool AtCeiling) ToEdge(BubbleGrid grid, int topRow, Vector2 from, Vector2 way, float radius)
    {
        var side = way.X == 0 ? float.PositiveInfinity : ((way.X > 0 ? grid.Right - grid.Width / 2 : grid.Width / 2) - from.X) / way.X;
        var ceiling = grid.GetLocalPositionBasedOnRowCol(0, topRow).Y + grid.Width / 2 - radius;
        var up = (ceiling - from.Y) / way.Y;
        return up <= side ? (MathF.Max(up, 0), true) : (MathF.Max(side, 0), false);
    }

    /// <summary>How far a thrown circle gets before it touches the bubble; none when it goes past.</summary>
    private static float? ToTouch(BubbleGrid grid, IWallBubble bubble, Vector2 from, Vector2 way, float radius)
    {
        var (column, row) = bubble.Coordinates;
        var there = grid.GetLocalPositionBasedOnRowCol(column, row) - from;
        var along = Vector2.Dot(there, way);
        if (along <= 0)
            return null;
        var reach = grid.Width / 2 + radius;
        var depth = reach * reach - (there.LengthSquared() - along * along);
        return depth < 0 ? null : MathF.Max(along - MathF.Sqrt(depth), 0);
    }

    /// <summary>Half a bubble back from where it touches; the shot comes from there, so nobody else is there.</summary>
    private void Land<T>(BubbleGrid grid, SlotMap<string, T> placedBubbles, int topRow, Vector2 at, Vector2 way, float length, T? hit)
        where T : class, IWallBubble
    {
        if (length > grid.Width / 2)
            _points.Add(at - way * grid.Width / 2);
        var place = at - way * new Vector2(grid.Width, grid.Height) / 2;
        // The way back may lead round the corner at the side.
        if (place.X < grid.Width / 2)
            place.X = grid.Width - place.X;
        else if (place.X > grid.Right - grid.Width / 2)
            place.X = 2 * grid.Right - grid.Width - place.X;
        grid.GetSnappedBubbleLocalPosition(place, out var column, out var row);
        var cell = (column, row);
        // Beside a bubble that it has only grazed it would hang in the air.
        if (hit != null && !Holds(cell))
        {
            cell = BubbleShooterHelper
                .CellsAround(hit.Coordinates)
                .Where(free => BubbleGrid.Has(free) && free.Y <= topRow && Holds(free))
                .DefaultIfEmpty(cell)
                .MinBy(free => Vector2.DistanceSquared(grid.GetLocalPositionBasedOnRowCol(free.Item1, free.Item2), place));
        }
        Cell = cell;
        _points.Add(grid.GetLocalPositionBasedOnRowCol(cell.Item1, cell.Item2));

        bool Holds((int X, int Y) free) =>
            !placedBubbles.ContainsKey(BubbleShooterHelper.BubbleKey(free))
            && (free.Y == topRow || placedBubbles.In(BubbleShooterHelper.CellsAround(free)).Any());
    }
}
