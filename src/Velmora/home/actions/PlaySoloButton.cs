namespace Velmora;

/// <summary>Starts a practice round of the shown game. If the game is new to the player, its tutorial comes first.</summary>
public sealed class PlaySoloButton : Component, IMinigameContextual
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ExperimentManager _experimentManager = null!;

    private Node? _background;
    private string? _gameKey;
    private MinigameDetails? _gameDetails;
    private IPlayer? _opponent;
    private MiniGameContext _context;

    /// <param name="background">A node behind the button. It is hidden for some players of an experiment.</param>
    public static PlaySoloButton On(RaisedButton slab, Node? background = null)
    {
        var button = slab.Node.Add<PlaySoloButton>();
        button._background = background;
        slab.Clicked += button.Play;
        return button;
    }

    protected override void OnCreate()
    {
        if (_background != null)
            _background.On = !_experimentManager.CheckExperimentCohort("SoloPlaySurfacing", "Limited");
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame) =>
        (_gameKey, _gameDetails, _opponent, _context) = (gameDetails.key, gameDetails, opponent, context);

    protected override void OnHide() => _gameKey = null;

    private async void Play()
    {
        if (_gameKey is not { } key || _gameDetails is not { } details)
        {
            _signalBus.Fire(new AlertSignal("Error: Failed to start Solo Game\r\nMissing Game Info").SetTimer(2));
            return;
        }
        if (!await TutorialGate.Pass(key, details, _opponent, _miniGameManager, _displayManager, _signalBus))
            return;
        // The player has gone back meanwhile.
        if (!ActiveAndEnabled)
            return;
        var placement = _displayManager.LastGameDiscoveryPlacement;
        if (await ModStep.ModGame(key, _context, _miniGameManager, _displayManager) is not { } changes)
            return;
        _displayManager.SwapGeneric<SoloModeGameController>(
            false,
            host =>
            {
                host!.SetPlacement(placement);
                host.ModConfig = changes;
                host.Run(key);
            }
        );
    }
}

/// <summary>Shows the tutorial before the first round of a game.</summary>
public static class TutorialGate
{
    /// <summary>Returns true when the round may start now. Otherwise the tutorial has opened; it has its own buttons to play.</summary>
    public static async Task<bool> Pass(
        string key,
        MinigameDetails details,
        IPlayer? opponent,
        MiniGameManager games,
        DisplayManager display,
        SignalBus signals
    )
    {
        if (await games.GetTutorialSeen(key))
            return true;
        var pages = await PagesOf(details, games);
        if (pages.Count > 0)
        {
            display.OpenPopup<TutorialSwipePopup>().Setup(pages, details, opponent, false, false);
            return false;
        }
        ReportMissingPages(details, signals);
        return false;
    }

    /// <summary>Shows the tutorial before a round that will start anyway. Completes when the player has read it.</summary>
    public static async Task Read(string key, MiniGameManager games, DisplayManager display)
    {
        if (await games.GetTutorialSeen(key) || await games.GetMinigameDetails(key) is not { } details)
            return;
        if (await PagesOf(details, games) is not { Count: > 0 } pages)
            return;
        var read = new TaskCompletionSource();
        var rules = display.OpenPopup<TutorialSwipePopup>();
        rules.Setup(pages, details, null, showDismissButton: false, fromInGame: true, lastWord: "Play");
        rules.NotifyOnClose(read.SetResult);
        await read.Task;
    }

    private static async Task<List<TutorialPageData>> PagesOf(MinigameDetails details, MiniGameManager games) =>
        details.tutorialPages is { Count: > 0 } pages ? pages : (await games.GetMinigameDetails(details.assetId))?.tutorialPages ?? [];

    public static void ReportMissingPages(MinigameDetails details, SignalBus signals)
    {
        signals.Fire(
            new AlertSignal(
                $"Error: Failed to start Tutorial game {details.key} with asset id {details.assetId} Missing Tutorial Pages"
            ).SetTimer(2)
        );
        Log.Error($"Minigame {details.key} with asset id {details.assetId} has no tutorial pages!");
    }
}
