namespace Velmora;

/// <summary>Implemented by screens that can start a duel.</summary>
public interface ICreateRelationshipPlacementProvider
{
    PingPongCreateRelationshipPlacement Placement { get; }
}
