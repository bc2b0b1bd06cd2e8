namespace Velmora;

/// <summary>Several games played in a row, with one score each.</summary>
public class GameSequenceSession
{
    public GameSequenceSession(TournamentGameInfo[] games)
    {
        this.games = games;
        scores = new int[games.Length];
        videoWatchedPerRound = new bool[games.Length];
    }

    public TournamentGameInfo[] games { get; }

    /// <summary>One score for each game, 0 until it is played.</summary>
    public int[] scores { get; }

    /// <summary>For each game, whether its round was replayed.</summary>
    public bool[] videoWatchedPerRound { get; }

    /// <summary>Index of the next game. Equal to the number of games once all are played.</summary>
    public int currentRound { get; private set; }
    public bool isComplete => currentRound == games.Length;
    public float normalizedProgress => (float)currentRound / games.Length;
    public TournamentGameInfo? currentGameConfig => isComplete ? null : games[currentRound];

    /// <summary>The scores are being sent, or the entry was given up.</summary>
    public bool isSubmitting { get; set; }

    /// <summary>XP earned by the last game.</summary>
    public XPReceipt xpReceipt { get; set; }

    public virtual void CommitRoundScore(int score) => scores[currentRound++] = score;
}
