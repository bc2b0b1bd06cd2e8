using System.Numerics;

namespace Velmora;

/// <summary>
/// Levels come from other players, and some close the way: nobody could win or lose such a round. Whoever gets no further for long
/// is let through, and sooner after that. Hundreds of walls in a row would take hours: after a few, the way opens further each time.
/// </summary>
/// <param name="reach">So far around the hero the way opens at first.</param>
public sealed class ClosedWay(float reach)
{
    private const float Long = 15,
        Sooner = 3,
        Further = 2,
        Vanishing = 0.3f;
    private const int Few = 8;

    private readonly List<Collider> _found = [];
    private float _patience = Long,
        _furthest = float.NegativeInfinity,
        _waited;
    private int _opened;

    /// <summary>Before the start: what stands on the hero would throw it out of the course.</summary>
    public void Free(Node hero, IReadOnlyList<ConfigurableMinigameAsset> level)
    {
        foreach (var thing in Around(hero, hero.Box.Size / 2, level))
            thing.Node.On = false;
    }

    /// <summary>In every frame in which the hero tries.</summary>
    /// <param name="reached">How far it has come.</param>
    /// <param name="level">What may stand in its way.</param>
    public void Watch(Node hero, float reached, IReadOnlyList<ConfigurableMinigameAsset> level)
    {
        if (reached > _furthest)
        {
            (_furthest, _waited) = (reached, 0);
            return;
        }
        _waited += App.Clock.Delta;
        if (_waited < _patience)
            return;
        (_waited, _patience) = (0, Sooner);
        foreach (var thing in Around(hero, new(reach), level))
            thing.Node.ScaleTo(0, Vanishing).Ease(Ease.InBack).OnEnd(() => thing.Node.On = false);
        if (++_opened > Few)
            reach *= Further;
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
                .Select(hull => hull.Node.Above<ConfigurableMinigameAsset>())
                .OfType<ConfigurableMinigameAsset>()
                .Where(level.Contains)
                .Distinct(),
        ];
    }
}
