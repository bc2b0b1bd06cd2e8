namespace Velmora;

/// <summary>Games played one after the other, each for one score.</summary>
public class GameSequenceSession
{
    public GameSequenceSession(TournamentGameInfo[] games)
    {
        this.games = games;
        scores = new int[games.Length];
        videoWatchedPerRound = new bool[games.Length];
    }

    public TournamentGameInfo[] games { get; }

    /// <summary>One for each game, 0 until it is played.</summary>
    public int[] scores { get; }

    /// <summary>The rounds that were started again.</summary>
    public bool[] videoWatchedPerRound { get; }

    /// <summary>The next game's place; their number once all are played.</summary>
    public int currentRound { get; private set; }
    public bool isComplete => currentRound == games.Length;
    public float normalizedProgress => (float)currentRound / games.Length;
    public TournamentGameInfo? currentGameConfig => isComplete ? null : games[currentRound];

    /// <summary>On its way to the server, or given up.</summary>
    public bool isSubmitting { get; set; }

    /// <summary>What the last game earned.</summary>
    public XPReceipt xpReceipt { get; set; }

    public virtual void CommitRoundScore(int score) => scores[currentRound++] = score;
}
