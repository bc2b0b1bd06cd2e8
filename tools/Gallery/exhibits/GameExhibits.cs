using Engine;

namespace Velmora.Gallery;

/// <summary>The minigames, each in the middle of a round. "show" lets you play them.</summary>
internal static class GameExhibits
{
    [Exhibit("games/reflex", After = 2)]
    private static void Reflex(Node page) => Play(page, "reflex");

    // The first pair never matches.
    [Exhibit("games/reflex-right", After = 1.15)]
    private static void ReflexRight(Node page) => Play(page, "reflex", "No");

    [Exhibit("games/reflex-wrong", After = 1.22)]
    private static void ReflexWrong(Node page) => Play(page, "reflex", "Yes");

    [Exhibit("games/reflex2", After = 2)]
    private static void Reflex2(Node page) => Play(page, "reflex2");

    [Exhibit("games/whichsign", After = 2)]
    private static void WhichSign(Node page) => Play(page, "whichsign");

    [Exhibit("games/whichsign-answered", After = 1.5)]
    private static void WhichSignAnswered(Node page) => Play(page, "whichsign", "Addition");

    [Exhibit("games/puzzle3x3", After = 4)]
    private static void Puzzle3x3(Node page) => Play(page, "puzzle3x3", "Tile", 2.5);

    [Exhibit("games/puzzle3x3-intro", After = 1)]
    private static void Puzzle3x3Intro(Node page) => Play(page, "puzzle3x3");

    /// <param name="tapped">Name of a button that is tapped after some seconds.</param>
    private static void Play(Node page, string key, string? tapped = null, double after = 1)
    {
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        host.On = true;
        var controller = host.Get<BaseGameController>()!;
        controller.Run(key);
        if (tapped != null)
            App.Timers.After(after, () => controller.MgController!.Node.AllBelow<ClickReaction>().First(button => button.Node.Name.StartsWith(tapped)).OnPointerClick(null));
        // A finished game starts again.
        scope.Signals.Subscribe<FinishedRoundSignal>(() => App.Timers.After(2, () =>
        {
            host.On = true;
            controller.Run(key);
        }));
    }
}
