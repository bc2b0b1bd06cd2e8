namespace Velmora;

/// <summary>One played round: what is played, how, from which seed, and how it ended.</summary>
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

    /// <summary>The options a player changed, laid over the stock configuration; none for the stock game.</summary>
    public string? modConfigJSON;

    /// <summary>A whole configuration in place of the catalogue's.</summary>
    public string? customConfigJson;

    public int roundNumber;

    /// <summary>The duel game or tournament that the round belongs to.</summary>
    public string? matchId;

    public MiniGameModes mode = MiniGameModes.Tutorial;
    public bool isReplay;

    public int coinsSpent;
    public int xpEarned;
    public bool isSurrender;
    public bool? timerExpired;
    public int userScore;
    public int penaltyCount;

    /// <summary>What the player got right, of how much; (0, 0) where nothing is counted.</summary>
    public (int Right, int Of) achieved;

    /// <summary>What was counted: "3 of 12 bricks".</summary>
    public string achievedWhat = "right";

    /// <summary>The game's first score of this player.</summary>
    public bool isFirstScore;

    public bool IsComplete => _isComplete;

    /// <summary>Worth some praise: points, and more right than blind luck gives.</summary>
    public bool WentWell => userScore > 0 && achieved.Right * 3 >= achieved.Of * 2;

    public string? minigameKey => _details?.key;

    public string title => _details?.ShownTitle ?? "Game Title";

    public string minigameVersion => modConfigJSON is not null ? nameof(MinigameGameType.Modded) : _details?.GameType.ToString() ?? "";

    /// <summary>
    /// The text that the seeded random starts from. Both players of a duel get the same; others get a new one at
    /// each reading, so read it once for each round.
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
    /// The round's configuration, read on the first call. Later calls return the same object, whatever type they name.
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
