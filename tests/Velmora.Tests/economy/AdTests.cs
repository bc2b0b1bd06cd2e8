/*
 * Tests rewarded videos, the advertisements between rounds and the button that hides them. The
 * server replies and the player's ad-free time are simulated in Bind, whose callbacks read the
 * fields, so a test can change them while the game runs. Ask requests a video and collects the
 * outcome in _rewards, while Start loads a pacing configuration for the advertisements between
 * rounds. Simulated time then has to pass before videos, alerts and screen changes can be checked.
 */
namespace Velmora.Tests;

public class AdTests : StageTests
{
    /// <summary>
    /// Holds what adClosedCallback received, in order: 1 for a counted video, 0 when there is no
    /// reward, and -1 when the server's reply was lost.
    /// </summary>
    private readonly List<int> _rewards = [];
    /// <summary>
    /// Remaining ad-free time in milliseconds; -1 means that advertisements are not hidden.
    /// </summary>
    private long _withoutAds = -1;
    private int _minutes = 1;
    private List<AdManager.InterstitialConfig> _pacing = [];

    protected override void Bind(Bindings bindings)
    {
        Server.On<LogEventRequest_RewardedVideo>(Reply.With(new { ticket = "ticket" }));
        // The values are given as functions, so that they are read again at each call and follow
        // later changes of the fields.
        Player.AdHideRewardedTimeMinutes.Returns(_ => _minutes);
        Player.AdHideExpiryRemainsMs.Returns(_ => _withoutAds);
        // Stores the time that the game sets, so that AdHideExpiryRemainsMs returns it afterwards.
        // The value does not count down by itself.
        Player.WhenForAnyArgs(player => player.SetAdHideExpiryFromNow(0)).Do(call => _withoutAds = call.Arg<long>());
        bindings.Instance<IConfigLoader>(new StandInRecords().With(() => _pacing));
    }

    private void Close(Node video) => Host.Tap(video.FindChildren<RaisedButton>().Single().Node);

    /// <summary>
    /// The pacing is set before the ads start and the player becomes ready, because the config
    /// loader hands out _pacing.
    /// </summary>
    private void Start(string pacing)
    {
        _pacing = Json.Read<List<AdManager.InterstitialConfig>>(pacing)!;
        Main.Get<IAds>().Start("player");
        Player.Ready();
    }

    private void Ask() =>
        Signals.Fire(
            new RewardedVideoSignal
            {
                from = "test",
                placement = "test",
                adClosedCallback = _rewards.Add,
            }
        );

    [Fact]
    public void A_video_is_rewarded_only_when_watched_to_the_end()
    {
        Main.Get<IAds>().Start("player");
        Ask();
        // The reward must come between 8 and 11 seconds after the request, so at 8 the video is
        // still running.
        Host.StepFor(8);
        Assert.Empty(_rewards);
        Host.StepFor(3);
        Assert.Equal([1], _rewards);

        Ask();
        // The second video is closed after 3 seconds, far too early, and adds a 0 instead of a 1.
        Host.StepFor(3);
        Close(App.Scenes.All<FairVideo>().Single().Node);
        Host.StepFor(3);
        Assert.Equal([1, 0], _rewards);
    }

    [Fact]
    public void Without_a_video_the_player_gets_a_message_and_no_reward()
    {
        // The ads were not started here, so there is no video to show.
        Ask();
        Host.StepFor(1);
        Assert.Equal("Video not available now.\nPlease try again later.", Alert);
        Host.StepFor(4);
        Assert.Equal([0], _rewards);
    }

    [Theory]
    [InlineData(true, "Video not available now.\nThere is no goal to exchange.")]
    [InlineData(false, "Video not available now.\nPlease try again later.")]
    public void A_video_does_not_start_when_the_server_refuses_it(bool refuses, string told)
    {
        Server.On<LogEventRequest_RewardedVideo>(refuses ? Reply.Refused("There is no goal to exchange.") : Reply.Lost);
        Main.Get<IAds>().Start("player");
        Ask();
        Host.StepFor(1);
        Assert.Empty(App.Scenes.All<FairVideo>());
        Assert.Equal(told, Alert);
        Host.StepFor(5);
        // A refusal is a clear answer and gives 0; a lost reply leaves the result unknown and
        // gives -1.
        Assert.Equal([refuses ? 0 : -1], _rewards);
    }

    [Theory]
    [InlineData(true, "This video could not be counted.\nThis video was not watched.")]
    [InlineData(false, "This video could not be counted.\nPlease try again later.")]
    public void An_unaccepted_video_gives_no_reward_and_shows_the_reason(bool refuses, string told)
    {
        // Only the request with the action "Start" succeeds. The video therefore plays, and the
        // failure comes when it is to be counted.
        Server.On<LogEventRequest_RewardedVideo>(request =>
            request.Action == "Start" ? Reply.With(new { ticket = "ticket" })
            : refuses ? Reply.Refused("This video was not watched.")
            : Reply.Lost
        );
        Main.Get<IAds>().Start("player");
        Ask();
        Assert.True(Host.StepUntil(() => Alert == told, 15), Alert);
        Assert.Equal([refuses ? 0 : -1], _rewards);
    }

