namespace Velmora;

public sealed class PingPongRelationshipUpdateSignal
{
    public PingPongRelationship updatedRelationship = null!;
}

public sealed class PingPongRelationshipAddedSignal
{
    public PingPongRelationship addedRelationship = null!;
}

public sealed class PingPongRelationshipRemovedSignal
{
    public PingPongRelationship removedRelationship = null!;
}

public sealed class PingPongGameUpdateSignal
{
    public PingPongGame updatedPingPongGame = null!;
}

/// <summary>Tells the duel manager where the next relationship is being started.</summary>
public sealed class PingPongUpdateSourceSignal
{
    public PingPongCreateRelationshipPlacement PlacementId;
}

public sealed class PingPongWeeklyRewardClaimedSignal;

public sealed class LocalPlayerClickedPvpRandomPlaySignal;

public sealed class SelectedRandomPvpSignal;

public sealed class SelectedPvpStartOptionSignal
{
    public PvpStartOption pvpStartOption;
}

public sealed class ViewedPvpSummarySignal
{
    public PingPongGame game = null!;
}
