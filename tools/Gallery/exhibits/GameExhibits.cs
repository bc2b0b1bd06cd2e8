using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>
/// Every game is an exhibit with its key as the name. Use "show" to play it. More exhibits of a game are in its own file in "games".
/// </summary>
internal static class GameExhibits
{
    internal static void PlayLevel(Node page, string key, string record) => Play(page, key, config: StockGames.Level(record));

    [Exhibit("games/points", After = 0.9)]
    private static void Points(Node page)
    {
        page.AddBox(Styles.Ground(new Pair("#9BE37A", "#2F9E6A")));
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        host.On = true;
        var points = host.Get<PointsDisplayManager>()!;
        points.GetPooledObject()!.SetPointsValue(775).Animate();
        points.GetPooledObject()!.SetPointsValue(-50).SetStartPositionLocalSpace(new(0, 0)).Animate();
        ((LabeledPointsVfx)points.GetPooledObject(PointsDisplayManager.LabeledVfxKey)!)
            .SetLabel("Bonus")
            .SetPointsValue(500)
            .SetStartPositionLocalSpace(new(0, -150))
            .Animate();
        var camera = new Node("Camera", page.Fill("World")).Add<Camera>();
        foreach (var bonus in (ReadOnlySpan<bool>)[false, true])
        {
            ((CarRacingPointsVfx)points.GetPooledObject(CarRacingPointsVfx.TemplateKey)!)
                .SetIsBonus(bonus)
                .SetWorldPosition(new(bonus ? 150 : -150, -250), camera)
                .SetPointsValue(bonus ? 250 : 100)
                .Animate();
        }
    }

    [Exhibit("games")]
    private static void Launcher(Node page)
    {
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        var list = page.Fill("Launcher");
        list.On = false;
        scope.Add<DevUI>(list).GameController = host.Get<BaseGameController>()!;
        list.On = true;
    }

    /// <summary>Shows a level. It plays by itself if there is an automatic player for the game.</summary>
    internal static void ShowLevel(Node page, string game, string record)
    {
        switch (game)
        {
            case "brickbreaker":
                BrickGameExhibits.PlayBricks(page, record);
                break;
            case "bubbleshooter":
                BubbleGameExhibits.PlayBubbles(page, record);
                break;
            case "racing":
                RaceGameExhibits.PlayRace(page, record);
                break;
            case "rererazov":
                SquidGameExhibits.PlaySquid(page, record);
                break;
            case "skiing":
                SkiGameExhibits.PlaySlope(page, record);
                break;
            default:
                PlayLevel(page, game, record);
                break;
        }
    }

    /// <param name="player">Creates an automatic player for each round. The returned action runs before every frame.</param>
    internal static void PlayItself<T>(Node page, string key, string? config, Func<T, Action> player)
        where T : class, IMiniGameController
    {
        var host = Play(page, key, config: config);
        (T Game, Action Play)? now = null;
        App.Host.Input += () =>
        {
            if (host.MgController is not T game)
                return;
            if (now?.Game != game)
                now = (game, player(game));
            now.Value.Play();
        };
    }

    /// <param name="tapped">Name of a button to tap once, <paramref name="after"/> seconds after the start. Null for none.</param>
    internal static BaseGameController Play(Node page, string key, string? tapped = null, double after = 1, string? config = null)
    {
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        host.On = true;
        var controller = host.Get<BaseGameController>()!;
        if (config != null)
            scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!.ApplyTheme(new() { config = config });
        controller.Run(key);
        // Loading takes longer on a busy machine, so start counting the time of the picture when the round starts.
        if (!Exhibits.Live)
            App.Host.StepWhileWaiting(() => controller.MgController is { GamePlaying: true });
        if (tapped != null)
            App.Timers.After(after, Tap);
        // Start a new round after the end.
        scope.Signals.Subscribe<FinishedRoundSignal>(() =>
            App.Timers.After(
                2,
                () =>
                {
                    host.On = true;
                    controller.Run(key);
                }
            )
        );
        return controller;

        // Tries again until the button is there, because some boards take longer to build.
        void Tap()
        {
            var buttons = controller.MgController?.Node.FindChildren<ClickReaction>() ?? [];
            if (buttons.Find(button => button.Node.Name.StartsWith(tapped)) is { } found)
                found.OnPointerClick(null);
            else
                App.Timers.After(0.1, Tap);
        }
    }
}
