namespace Velmora;

/// <summary>One attempt of the local player in a tournament room.</summary>
public interface ITournamentEntry
{
    /// <summary>The server recognises an entry that is sent twice by this id.</summary>
    string id { get; }
    ITournament tournamentDescriptor { get; }

    /// <summary>The room after the server has counted the entry; null before.</summary>
    ITournament? responseTournament { get; set; }
    bool hasSubmitted { get; }
    bool isSubmitting { get; set; }
    TournamentGameInfo[] games { get; }
    int[] scores { get; }
    IReadOnlyDictionary<string, long> minigameTimes { get; }
    int currentRound { get; }
    TournamentGameInfo? currentGameConfig { get; }
    bool isComplete { get; }
    XPReceipt xpReceipt { get; set; }
    bool[] videoWatchedPerRound { get; }
    void CommitRoundScore(int score);
}

public sealed class TournamentEntry(ITournament room) : GameSequenceSession(room.games), ITournamentEntry
{
    private readonly Dictionary<string, long> _minigameTimes = [];

    public string id { get; } = Guid.NewGuid().ToString();
    public ITournament tournamentDescriptor => room;
    public ITournament? responseTournament { get; set; }
    public bool hasSubmitted => responseTournament != null;

    /// <summary>Scores by game key.</summary>
    public IReadOnlyDictionary<string, long> minigameTimes => _minigameTimes;

    public override void CommitRoundScore(int score)
    {
        // A tournament can contain a game twice. Both scores are added under its key.
        var key = currentGameConfig!.gameKey;
        _minigameTimes[key] = _minigameTimes.GetValueOrDefault(key) + score;
        base.CommitRoundScore(score);
    }
}
