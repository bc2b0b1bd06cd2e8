namespace Velmora;

/// <summary>Plays games and templates while the player browses them, either as a separate screen or inside another one.</summary>
[Screen("Main")]
public sealed class BrowseModeGameController : PassingGameController
{
    private Action? _preloadCompleteCallback;

    /// <summary>A complete configuration that replaces the one of the game. It stays until it is changed.</summary>
    public string? customConfigJson;

    /// <summary>The player did not give up the last round.</summary>
    public bool Completed { get; private set; }

    public override string AnalyticsName => "BrowseModeGameController";
    protected override int SurrenderCost => 0;

    /// <param name="preloadCallback">Called once when the assets are loaded.</param>
    public void Run(string miniGameKey, Action? preloadCallback, Action? completionCallback)
    {
        _preloadCompleteCallback = preloadCallback;
        Run(miniGameKey, completionCallback);
    }

    public void StartGame() => MgController?.Run();

    protected override async Task<GameRound> CreateGameRound(string miniGameKey)
    {
        var round = await base.CreateGameRound(miniGameKey);
        if (customConfigJson != null)
            round.customConfigJson = customConfigJson;
        return round;
    }

    protected override bool DisplayIntro(GameRound round) => true;

    protected override void RunMiniGame(GameRound round, bool execute)
    {
        if (MgController is IPreviewScreenshotTaker taker)
            taker.ScreenshotsEnabled = false;
        base.RunMiniGame(round, execute);
        TellWhenLoaded();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        TellWhenLoaded();
    }

    private void TellWhenLoaded()
    {
        if (_preloadCompleteCallback == null || MgController is not { MG_waitForPreload: false })
            return;
        var callback = _preloadCompleteCallback;
        _preloadCompleteCallback = null;
        callback();
    }

    protected override void ConcludeMiniGame()
    {
        var game = MgController;
        Completed = CameToItsEnd;
        Leave(animate: false);
        base.ConcludeMiniGame();
        // Remove the game, unless the next one has already started.
        if (MgController == game)
            Reset();
    }

    [Template]
    private static Node Build() => AppGameControllerView.Build<BrowseModeGameController>();
}
