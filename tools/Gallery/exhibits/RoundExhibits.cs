/*
 * Stages what a player sees around a solo round: the intro, results, the game's page, tutorials
 * and hosted rounds. Popup exhibits mostly call On, which opens the details page of a game and
 * returns the screens, so the popup lies over that page. Exhibits that need a running round go
 * through Host, which starts a controller on a timer and can call back later. Game supplies the
 * details for a key, and Played wraps them in a finished round with a score.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>Screens before and after a round.</summary>
internal static class RoundExhibits
{
    /// <summary>
    /// Looks the key up in a manager built just for this call, apart from the one in the stage's
    /// scope. Result blocks until the lookup is done, which lets the exhibits stay synchronous, and
    /// a key without details would hand null to the callers.
    /// </summary>
    private static MinigameDetails Game(string key) =>
        new DevMiniGameManager(null!, new MinigameAssetList()).GetMinigameDetails(key).Result!;

    /// <summary>
    /// Calls ShowIntro but, unlike Intro, hands over no game controller, so the popup is pictured
    /// in the state before SetGameController.
    /// </summary>
    [Exhibit("round/intro-loading", After = 2)]
    private static void Loading(Node page) => Show(ScreenStage.Open().OpenPopup<MiniGameIntroPanel>(animate: false), "whichsign");

    [Exhibit("round/intro", After = 1.4, Of = typeof(MiniGameIntroPanel))]
    private static void Intro(Node page)
    {
        var intro = ScreenStage.Open().OpenPopup<MiniGameIntroPanel>(animate: false);
        CountDown();

        // Repeat the short countdown for viewers who look at it later.
        void CountDown()
        {
            // The completion callback only books the next CountDown for the following frame.
            // Calling it directly would start the popup again from inside its own callback.
            Show(intro, "counting", () => Frames.Next(CountDown));
            // Each pass hands over a new controller after ShowIntro, because ShowIntro has just
            // started the popup with a new round.
            intro.SetGameController(new Ready());
        }
    }

    /// <summary>
    /// Builds a solo round with nothing but details and mode. Without a completion callback an
    /// empty one is passed, so the intro has something to call when it ends.
    /// </summary>
    private static void Show(MiniGameIntroPanel intro, string key, Action? complete = null) =>
        intro.ShowIntro(new GameRound { minigameDetails = Game(key), mode = MiniGameModes.Solo }, complete ?? (() => { }));

    [Exhibit("round/result", After = 1.9, Of = typeof(SoloGameDoubleXPPopup))]
    private static void Result(Node page) => On("reflex").OpenPopup<SoloGameDoubleXPPopup>().Show(Played("reflex", 8730, 9));

    [Exhibit("round/result-poor", After = 1.9, Of = typeof(SoloGameDoubleXPPopup))]
    private static void PoorResult(Node page) => On("whichsign").OpenPopup<SoloGameDoubleXPPopup>().Show(Played("whichsign", 1640, 2));

    /// <summary>
    /// Passes 9 for both right and of, giving achieved = (9, 9), while the other two results keep
    /// the default of 10, such as (9, 10) for reflex.
    /// </summary>
    [Exhibit("round/result-first", After = 1.9, Of = typeof(SoloGameXpPopup))]
    private static void FirstResult(Node page) =>
        On("counting").OpenPopup<SoloGameXpPopup>().SetMinigameResult(Played("counting", 4120, 9, 9), () => { });

    /// <summary>
    /// Fills a round as if it had been played. The experience is fixed at 10 whatever the score;
    /// only game, score and the achieved pair vary. Played("whichsign", 1640, 2) gives achieved =
    /// (2, 10).
    /// </summary>
    private static GameRound Played(string key, int score, int right, int of = 10) =>
        new()
        {
            minigameDetails = Game(key),
            userScore = score,
            xpEarned = 10,
            achieved = (right, of),
        };

    [Exhibit("round/toaster", After = 1, Of = typeof(SoloPlayScoreToaster))]
    private static void Toaster(Node page) => On("reflex").OpenPopup<SoloPlayScoreToaster>().Show(Game("reflex"), 8730, 10);

    [Exhibit("round/game-page", After = 1, Of = typeof(GameDetailsPanel))]
    private static void GamePage(Node page) => On("counting");

    /// <summary>
    /// Repeats the steps of On with Stage(0) in place of Stage(12), since On has no parameter for
    /// the stage.
    /// </summary>
    [Exhibit("round/game-page-first", After = 2)]
    private static void FirstGamePage(Node page) =>
        DiscoveryExhibits.Stage(0).SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup("counting", MiniGameContext.Discover);

    [Exhibit("round/game-page-player", After = 1, Of = typeof(GameDetailsPanel))]
    private static void PlayersGamePage(Node page) => On("racing");

    [Exhibit("round/tutorial", After = 1.5, Of = typeof(TutorialSwipePopup))]
    private static void Tutorial(Node page)
    {
        // Fetched once because Setup takes both the tutorial pages and the details they belong to.
        var details = Game("puzzle3x3");
        On("puzzle3x3").OpenPopup<TutorialSwipePopup>().Setup(details.tutorialPages, details, null, true, false);
    }

    [Exhibit("round/tutorial-round", After = 4, Of = typeof(TutorialGameController))]
    private static void TutorialRound(Node page) => Host<TutorialGameController>("counting");

    [Exhibit("round/preview-round", After = 4, Of = typeof(PreviewModeGameController))]
    private static void PreviewRound(Node page) => Host<PreviewModeGameController>("counting");

    /// <summary>Starts a round of the game after the home screen has opened.</summary>
    /// <param name="then">Called when the round is running.</param>
    internal static void Host<T>(string game, Action<T>? then = null)
        where T : AppGameController
    {
        var screens = DiscoveryExhibits.Stage(12);
        // Control returns to the exhibit at once; the controller is pushed only when this timer
        // fires, so a caller can't reach it except through the callback.
        App.Timers.After(
            1,
            () =>
            {
                var host = screens.PushGeneric<T>(animate: false);
                host.Run(game);
                // Counts from Run, not from the call of Host: the callback comes at about 1 + 5 =
                // 6. An exhibit that uses it needs a larger After, as Options has with 7.
                if (then != null)
                    App.Timers.After(ToTheRound, () => then(host));
            }
        );
    }

    /// <summary>
    /// Delay between Run and the callback of Host. Raising it means raising After in the exhibits
    /// that pass a callback.
    /// </summary>
    private const double ToTheRound = 5;

    /// <summary>Opens the details page of the game.</summary>
    internal static DisplayManager On(string game)
    {
        var screens = DiscoveryExhibits.Stage(12);
        screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup(game, MiniGameContext.Discover);
        return screens;
    }

    [Exhibit("round/about", Of = typeof(TutorialPopup))]
    private static void About(Node page) => On("counting").OpenPopup<TutorialPopup>(animate: false).Init(Game("counting"));

    /// <summary>
    /// Opens the options from the callback, when the round has had time to start, and requires an
    /// AppGameControllerView on the host's own node.
    /// </summary>
    [Exhibit("round/options", After = 7)]
    private static void Options(Node page) =>
        Host<SoloModeGameController>("counting", host => host.Node.Get<AppGameControllerView>()!.optionsPopup.Open());

    /// <summary>
    /// The key is given twice, once for the page below and once in the message, and both must name
    /// the same game.
    /// </summary>
    [Exhibit("round/new-record", After = 1, Of = typeof(NewRecordPopup))]
    private static void NewRecord(Node page) =>
        On("whichsign").OpenPopup<NewRecordPopup>().Init(new NewRecordMessage { minigameKey = "whichsign", newRecord = 8730 });

    /// <summary>
    /// Controller without any game logic, used by Intro to tell the popup that a game is there.
    /// </summary>
    private sealed class Ready : MiniGameController
    {
        public override string MgKey => "";
    }
}
