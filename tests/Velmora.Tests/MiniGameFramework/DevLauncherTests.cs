/*
 * Checks the developer launcher, which lists the minigames, plays the selected one in a host
 * screen and comes back afterwards. The first test goes through the whole cycle with taps and
 * frames; the second checks which configuration each play button picks.
 */
namespace Velmora.Tests;

public sealed class DevLauncherTests : IDisposable
{
    private readonly AppHost _app = new();

    public void Dispose() => _app.Dispose();

    [Fact]
    public void The_selected_game_is_played_and_the_list_returns()
    {
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!.Get<BaseGameController>()!;
        var list = screen.Fill("Launcher");
        // The list stays off until GameController is assigned, so the launcher does not start
        // without a host to play in.
        list.On = false;
        var launcher = scope.Add<DevUI>(list);
        launcher.GameController = host;
        list.On = true;
        _app.Step(2);
        Assert.Equal(new MinigameAssetList().Keys.First(), launcher.selectedGame);

        // Choose one of the first games, which are visible without scrolling.
        var chosen = list.FindChildren<DevMiniGameWidget>().ElementAt(1);
        _app.Tap(chosen.Node);
        Assert.Equal(chosen.miniGame, launcher.selectedGame);
        _app.Tap(list.Find("Play 2")!);
        Assert.True(host.Node.On);
        // The controller appears first and begins to play later, so both states are awaited
        // separately.
        Assert.True(_app.StepWhileWaiting(() => host.MgController is not null));
        Assert.True(_app.StepWhileWaiting(() => host.MgController is { GamePlaying: true }));
        Assert.Equal(chosen.miniGame, host.MgController!.MgKey);
        Assert.False(list.On);

        // Ending the round brings the list back after a short time, with the selection unchanged.
        host.RoundComplete(false);
        _app.StepFor(3);
        Assert.True(list.On);
        Assert.Equal(chosen.miniGame, launcher.selectedGame);
    }

    [Fact]
    public void Each_button_plays_another_configuration()
    {
        using var host = new Scope(null, DevSceneInstaller.InstallBindings);
        var location = new TwoConfigurations();
        int? Timer(int config) => new DevMinigameDetails(location, config).GetGameConfig<TimerGameConfig>().timer;
        // Indices 0 and 1 pick the given timers. Index 2 lies beyond them and gives 8, a value
        // that neither configuration contains.
        Assert.Equal((30, 60, 8), (Timer(0), Timer(1), Timer(2)));
    }

    private sealed class TwoConfigurations : MinigameAssetLocation
    {
        public override string key => "two";

        public override Node BuildController() => new();

        public override GameConfigAsset gameConfigs => new GameConfigAsset<TimerGameConfig>(new() { timer = 30 }, new() { timer = 60 });
    }
}
