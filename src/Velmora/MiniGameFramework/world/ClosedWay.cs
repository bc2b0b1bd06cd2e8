namespace Velmora;

/// <summary>
/// Levels come from other players, and some close the way: nobody could win or lose such a round. Whoever gets no further for long
/// is let through, and sooner after that.
/// </summary>
/// <param name="reach">So far around the hero the way opens.</param>
public sealed class ClosedWay(float reach)
{
    private const float Long = 15,
        Sooner = 3,
        Vanishing = 0.3f;

    private readonly List<Collider> _found = [];
    private float _patience = Long,
        _furthest = float.NegativeInfinity,
        _waited;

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
        var world = WorldRoot.Of(hero);
        var place = world.PlaceOf(hero);
        world.Physics.Overlapping(new Area(place.X - reach, place.Y - reach, 2 * reach, 2 * reach), _found);
        foreach (
            var thing in _found
                .Where(hull => !hull.Trigger)
                .Select(hull => hull.Node.Above<ConfigurableMinigameAsset>())
                .Where(thing => level.Contains(thing))
                .Distinct()
        )
        {
            thing!.Node.ScaleTo(0, Vanishing).Ease(Ease.InBack).OnEnd(() => thing.Node.On = false);
        }
    }
}
