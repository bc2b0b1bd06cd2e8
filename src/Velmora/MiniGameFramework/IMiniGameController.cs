namespace Velmora;

/// <summary>Controls one minigame. Its host and the intro screen use this interface.</summary>
public interface IMiniGameController
{
    /// <summary>The root node of the game.</summary>
    Node Node { get; }

    /// <summary>Full seconds since the start, including penalties.</summary>
    int TimeTakenSeconds { get; }

    int ScoreEarned { get; }

    /// <summary>Seconds left for the question, or for the round in a game without questions.</summary>
    float TimeRemaining { get; }

    /// <summary>The player can act now.</summary>
    bool GamePlaying { get; }

    /// <summary>Time limit in seconds, or 0 if there is none.</summary>
    float MgMaxTimeDuration { get; }

    GameRound? currentRound { get; }

    /// <summary>0 in a game without questions.</summary>
    int MG_numberOfQuestions { get; }

    string MgKey { get; }

    /// <summary>A short instruction for the player.</summary>
    string? MG_tutorialText { get; }

    /// <summary>The assets are still loading, so the game must wait.</summary>
    bool MG_waitForPreload { get; }

    /// <summary>Prepares a round: reads the configuration, sets the seed and calls the game's own setup.</summary>
    void InitController(IMiniGameHost baseGameController, GameRound gameRound, GridTimer gridTimer);

    void PreloadAssets();

    void Run();

    /// <summary>
    /// Call this when the last move is made, even if animations still run. The score then counts, and leaving the game loses
    /// nothing.
    /// </summary>
    void PlayedOut();

    /// <summary>Stops the round without a result.</summary>
    void MG_abort();
}
