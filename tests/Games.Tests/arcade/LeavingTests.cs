namespace Games.Tests;

public sealed class LeavingTests : TestApp
{
    /// <summary>Whoever leaves a level while it loads and begins another game at once plays that one.</summary>
    [Theory]
    [InlineData("skiing")]
    [InlineData("racing")]
    [InlineData("rererazov")]
    [InlineData("brickbreaker")]
    public void A_round_that_was_left_while_it_loaded_is_never_heard_of_again(string key)
    {
        using var log = new LogLines();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var alerts = new List<AlertSignal>();
        scope.Signals.Subscribe<AlertSignal>(alerts.Add);
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!.Get<BaseGameController>()!;
        host.Node.On = true;
        host.Run(key);
        Host.Step(3);
        host.Run("reflex2");
        Assert.True(Host.StepWhileWaiting(() => host.MgController is { MgKey: "reflex2", GamePlaying: true }, 90));
        Host.StepFor(2);
        Assert.Empty(alerts);
        Assert.Empty(log.Errors);
        screen.Destroy();
    }
}
