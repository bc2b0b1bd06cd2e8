namespace Velmora;

/// <summary>The state of a duel for one of its two players, as its screen, cards and rows show it.</summary>
/// <param name="HasGameReward">The reward of the last game can be claimed.</param>
/// <param name="HasWeekSummary">A finished week that the player has not viewed yet.</param>
public readonly record struct DuelStanding(PingPongRelationship.State State, bool HasGameReward, bool HasWeekSummary)
{
    /// <param name="active">The current game; null also while its record has not arrived.</param>
    /// <param name="finished">The last game, whose reward may still be unclaimed.</param>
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
        // The player who invites also picks the first game.
        return !bothAccepted || duel.nextGameSelector == playerId
            ? PingPongRelationship.State.PlayerChoice
            : PingPongRelationship.State.OpponentChoice;
    }
}
