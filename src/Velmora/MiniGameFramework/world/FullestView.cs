using System.Numerics;

namespace Velmora;

/// <summary>
/// Finds the moment of a round that shows most of the level's objects near the hero. A screenshot of it becomes the picture of
/// the level.
/// </summary>
/// <param name="side">Side length of the square picture in world units.</param>
/// <param name="hero">Size of the hero, which must be fully visible in the picture.</param>
internal sealed class FullestView(float side, float hero)
{
    private const int Steps = 4;

    /// <summary>Factor by which a view must be fuller than the last one. Each screenshot takes time.</summary>
    private const float Fuller = 1.15f;

    private readonly List<Area> _near = [];
    private float _most,
        _last;

    /// <summary>Call this in each frame. Objects far from the square take no time.</summary>
    /// <returns>The middle of the square when the fullest view so far begins to get emptier. Null in all other frames.</returns>
    public Vector2? Look(WorldRoot world, Vector2 place, IEnumerable<Node> things)
    {
        _near.Clear();
        _near.AddRange(things.Select(thing => Around(world.PlaceOf(thing), thing.Box.Size)).Where(Around(place, new(2 * side)).Overlaps));
        var (middle, full) = (place, 0f);
        var step = (side - hero) / 2 / Steps;
        for (var x = -Steps; x <= Steps; x++)
        {
            // Shift the view down by one step at most: the roof of the stall covers the upper edge of the icon.
            for (var y = -1; y <= Steps; y++)
            {
                var at = place + step * new Vector2(x, y);
                var seen = Around(at, new(side));
                var covered = _near.Sum(thing => Worth(Covered(seen, thing)));
                if (covered > full || covered == full && Vector2.Distance(at, place) < Vector2.Distance(middle, place))
                    (middle, full) = (at, covered);
            }
        }
        if (_near.Exists(thing => Covered(Around(place, new(hero / 2)), thing) > 0))
            full = 0;
        var isBest = full < _last && _last > _most * Fuller;
        if (isBest)
            _most = _last;
        _last = full;
        return isBest ? middle : null;
    }

    /// <summary>
    /// Value of a visible object. Several recognisable objects count more than a single large one, and whole ones more than
    /// parts.
    /// </summary>
    private float Worth(float covered) => MathF.Min(covered, side * side / 16) + covered / 4;

    private static Area Around(Vector2 middle, Vector2 size) => new(middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y);

    private static float Covered(Area seen, Area thing) =>
        MathF.Max(0, MathF.Min(seen.Right, thing.Right) - MathF.Max(seen.X, thing.X))
        * MathF.Max(0, MathF.Min(seen.Top, thing.Top) - MathF.Max(seen.Y, thing.Y));
}
