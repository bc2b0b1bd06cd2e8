using System.Numerics;

namespace Velmora;

/// <summary>
/// Path of a shot: from the shooter, off the side walls, to the first bubble or the ceiling, and into the cell where it stays. Positions
/// are relative to the wall. The aim line shows the same points that the shot follows.
/// </summary>
public sealed class BubbleAim
{
    /// <summary>Shots are thinner than they look, so that they slip through gaps.</summary>
    private const float raycastRadius = 20;

    /// <summary>A fire ball is as wide as it looks. Bubbles that only touch its side stay.</summary>
    private const float raycastRadiusFire = 36;

    /// <summary>Enough for the flattest shot to arrive.</summary>
    private const int MaxCasts = 40;

    private const int MaxFireCasts = 5;

    private readonly List<Vector2> _points = [];

    /// <summary>Start, turning points and end.</summary>
    public IReadOnlyList<Vector2> Points => _points;

    /// <summary>Cell where the shot stays, or null. A fire ball does not stay.</summary>
    public (int X, int Y)? Cell { get; private set; }

    public void Clear()
    {
        _points.Clear();
        Cell = null;
    }

    public void Trace<T>(BubbleGrid grid, SlotMap<string, T> placedBubbles, int topRow, Vector2 from, Vector2 direction)
        where T : class, IWallBubble
    {
        Clear();
        _points.Add(from);
        for (var cast = 0; cast < MaxCasts; cast++)
        {
            var (length, atCeiling) = ToEdge(grid, topRow, from, direction, raycastRadius);
            T? hit = null;
            foreach (var (_, bubble) in placedBubbles)
            {
                if (ToTouch(grid, bubble, from, direction, raycastRadius) is not { } distance || distance >= length)
                    continue;
                (hit, length) = (bubble, distance);
            }
            from += direction * length;
            if (hit != null || atCeiling)
            {
                Land(grid, placedBubbles, topRow, from, direction, length, hit);
                return;
            }
            _points.Add(from);
            direction.X = -direction.X;
        }
        // Give up: the player could not shoot again while this shot flies.
        Clear();
    }

    /// <summary>
    /// Traces a fire ball through the bubbles. It ends at the ceiling, or at the first side wall after it has burnt some.
    /// </summary>
    public void TraceFire<T>(BubbleGrid grid, SlotMap<string, T> placedBubbles, int topRow, Vector2 from, Vector2 direction)
        where T : class, IWallBubble
    {
        Clear();
        _points.Add(from);
        for (var cast = 0; cast < MaxFireCasts; cast++)
        {
            var (length, atCeiling) = ToEdge(grid, topRow, from, direction, raycastRadiusFire);
            var burns = false;
            foreach (var (_, bubble) in placedBubbles)
                burns |= ToTouch(grid, bubble, from, direction, raycastRadiusFire) < length;
            _points.Add(from += direction * length);
            if (burns || atCeiling)
                return;
            direction.X = -direction.X;
        }
    }

    /// <summary>Whether a fire ball on a straight path between two positions hits the bubble.</summary>
    public static bool Burns(BubbleGrid grid, IWallBubble bubble, Vector2 from, Vector2 to)
    {
        var direction = to - from;
        var length = direction.Length();
        return length > 0 && ToTouch(grid, bubble, from, direction / length, raycastRadiusFire) <= length;
    }

    /// <summary>
    /// Distance to the side wall or the ceiling, whichever is nearer. Shots turn back where their own edge meets the side wall.
    /// </summary>
    private static (float Length, bool AtCeiling) ToEdge(BubbleGrid grid, int topRow, Vector2 from, Vector2 direction, float radius)
    {
        var side =
            direction.X == 0
                ? float.PositiveInfinity
                : ((direction.X > 0 ? grid.Right - grid.Width / 2 : grid.Width / 2) - from.X) / direction.X;
        var ceiling = grid.GetLocalPositionBasedOnRowCol(0, topRow).Y + grid.Width / 2 - radius;
        var up = (ceiling - from.Y) / direction.Y;
        return up <= side ? (MathF.Max(up, 0), true) : (MathF.Max(side, 0), false);
    }

    /// <summary>Distance that a circle moves before it touches the bubble, or null if it misses.</summary>
    private static float? ToTouch(BubbleGrid grid, IWallBubble bubble, Vector2 from, Vector2 direction, float radius)
    {
        var (column, row) = bubble.Coordinates;
        var there = grid.GetLocalPositionBasedOnRowCol(column, row) - from;
        var along = Vector2.Dot(there, direction);
        if (along <= 0)
            return null;
        var reach = grid.Width / 2 + radius;
        var depth = reach * reach - (there.LengthSquared() - along * along);
        return depth < 0 ? null : MathF.Max(along - MathF.Sqrt(depth), 0);
    }

    /// <summary>Chooses the cell half a bubble back from the touch. It is free, because the shot has just passed it.</summary>
    private void Land<T>(BubbleGrid grid, SlotMap<string, T> placedBubbles, int topRow, Vector2 at, Vector2 direction, float length, T? hit)
        where T : class, IWallBubble
    {
        if (length > grid.Width / 2)
            _points.Add(at - direction * grid.Width / 2);
        var place = at - direction * new Vector2(grid.Width, grid.Height) / 2;
        // Moving back may lead around a corner at the side wall.
        if (place.X < grid.Width / 2)
            place.X = grid.Width - place.X;
        else if (place.X > grid.Right - grid.Width / 2)
            place.X = 2 * grid.Right - grid.Width - place.X;
        grid.GetSnappedBubbleLocalPosition(place, out var column, out var row);
        var cell = (column, row);
        // A shot that only grazed a bubble could end in a cell without neighbours. Use a free cell around that bubble.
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
