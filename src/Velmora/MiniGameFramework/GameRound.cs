namespace Velmora;

/// <summary>One round of a minigame: its game, mode, seed and result.</summary>
public sealed class GameRound
{
    private MinigameDetails? _details;
    private BaseGameConfig? _config;
    private bool _isComplete;

    public string RoundId { get; set; } = Guid.NewGuid().ToString();

    public MinigameDetails? minigameDetails
    {
        get => _details;
        set
        {
            _details = value;
            _config = null;
        }
    }

    /// <summary>The player's changes to the standard configuration. Null for the standard game.</summary>
    public string? modConfigJSON;

    /// <summary>A complete configuration that replaces the one from the catalogue, or null.</summary>
    public string? customConfigJson;

    public int roundNumber;

    /// <summary>The duel or tournament of this round, or null.</summary>
    public string? matchId;

    public MiniGameModes mode = MiniGameModes.Tutorial;
    public bool isReplay;

    public int coinsSpent;
    public int xpEarned;
    public bool isSurrender;
    public bool? timerExpired;
    public int userScore;
    public int penaltyCount;

    /// <summary>Correct answers and their maximum. (0, 0) if the game does not count them.</summary>
    public (int Right, int Of) achieved;

    /// <summary>The counted things, as in "3 of 12 bricks".</summary>
    public string achievedWhat = "right";

    /// <summary>The player had no score in this game before.</summary>
    public bool isFirstScore;

    public bool IsComplete => _isComplete;

    /// <summary>
    /// The result deserves praise: the player has points and at least two thirds of the answers are correct, which is more than
    /// guessing gives.
    /// </summary>
    public bool WentWell => userScore > 0 && achieved.Right * 3 >= achieved.Of * 2;

    public string? minigameKey => _details?.key;

    public string title => _details?.ShownTitle ?? "Game Title";

    public string minigameVersion => modConfigJSON is not null ? nameof(MinigameGameType.Modded) : _details?.GameType.ToString() ?? "";

    /// <summary>
    /// The seed for the random numbers. Both players of a duel get the same one. In other modes, each call returns a new seed, so
    /// read it only once per round.
    /// </summary>
    public string minigameSeed
    {
        get
        {
            var match = $"{matchId}{roundNumber}{minigameKey}{(isReplay ? "R" : "")}";
            return mode switch
            {
                MiniGameModes.PVP => match,
                MiniGameModes.Tournament => match + Now(),
                MiniGameModes.Tutorial => nameof(MiniGameModes.Tutorial),
                _ => Now(),
            };

            static string Now() => $"{App.Clock.UtcNow.ToUnixTimeMilliseconds()}";
        }
    }

    /// <summary>
    /// The configuration of the round. It is read at the first call. Later calls return the same object and ignore <c>T</c>.
    /// </summary>
    public BaseGameConfig? GetMinigameConfig<T>()
        where T : BaseGameConfig, new() =>
        _config ??= string.IsNullOrEmpty(customConfigJson)
            ? _details?.GetGameConfig<T>()
            : MinigameDetails.DeserializeConfigJson<T>(customConfigJson);

    public void Complete(int xpEarned, bool isSurrender, int coinsSpent, int score, int penaltyCount, bool? timerExpired)
    {
        this.xpEarned = xpEarned;
        this.isSurrender = isSurrender;
        this.coinsSpent = coinsSpent;
        userScore = score;
        this.penaltyCount = penaltyCount;
        this.timerExpired = timerExpired;
        _isComplete = true;
    }
}
