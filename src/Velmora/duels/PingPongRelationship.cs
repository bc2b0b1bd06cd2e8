namespace Velmora;

/// <summary>The duel between the signed-in player and one opponent.</summary>
public sealed class PingPongRelationship(string relationshipId, PingPongManager duels, PlayerManager players, ILocalUser localUser)
{
    public enum State
    {
        Invited = 2,
        PlayerTurn,
        PlayerChoice,
        OpponentTurn,
        OpponentChoice,
        InvitePending,
    }

    private PingPongRelationshipData? _data;
    private string? _viewedWeek;

    /// <summary>Empty after the duel was withdrawn.</summary>
    public string RelationshipId { get; private set; } = relationshipId;
    public IPlayer? Opponent { get; private set; }
    public PingPongGame? ActivePingPongGame { get; set; }
    public PingPongGame? PendingRewardsGame { get; private set; }
    public State CurrentState { get; private set; }
    public bool HasGameReward { get; set; }

    /// <summary>The player has seen the summary of the finished week, even if the server does not know yet.</summary>
    public bool WeekSummaryViewed
    {
        get => _viewedWeek != null;
        set => _viewedWeek = value ? PreviousWeeklyRecord?.weekId : null;
    }

    /// <summary>
    /// The key of the running game. If there is none, the last game with an unseen result, unless the player is about to pick the next one.
    /// </summary>
    public string? ShownMinigame =>
        ActivePingPongGame?.Minigame ?? (HasGameReward && CurrentState != State.PlayerChoice ? PendingRewardsGame?.Minigame : null);

    /// <summary>An invitation whose sender has not played yet, so it cannot be accepted.</summary>
    public bool IsWithoutGame => CurrentState == State.Invited && ActivePingPongGame is not { Scores.Count: > 0 };

    public long LastUpdatedTime => _data?.lastUpdateTime ?? 0;
    public bool OpponentHasAccepted => Opponent != null && _data?.acceptedPlayerIds.Contains(Opponent.velmoraID) == true;

    public bool IsMutedByLocalPlayer => _data?.muted == true;

    /// <summary>The record of the current week.</summary>
    public PingPongWeeklyRecord? CurrentWeeklyRecord => _data?.weeklyTracking.Find(week => week.rewardAvailable.Count == 0);

    /// <summary>A finished week that the player has not viewed yet; null when there is none.</summary>
    public PingPongWeeklyRecord? PreviousWeeklyRecord =>
        _data?.weeklyTracking.Find(week => week.weekId != _viewedWeek && week.rewardAvailable.Contains(localUser.velmoraID));

    public PingPongWeeklyRecord? ActiveWeeklyRecord => PreviousWeeklyRecord ?? CurrentWeeklyRecord;
    public bool HasWeeklySummary => PreviousWeeklyRecord != null;
    public bool HasAnyReward => HasWeeklySummary || HasGameReward;
    public int LocalPlayerWinCount => Wins(IsPlayerOne);
    public int OpponentWinCount => Wins(!IsPlayerOne);

    /// <summary>A robot that has sent its maximum number of invitations.</summary>
    public bool IsCompletedBotRelationship =>
        Opponent is { isBot: true } bot
        && CurrentState != State.PlayerTurn
        && localUser.GetPlayerBotDataRecord(bot.velmoraID) is { } record
        && record.inviteCount >= record.maxInvites;

    private bool IsPlayerOne => _data?.playerOneId == localUser.velmoraID;

    public PingPongWeeklyRecord? GetWeeklyRecordById(string? weekId) => _data?.weeklyTracking.Find(week => week.weekId == weekId);

    private int Wins(bool ofPlayerOne) =>
        (ofPlayerOne ? ActiveWeeklyRecord?.playerOneWinCount : ActiveWeeklyRecord?.playerTwoWinCount) ?? 0;

    public void Update(PingPongRelationshipData data)
    {
        _data = data;
        Opponent = players.Get(IsPlayerOne ? data.playerTwoId : data.playerOneId);
        ActivePingPongGame = duels.GetGame(data.activePingPongGameId);
        PendingRewardsGame = duels.GetGame(data.pendingRewardsGameId);
        UpdateState();
    }

    public void UpdateState()
    {
        if (_data == null)
        {
            Log.Error("Cannot properly calculate state because Data is null");
            return;
        }
        (CurrentState, HasGameReward, _) = DuelStanding.Of(_data, ActivePingPongGame?.Data, PendingRewardsGame?.Data, localUser.velmoraID);
    }

    /// <summary>Clears the withdrawn duel. Screens that still hold it notice the empty id.</summary>
    public void Dispose()
    {
        RelationshipId = "";
        _data = null;
        Opponent = null;
        ActivePingPongGame = null;
    }
}
