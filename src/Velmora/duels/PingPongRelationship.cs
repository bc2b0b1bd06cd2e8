namespace Velmora;

/// <summary>The duel between the signed-in player and one opponent.</summary>
public sealed class PingPongRelationship(string relationshipId, PingPongManager duels, PlayerManager players, ILocalUser localUser)
{
    public enum State { Invited = 2, PlayerTurn, PlayerChoice, OpponentTurn, OpponentChoice, InvitePending }

    private PingPongRelationshipData _data = new();

    public string RelationshipId => relationshipId;
    public IPlayer? Opponent { get; private set; }
    public PingPongGame? ActivePingPongGame { get; private set; }
    public PingPongGame? PendingRewardsGame { get; private set; }
    public State CurrentState { get; private set; }
    public bool HasGameReward { get; private set; }

    public long LastUpdatedTime => _data.lastUpdateTime;
    public bool IsMutedByLocalPlayer => _data.muted;
    public bool OpponentHasAccepted => Opponent != null && _data.acceptedPlayerIds.Contains(Opponent.velmoraID);

    /// <summary>The running week.</summary>
    public PingPongWeeklyRecord? CurrentWeeklyRecord => _data.weeklyTracking.Find(week => week.rewardAvailable.Count == 0);

    /// <summary>A finished week whose reward the player has not claimed.</summary>
    public PingPongWeeklyRecord? PreviousWeeklyRecord =>
        _data.weeklyTracking.Find(week => week.rewardAvailable.Contains(localUser.velmoraID));

    public PingPongWeeklyRecord? ActiveWeeklyRecord => PreviousWeeklyRecord ?? CurrentWeeklyRecord;
    public bool HasWeeklySummary => PreviousWeeklyRecord != null;
    public bool HasAnyReward => HasWeeklySummary || HasGameReward;
    public int LocalPlayerWinCount => Wins(IsPlayerOne);
    public int OpponentWinCount => Wins(!IsPlayerOne);

    /// <summary>A robot that has invited as often as it may.</summary>
    public bool IsCompletedBotRelationship =>
        Opponent is { isBot: true } bot && CurrentState != State.PlayerTurn
        && localUser.GetPlayerBotDataRecord(bot.velmoraID) is { } record && record.inviteCount >= record.maxInvites;

    private bool IsPlayerOne => _data.playerOneId == localUser.velmoraID;

    private int Wins(bool ofPlayerOne) =>
        (ofPlayerOne ? ActiveWeeklyRecord?.playerOneWinCount : ActiveWeeklyRecord?.playerTwoWinCount) ?? 0;

    public void Update(PingPongRelationshipData data)
    {
        _data = data;
        Opponent = players.Get(IsPlayerOne ? data.playerTwoId : data.playerOneId);
        ActivePingPongGame = duels.GetGame(data.activePingPongGameId);
        PendingRewardsGame = duels.GetGame(data.pendingRewardsGameId);
        HasGameReward = PendingRewardsGame is { PlayerHasPendingReward: true };
        CurrentState = FindState();
    }

    private State FindState()
    {
        var bothAccepted = _data.acceptedPlayerIds.Count >= 2;
        if (!bothAccepted && !_data.acceptedPlayerIds.Contains(localUser.velmoraID))
            return State.Invited;
        if (ActivePingPongGame is { } game)
        {
            return game.IsPlayerTurn ? State.PlayerTurn
                : bothAccepted ? State.OpponentTurn
                : State.InvitePending;
        }

        return !bothAccepted || _data.nextGameSelector == localUser.velmoraID ? State.PlayerChoice : State.OpponentChoice;
    }
}
