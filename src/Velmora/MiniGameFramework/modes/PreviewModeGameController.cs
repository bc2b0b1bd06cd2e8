namespace Velmora;

/// <summary>Plays a game that its creator is still editing. The settings here apply to one round only.</summary>
[Screen("Main")]
public sealed class PreviewModeGameController : PassingGameController
{
    private readonly List<MinigameScreenshot> _screenshots = [];

    /// <summary>Changed options for the configuration of the game.</summary>
    public string? modConfigJson;

    /// <summary>A complete configuration that replaces the one of the game.</summary>
    public string? customConfigJson;

    /// <summary>The player did not give up the last round.</summary>
    public bool Completed { get; private set; }

    public override string AnalyticsName => "PreviewModeGameController";
    protected override int SurrenderCost => 0;

    /// <param name="callback">Gets the screenshots of the round.</param>
    /// <param name="needsPictures">The screenshots are needed for the icon of the game.</param>
    public void Run(string miniGameKey, Action<List<MinigameScreenshot>>? callback, bool needsPictures = true) =>
        Run(
            miniGameKey,
            () =>
            {
                if (needsPictures && _screenshots.Count == 0)
                {
                    Log.Warn(
                        "Warning: No screenshots taken in preview mode! " + "Does the game controller implement IPreviewScreenshotTaker?"
                    );
                }
                List<MinigameScreenshot> taken = [.. _screenshots];
                _screenshots.Clear();
                callback?.Invoke(taken);
            }
        );

    public void StartGame() => MgController?.Run();

    protected override void OnCreate()
    {
        base.OnCreate();
        AppView.optionsButton.Node.On = false;
        View.BackButton.Node.On = true;
    }

    protected override async Task<GameRound> CreateGameRound(string miniGameKey)
    {
        var (custom, mod) = (customConfigJson, modConfigJson);
        var round = await base.CreateGameRound(miniGameKey);
        round.mode = MiniGameModes.Preview;
        if (custom != null)
            round.customConfigJson = custom;
        if (!string.IsNullOrEmpty(mod))
            round.modConfigJSON = mod;
        return round;
    }

    protected override bool DisplayIntro(GameRound round) => true;

    protected override void RunMiniGame(GameRound round, bool execute)
    {
        if (MgController is IPreviewScreenshotTaker taker)
            taker.ScreenshotsEnabled = true;
        base.RunMiniGame(round, execute);
    }

    protected override void ConcludeMiniGame()
    {
        Completed = CameToItsEnd;
        _screenshots.Clear();
        if (MgController is IPreviewScreenshotTaker taker)
            _screenshots.AddRange(taker.Screenshots);
        Leave(animate: false);
        base.ConcludeMiniGame();
    }

    protected override void Reset()
    {
        base.Reset();
        modConfigJson = customConfigJson = null;
    }

    [Template]
    private static Node Build() => AppGameControllerView.Build<PreviewModeGameController>();
}
