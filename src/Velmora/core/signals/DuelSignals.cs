/*
 * Signals about duels: changes to relationships and games, the choices made before a duel, and
 * views and claims afterwards. They only carry data. Fields initialised with null! are null until
 * the sender fills them, so it must do that before sending.
 */
namespace Velmora;

[Signal]
public sealed class PingPongRelationshipUpdateSignal
{
    /// <summary>Null after a declined invitation.</summary>
    public PingPongRelationship? updatedRelationship;
}

[Signal]
public sealed class PingPongRelationshipAddedSignal
{
    public PingPongRelationship addedRelationship = null!;
}

[Signal]
public sealed class PingPongRelationshipRemovedSignal
{
    public PingPongRelationship removedRelationship = null!;
}

[Signal]
public sealed class PingPongGameUpdateSignal
{
    public PingPongGame updatedPingPongGame = null!;
}

/// <summary>Tells the duel manager from which screen the next duel is started.</summary>
[Signal]
public sealed class PingPongUpdateSourceSignal
{
    /// <summary>
    /// Holds the enum's zero value until the sender sets it, so a forgotten assignment looks like a
    /// real choice.
    /// </summary>
    public PingPongCreateRelationshipPlacement PlacementId;
}

[Signal]
public sealed class PingPongWeeklyRewardClaimedSignal;

[Signal]
public sealed class LocalPlayerClickedPvpRandomPlaySignal;

[Signal]
public sealed class SelectedRandomPvpSignal;

[Signal]
public sealed class SelectedPvpStartOptionSignal
{
    public PvpStartOption pvpStartOption;
}

[Signal]
public sealed class ViewedPvpSummarySignal
{
    public PingPongGame game = null!;
}
