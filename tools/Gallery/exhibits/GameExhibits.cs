using Engine;

namespace Velmora.Gallery;

/// <summary>The minigames, each in the middle of a round. "show" lets you play them.</summary>
internal static class GameExhibits
{
    [Exhibit("games/reflex", After = 2)]
    private static void Reflex(Node page) => Play(page, "reflex");

    [Exhibit("games/reflex2", After = 2)]
    private static void Reflex2(Node page) => Play(page, "reflex2");

    [Exhibit("games/whichsign", After = 2)]
    private static void WhichSign(Node page) => Play(page, "whichsign");

    private static void Play(Node page, string key)
    {
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        host.On = true;
        var controller = host.Get<BaseGameController>()!;
        controller.Run(key);
        // A finished game starts again.
        scope.Signals.Subscribe<FinishedRoundSignal>(() => App.Timers.After(2, () =>
        {
            host.On = true;
            controller.Run(key);
        }));
    }
}
