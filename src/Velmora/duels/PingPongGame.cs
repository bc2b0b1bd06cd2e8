namespace Velmora;

/// <summary>One game of a duel, seen by the signed-in player. Whoever picked the minigame plays first.</summary>
public sealed class PingPongGame(string gameId, string localId)
{
    private PingPongGameData? _data;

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

    public int? PlayerScore => PlayerTurn?.score;
    public bool PlayerSurrendered => PlayerTurn?.surrendered == true;
    public int? OpponentScore => OpponentTurn?.score;
    public bool OpponentSurrendered => OpponentTurn?.surrendered == true;

    public bool PlayerSelectedGame => _data?.playerSelected == localId;
    public bool IsPlayerTurn => _data?.scores.Count == (PlayerSelectedGame ? 0 : 1);
    public bool IsComplete => !string.IsNullOrEmpty(_data?.winner);
    public bool PlayerWonGame => _data?.winner == localId;
    public bool PlayerHasPendingReward => _data?.rewardAvailable.Contains(localId) == true;

    public void Update(PingPongGameData data) => _data = data;
}
