namespace Velmora;

/// <summary>Where a duel stands for one of its two players: what the relationship's screen, cards and rows all show.</summary>
/// <param name="HasGameReward">The reward of the last game can be claimed.</param>
/// <param name="HasWeekSummary">A finished week waits to be looked at.</param>
public readonly record struct DuelStanding(PingPongRelationship.State State, bool HasGameReward, bool HasWeekSummary)
{
    /// <param name="active">The running game; none also when its record has not arrived.</param>
    /// <param name="finished">The last game, whose rewards may wait.</param>
    public static DuelStanding Of(PingPongRelationshipData duel, PingPongGameData? active, PingPongGameData? finished, string playerId) =>
        new(
            StateOf(duel, active, playerId),
            finished?.rewardAvailable.Contains(playerId) == true,
            duel.weeklyTracking.Exists(week => week.rewardAvailable.Contains(playerId))
        );

    private static PingPongRelationship.State StateOf(PingPongRelationshipData duel, PingPongGameData? active, string playerId)
    {
        var bothAccepted = duel.acceptedPlayerIds.Count >= 2;
        if (!bothAccepted && !duel.acceptedPlayerIds.Contains(playerId))
            return PingPongRelationship.State.Invited;
        if (active?.IsTurnOf(playerId) == true)
            return PingPongRelationship.State.PlayerTurn;
        if (active != null)
            return bothAccepted ? PingPongRelationship.State.OpponentTurn : PingPongRelationship.State.InvitePending;
        // Whoever invites also picks the first game.
        return !bothAccepted || duel.nextGameSelector == playerId
            ? PingPongRelationship.State.PlayerChoice
            : PingPongRelationship.State.OpponentChoice;
    }
}
