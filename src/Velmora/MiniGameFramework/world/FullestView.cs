using System.Numerics;

namespace Velmora;

/// <summary>Watches a round for the moment that shows most of what its maker built beside its hero: that picture stands for the level.</summary>
/// <param name="side">Of the square that is cut out, in the world.</param>
/// <param name="hero">Its size: the square holds all of it, and nothing may hide it.</param>
internal sealed class FullestView(float side, float hero)
{
    private const int Steps = 4;

    /// <summary>A picture takes its time: one that is hardly fuller is not worth it.</summary>
    private const float Fuller = 1.15f;

    private readonly List<Area> _near = [];
    private float _most,
        _last;

    /// <summary>In every frame. Things further off than the square reaches cost nothing.</summary>
    /// <returns>The middle of the square, at the moment when a view begins to empty that was the fullest so far.</returns>
    public Vector2? Look(WorldRoot world, Vector2 place, IEnumerable<Node> things)
    {
        _near.Clear();
        _near.AddRange(things.Select(thing => Around(world.PlaceOf(thing), thing.Box.Size)).Where(Around(place, new(2 * side)).Overlaps));
        var (middle, full) = (place, 0f);
        var step = (side - hero) / 2 / Steps;
        for (var x = -Steps; x <= Steps; x++)
        {
            // Over the icon's upper edge hangs the awning of its stall.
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

    /// <summary>Several things that one recognises are more than a large one, and a whole one is more than a half.</summary>
    private float Worth(float covered) => MathF.Min(covered, side * side / 16) + covered / 4;

    private static Area Around(Vector2 middle, Vector2 size) => new(middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y);

    private static float Covered(Area seen, Area thing) =>
        MathF.Max(0, MathF.Min(seen.Right, thing.Right) - MathF.Max(seen.X, thing.X))
        * MathF.Max(0, MathF.Min(seen.Top, thing.Top) - MathF.Max(seen.Y, thing.Y));
}
