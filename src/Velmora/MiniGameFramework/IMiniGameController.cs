namespace Velmora;

/// <summary>A minigame as its host and the intro see it.</summary>
public interface IMiniGameController
{
    /// <summary>The scene object that carries the game.</summary>
    Node Node { get; }

    /// <summary>Whole seconds played so far, penalty seconds included.</summary>
    int TimeTakenSeconds { get; }

    int ScoreEarned { get; }

    /// <summary>Seconds left for the question, or for the round of a game without questions.</summary>
    float TimeRemaining { get; }

    /// <summary>The player can act right now.</summary>
    bool GamePlaying { get; }

    /// <summary>The configured time in seconds; 0 without a timer.</summary>
    float MgMaxTimeDuration { get; }

    GameRound? currentRound { get; }

    /// <summary>0 for a game without questions.</summary>
    int MG_numberOfQuestions { get; }

    string MgKey { get; }

    /// <summary>A short instruction for the player.</summary>
    string? MG_tutorialText { get; }

    /// <summary>The game's assets are still loading; play waits for them.</summary>
    bool MG_waitForPreload { get; }

    /// <summary>Prepares a round: configuration, seed, the game's own set-up.</summary>
    void InitController(IMiniGameHost baseGameController, GameRound gameRound, GridTimer gridTimer);

    /// <summary>Starts loading the game's assets.</summary>
    void PreloadAssets();

    /// <summary>Starts the round.</summary>
    void Run();

    /// <summary>All is played, whatever the game still shows: the score counts, and there is nothing left to give up.</summary>
    void PlayedOut();

    /// <summary>Stops the round; nothing is reported.</summary>
    void MG_abort();
}
