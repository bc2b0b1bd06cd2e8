namespace Velmora;

/// <summary>One game of a duel, seen by the signed-in player. The player who picked the minigame plays first.</summary>
public sealed class PingPongGame(string gameId, string localId)
{
    private PingPongGameData? _data;
    private int? _playerScore,
        _opponentScore;

    public string GameId => gameId;
    public bool IsInitialized => _data != null;
    public string? Minigame => _data?.minigame;
    public MinigameGameType MinigameGameType => _data?.minigameGameType ?? default;
    public string? dynamicConfigId => _data?.dynamicConfigId;
    public string? PingPongRelationshipId => _data?.relationshipId;
    public long LastUpdatedTime => _data?.lastUpdateTime ?? 0;
    public IReadOnlyList<PingPongGameScore>? Scores => _data?.scores;

    private PingPongGameScore? PlayerTurn => _data?.scores.Find(turn => turn.playerId == localId);
    private PingPongGameScore? OpponentTurn => _data?.scores.Find(turn => turn.playerId != localId);

    // A known score stays, even when a later record lacks it.
    public int? PlayerScore => _playerScore ??= PlayerTurn?.score;
    public int? OpponentScore => _opponentScore = OpponentTurn?.score ?? _opponentScore;
    public bool PlayerSurrendered => PlayerTurn?.surrendered == true;
    public bool OpponentSurrendered => OpponentTurn?.surrendered == true;

    public bool PlayerSelectedGame => _data?.playerSelected == localId;
    public bool IsPlayerTurn => _data?.IsTurnOf(localId) == true;
    public bool IsComplete => !string.IsNullOrEmpty(_data?.winner);
    public bool PlayerWonGame => _data?.winner == localId;

    /// <summary>Both scores are equal. The player who did not pick the game wins it.</summary>
    public bool IsDraw => PlayerScore == OpponentScore && !PlayerSurrendered && !OpponentSurrendered;
    public bool PlayerHasPendingReward => _data?.rewardAvailable.Contains(localId) == true;

    // State of the list that shows the game.
    public bool IsActiveGame { get; set; }
    public bool HasLocalScoreToAnimate { get; set; }
    public bool HasOpponentScoreToAnimate { get; set; }
    public IPlayer? Opponent { get; set; }

    /// <summary>The game's number within the week.</summary>
    public int? MatchNumber { get; set; }

    internal PingPongGameData? Data => _data;

    public void Update(PingPongGameData data) => _data = data;
}
