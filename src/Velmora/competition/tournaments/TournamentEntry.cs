namespace Velmora;

/// <summary>One try of the local player in a room.</summary>
public interface ITournamentEntry
{
    /// <summary>By this the server knows an entry that comes a second time.</summary>
    string id { get; }
    ITournament tournamentDescriptor { get; }

    /// <summary>The room after the entry has counted.</summary>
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

    /// <summary>The scores by the keys of their games.</summary>
    public IReadOnlyDictionary<string, long> minigameTimes => _minigameTimes;

    public override void CommitRoundScore(int score)
    {
        // A game that comes twice has both scores under its key.
        var key = currentGameConfig!.gameKey;
        _minigameTimes[key] = _minigameTimes.GetValueOrDefault(key) + score;
        base.CommitRoundScore(score);
    }
}
