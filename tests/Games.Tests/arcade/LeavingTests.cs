/*
 * Starts one game, gives it only three frames, then runs another on the same host and requires
 * that the second one reaches play with no alert and no logged error from either.
 */
namespace Games.Tests;

public sealed class LeavingTests : TestApp
{
    /// <summary>A player leaves a level while it loads, starts another game at once, and can play that.</summary>
    [Theory]
    [InlineData("skiing")]
    [InlineData("racing")]
    [InlineData("rererazov")]
    [InlineData("brickbreaker")]
    public void Leaving_a_loading_round_does_not_disturb_the_next_one(string key)
    {
        using var log = new LogLines();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var alerts = new List<AlertSignal>();
        // Subscribed before the host exists, so alerts from both loads are collected.
        scope.Signals.Subscribe<AlertSignal>(alerts.Add);
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!.Get<BaseGameController>()!;
        host.Node.On = true;
        host.Run(key);
        Host.Step(3);
        host.Run("reflex2");
        Assert.True(Host.StepWhileWaiting(() => host.MgController is { MgKey: "reflex2", GamePlaying: true }, 90));
        // Two more seconds let a late result of the abandoned load surface before the checks.
        Host.StepFor(2);
        Assert.Empty(alerts);
        Assert.Empty(log.Errors);
        screen.Destroy();
    }
}
