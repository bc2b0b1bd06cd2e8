/*
 * Requests a rewarded video by signal and checks the number its callback receives: 1 after a full
 * view, 0 after closing early or when there is no video. The numbers gather in _rewards, so each
 * comparison also shows that the callback ran once per request.
 */
namespace Velmora.Tests;

public class RewardedVideoTests : StageTests
{
    private readonly List<int> _rewards = [];

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Stub.Of<ILocalUser>());
        bindings.Instance(Stub.Of<IService>());
        bindings.Instance(Stub.Of<IConnectionManager>());
    }

    private void Ask() => Signals.Fire(new RewardedVideoSignal { from = "test", placement = "test", adClosedCallback = _rewards.Add });

    [Fact]
    public void A_video_is_rewarded_at_its_end_and_not_when_it_is_closed_early()
    {
        // Ads must be started before a video is available; the other test omits this on purpose.
        Main.Get<IAds>().Start("player");
        Ask();
        // The video is still running after 8 seconds and has ended by 11.
        Host.StepFor(8);
        Assert.Empty(_rewards);
        Host.StepFor(3);
        Assert.Equal([1], _rewards);

        Ask();
        Host.StepFor(3);
        Host.Tap(App.Scenes.All<FairVideo>().Single().Node.AllBelow<Slab>().Single().Node);
        Host.StepFor(3);
        Assert.Equal([1, 0], _rewards);
    }

    [Fact]
    public void Without_a_video_the_player_is_told_and_can_go_on()
    {
        Ask();
        Host.StepFor(1);
        Assert.Equal("Video not available now.\nPlease try again later.", Alert);
        Host.StepFor(4);
        Assert.Equal([0], _rewards);
    }
}
