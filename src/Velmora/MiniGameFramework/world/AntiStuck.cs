using System.Numerics;

namespace Velmora;

/// <summary>
/// Removes obstacles around a hero that is stuck. Another player's level may have no free path, so its round could never end.
/// </summary>
/// <param name="reach">Distance from the hero in which obstacles are removed at first.</param>
public sealed class AntiStuck(float reach)
{
    /// <summary>Seconds without progress before the first removal, and before each later one.</summary>
    private const float FirstWait = 15,
        NextWait = 3;

    /// <summary>After this many removals, the distance doubles each time. Otherwise, hundreds of walls in a row would take hours.</summary>
    private const int NearRemovals = 8;

    private const float VanishSeconds = 0.3f;

    private readonly List<Collider> _found = [];
    private float _wait = FirstWait,
        _furthest = float.NegativeInfinity,
        _waited;
    private int _removals;

    /// <summary>Removes objects that overlap the hero at the start. They would push the hero off the course.</summary>
    public void Free(Node hero, IReadOnlyList<ConfigurableMinigameAsset> level)
    {
        foreach (var thing in Around(hero, hero.Box.Size / 2, level))
            thing.Node.On = false;
    }

    /// <summary>Call this in each frame in which the player tries to move the hero.</summary>
    /// <param name="progress">Must increase as the hero moves forward.</param>
    /// <param name="level">The objects that may be removed.</param>
    public void Watch(Node hero, float progress, IReadOnlyList<ConfigurableMinigameAsset> level)
    {
        if (progress > _furthest)
        {
            (_furthest, _waited) = (progress, 0);
            return;
        }
        _waited += App.Clock.Delta;
        if (_waited < _wait)
            return;
        (_waited, _wait) = (0, NextWait);
        foreach (var thing in Around(hero, new(reach), level))
            thing.Node.ScaleTo(0, VanishSeconds).Ease(Ease.InBack).OnEnd(() => thing.Node.On = false);
        if (++_removals > NearRemovals)
            reach *= 2;
    }

    private List<ConfigurableMinigameAsset> Around(Node hero, Vector2 reach, IReadOnlyList<ConfigurableMinigameAsset> level)
    {
        var world = WorldRoot.Of(hero);
        var corner = world.PlaceOf(hero) - reach;
        world.Physics.Overlapping(new Area(corner.X, corner.Y, 2 * reach.X, 2 * reach.Y), _found);
        return
        [
            .. _found
                .Where(hull => !hull.Trigger)
                .Select(hull => hull.Node.FindParent<ConfigurableMinigameAsset>())
                .OfType<ConfigurableMinigameAsset>()
                .Where(level.Contains)
                .Distinct(),
        ];
    }
}
