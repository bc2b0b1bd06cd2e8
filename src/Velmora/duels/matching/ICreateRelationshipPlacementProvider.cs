namespace Velmora;

/// <summary>Knows where on the screens a duel begins.</summary>
public interface ICreateRelationshipPlacementProvider
{
    PingPongCreateRelationshipPlacement Placement { get; }
}
