namespace Velmora;

/// <summary>One game of a duel, as the server sends it.</summary>
public sealed class PingPongGameData
{
    public string pingPongGameId = "",
        relationshipId = "",
        minigame = "";

    /// <summary>The player who picked the minigame and plays first.</summary>
    public string? playerSelected;
    public MinigameGameType minigameGameType;

    /// <summary>Id of the stored options when the player changed the game; null for an unchanged game.</summary>
    public string? dynamicConfigId;
    public List<PingPongGameScore> scores = [];
    public string? winner;

    /// <summary>Players who have a reward to claim.</summary>
    public List<string> rewardAvailable = [];
    public long lastUpdateTime;

    public bool IsTurnOf(string playerId) => scores.Count == (playerSelected == playerId ? 0 : 1);
}

/// <summary>One player's turn.</summary>
public sealed class PingPongGameScore
{
    public string playerId = "";
    public int score;
    public bool surrendered;
}

/// <summary>The duel of two players, as the server sends it.</summary>
public sealed class PingPongRelationshipData
{
    public string relationshipId = "",
        playerOneId = "",
        playerTwoId = "";
    public List<PingPongWeeklyRecord> weeklyTracking = [];
    public string? activePingPongGameId,
        pendingRewardsGameId;

    public string? nextGameSelector;
    public long lastUpdateTime;
    public List<string> acceptedPlayerIds = [];
    public bool muted;
}

/// <summary>The games won in one week of a duel.</summary>
public sealed class PingPongWeeklyRecord
{
    public string weekId = "";
    public int playerOneWinCount,
        playerTwoWinCount;

    /// <summary>Players who can claim the week's reward. Empty for the current week.</summary>
    public List<string> rewardAvailable = [];
    public long weekStartTime,
        weekEndTime;
}

/// <summary>A finished week over all duels of the player, with a reward to claim.</summary>
public sealed class PingPongWeekSummary
{
    public long startTime,
        endTime;
    public int relationshipCount;
    public RewardConfig reward = new();
}