    [Theory]
    [InlineData(1, 3, "1 4 7")]
    [InlineData(4, 3, "1 4 7")]
    [InlineData(2, 3, "2 5 8")]
    [InlineData(2, 0, "2")]
    public void Advertisements_follow_the_configured_rate(int first, int frequency, string due)
    {
        // A round is due when it lies a whole number of frequency steps from the first one, even
        // before it: first 4 with frequency 3 gives 1, 4 and 7. With frequency 0 only the first
        // round itself is due.
        var pace = new AdManager.InterstitialConfig { firstInterstitialRound = first, frequency = frequency };
        Assert.Equal(
            due,
            string.Join(
                ' ',
                Enumerable
                    .Range(0, 9)
                    .Where(rounds =>
                    {
                        pace.roundsPlayed = rounds;
                        return pace.IsDue;
                    })
            )
        );
    }

    [Fact]
    public void A_due_advertisement_delays_the_next_screen_once()
    {
        // An advertisement is due after each round here. The first one shown, for "none", is a
        // plain video; the next, for "adremover", is the offer to hide advertisements.
        Start("""[{"type":"GameRound","firstInterstitialRound":1,"frequency":1,"schedule":["none","adremover"]}]""");
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        var games = Screens.CurrentPanel!.gameObject;

        // With iq 3 the due advertisement is left out and the screen changes at once. With 4,
        // below, it is shown.
        Player.iq = 3;
        Signals.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.GameRound });
        Screens.PushGeneric<SocialPanel>();
        Host.StepFor(1);
        Assert.False(games.On);
        Screens.Pop();
        Host.StepFor(1);

        Player.iq = 4;
        Signals.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.GameRound });
        Screens.PushGeneric<SocialPanel>();
        Host.StepFor(0.3);
        // This second change comes while the first is still held back. The old screen stays until
        // the video is closed, and then the store appears.
        Screens.PushGeneric<StorePanel>();
        Host.StepFor(1);
        Assert.True(games.On);
        Close(App.Scenes.All<FairVideo>().Single().Node);
        Host.StepFor(1);
        Assert.True(Screens.FindPanel<StorePanel>().gameObject.On);
        Assert.False(games.On);
        Assert.Empty(App.Scenes.All<FairVideo>());

        // The player can watch a video to hide the next advertisement.
        Signals.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.GameRound });
        Screens.Pop();
        Host.StepFor(1);
        var offer = Assert.IsType<HideAdsPopup>(Screens.CurrentPopup);
        Host.Tap(offer.Node, "No Ads For 1 Mins");
        // 12 seconds are enough to watch the video to its end, which earns _minutes = 1, or about
        // 60,000 ms without advertisements.
        Host.StepFor(12);
        Assert.True(Screens.FindPanel<SocialPanel>().gameObject.On);
        Assert.Empty(App.Scenes.All<FairVideo>());
        Assert.InRange(_withoutAds, 59_000, 61_000);
    }

    /// <summary>
    /// Minutes are rounded up, so 61,000 ms shows "2", while less than one minute shows "&lt;1".
    /// The button is hidden when more time is left than one video gives: 301,000 ms is over 5
    /// minutes, and 61,000 ms is over 1. It is also hidden when no pacing is configured.
    /// </summary>
    [Theory]
    [InlineData(-1, 5, HideAdsButton.HideAdsState.CanHideAds, "No Ads")]
    [InlineData(-1, 5, HideAdsButton.HideAdsState.Hidden, "", "[]")]
    [InlineData(59_000, 5, HideAdsButton.HideAdsState.TimerRunning, "<1")]
    [InlineData(61_000, 5, HideAdsButton.HideAdsState.TimerRunning, "2")]
    [InlineData(301_000, 5, HideAdsButton.HideAdsState.Hidden, "")]
    [InlineData(61_000, 1, HideAdsButton.HideAdsState.Hidden, "")]
    public void The_button_shows_how_long_advertisements_are_hidden(
        long left,
        int minutes,
        HideAdsButton.HideAdsState state,
        string says,
        string pacing = """[{"type":"GameRound"}]"""
    )
    {
        Start(pacing);
        (_withoutAds, _minutes) = (left, minutes);
        // The menu is opened only after the remaining time is set, so the button starts from these
        // values.
        var button = Screens.OpenPopup<SlidingMenuPopup>(animate: false).Node.FindChildren<HideAdsButton>().Single();
        Host.Step(2);
        Assert.Equal(state, button.State);
        Assert.Equal(says.Length > 0, button.Node.FindChildren<Label>().Any(label => label.ActiveAndEnabled && label.Text == says));
    }
}
