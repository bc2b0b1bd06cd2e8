using Engine;

namespace Velmora.Gallery;

/// <summary>What stands before and after a round.</summary>
internal static class RoundExhibits
{
    private static MinigameDetails Game(string key) =>
        new DevMiniGameManager(null!, new MinigameAssetList(), App.Content).GetMinigameDetails(key).Result!;

    [Exhibit("round/intro-loading", After = 2)]
    private static void Loading(Node page) => Intro(page, "whichsign");

    [Exhibit("round/intro", After = 1)]
    private static void Intro(Node page) => Intro(page, "counting").SetGameController(new Ready());

    private static MiniGameIntroPanel Intro(Node page, string key)
    {
        var intro = Open<MiniGameIntroPanel>(page, "Main");
        intro.ShowIntro(new GameRound { minigameDetails = Game(key), mode = MiniGameModes.Solo }, () => { });
        return intro;
    }

    [Exhibit("round/result", After = 1.6)]
    private static void Result(Node page) => Open<SoloGameDoubleXPPopup>(page, "Practice").Show(Game("reflex"), 8730, 10, true);

    [Exhibit("round/options")]
    private static void Options(Node page) => Open<SoloModeGameController>(page, "Main").Node.Find("Options")!.On = true;

    [Exhibit("round/tutorial", After = 1.5)]
    private static void Tutorial(Node page)
    {
        var details = Game("puzzle3x3");
        Open<TutorialSwipePopup>(page, "Tutorials").Setup(details.tutorialPages, null, null, true, false);
    }

    /// <summary>A screen without the app around it.</summary>
    private static T Open<T>(Node page, string folder) where T : Component
    {
        Templates.RegisterAll(typeof(T).Assembly);
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var screen = Templates.Build($"Injected/Panels/{folder}/{typeof(T).Name}", page).Below<T>(true)!;
        screen.Node.On = true;
        return screen;
    }

    private sealed class Ready : MiniGameController
    {
        public override string MgKey => "";
    }
}
