/*
 * Checks daily goals and login rewards: paying out, the change of day, and lost, refused or
 * missing replies. Bind sets up the goal records, a server that hands out the goals of successive
 * days, and wallets with known amounts. The tests resolve a manager, step Host so that its first
 * reply arrives, then tap through panels and popups and compare wallets, goals and recorded
 * requests. Handlers installed by a test replace those from Bind, and many read local variables,
 * so a test changes the server's day by assigning one. Server times are in milliseconds, while
 * Host steps in seconds.
 */
namespace Velmora.Tests;

public sealed class GoalTests : StageTests
{
    /// <summary>
    /// Collecting this goal pays 20 coins and 5 replays, the amounts that the wallet assertions
    /// count on.
    /// </summary>
    private const string Today =
        """{ "key": "1_Daily_PVP_Play", "name": "Play 3 duels", "details": { "tags": ["daily"], "category": "pvp", "count": 3, "rewards": { "coins": 20, "replays": 5 } } }""";
    private const string Tomorrow =
        """{ "key": "1_Daily_PVP_Win", "name": "Win a duel", "details": { "tags": ["daily"], "category": "pvp", "count": 1 } }""";

    /// <summary>
    /// Used as a queue: each successful reply takes the first day, and the last one stays and
    /// repeats. The replies are therefore Today, Tomorrow, Tomorrow and so on.
    /// </summary>
    private readonly List<string> _days = [Today, Tomorrow];
    /// <summary>
    /// The number of coming requests for daily goals that are lost. A lost request does not use up
    /// a day.
    /// </summary>
    private int _daysLost;

    /// <summary>
    /// The first read makes the manager available, which is why tests read it and discard the value
    /// before they step Host.
    /// </summary>
    private AchievementManager Goals => Main.Get<AchievementManager>();

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Player.Ready().iq.Returns(8);
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => new List<Leagues.LeagueDivision>())
                .With(() =>
                    Json.Read<List<AchievementManager.AchievementConfig>>(
                        """
                        [ { "key": "0_Daily_All", "name": "All", "details": { "tags": ["daily"], "category": "daily", "count": 4, "rewards": { "gems": 1 } } },
                          { "key": "Games_WinPVP_3", "name": "Win 3", "details": { "category": "pvp", "count": 3, "rewards": { "coins": 5 } } },
                          { "key": "Rival", "name": "Rival", "details": { "tags": ["rival"], "category": "rival", "count": 1 } } ]
                        """
                    )!
                )
        );
        Server.Answer = _ => "{}";
        Server.On<LogEventRequest_GetDailyAchievements>(_ =>
        {
            // With 1, the first request is lost and the next is answered. With 0 the test fails at
            // once and the counter just goes below zero, which changes nothing.
            if (_daysLost-- > 0)
                return Reply.Lost;
            var day = _days[0];
            if (_days.Count > 1)
                _days.RemoveAt(0);
            // The day ends 60 seconds after the request, so a test can reach the next one by
            // stepping about a minute.
            return $$"""{ "scriptData": { "achievements": [ {{day}} ], "resetTime": {{Main.Get<Config>().serverTime + 60_000}} } }""";
        });
        // The pending amount is held back from Value, so 100 with 50 pending reads as 50. A reward
        // releases its part: 20 coins give 70.
        foreach (var currency in new[] { Wallet.Coins, Wallet.Gems, Wallet.Replays })
            (currency.LastServerValue, currency.PendingAmount) = (100, 50);
    }

    /// <summary>
    /// Progress 3 reaches the count of 3 in Today and exceeds the count of 1 in the other goals
    /// used here, so one value serves for them.
    /// </summary>
    private void Reach(params string[] keys) =>
        Goals.SetLocalUserAchievementProgress(
            keys.Select(key => new AchievementManager.AchievementProgress
            {
                key = key,
                progress = 3,
                complete = 1,
                collect = 1,
            }),
            false,
            true
        );

    /// <summary>
    /// The texts are read anew on each access, so an assertion sees the panel as it is at that
    /// moment.
    /// </summary>
    private IEnumerable<string> Shown => Screens.CurrentPanel!.gameObject.Texts();

    private void Tap(string button) => Host.Tap(Screens.CurrentPanel!.gameObject, button);

    [Fact]
    public void A_reached_goal_pays_only_when_granted_and_changes_the_next_day()
    {
        _ = Goals;
        Host.StepFor(0.5);
        Reach("1_Daily_PVP_Play", "Rival");
        // Both goals are complete, but Rival does not add to the claimable count.
        Assert.Equal(1, Goals.claimableCnt);
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Screens.PushGeneric<AchievementsPanel>(animate: false);
        Host.StepFor(0.5);
        Assert.Contains("Play 3 duels", Shown);

        // The refusal comes first: the coins stay at 50 and the same goal must still offer its
        // button. The second tap is granted and gives 50 + 20 = 70.
        foreach (var (reply, coins) in new[] { (Reply.Refused("no"), 50), ("{}", 70) })
        {
            Server.On<LogEventRequest_CollectAchievement>(_ => reply);
            Tap("Collect");
            Host.StepFor(4.5);
            Assert.Equal(coins, Wallet.Coins.Value);
        }
        Assert.Equal(55, Wallet.Replays.Value);
        Assert.Equal(0, Goals.claimableCnt);

        // The progress of the new goal is set before the reply that introduces it, so the manager
        // has to accept progress for a goal it does not list yet. The reset a whole day ahead
        // prevents a further request.
        Server.On<LogEventRequest_GetDailyAchievements>(_ =>
        {
            Reach("1_Daily_PVP_Win");
            return $$"""{ "scriptData": { "achievements": [ {{Tomorrow}} ], "resetTime": {{Main.Get<Config>().serverTime + 86_400_000}} } }""";
        });
        Host.StepFor(62);
        Assert.Contains("Win a duel", Shown);
        Assert.DoesNotContain("Play 3 duels", Shown);
        // One request from the start and one after the reset. More would mean that the game keeps
        // asking.
        Assert.Equal(2, Server.All<LogEventRequest_GetDailyAchievements>().Count);
    }

    /// <summary>This device's clock is ahead of the server's, so the old day continues after local midnight.</summary>
    [Fact]
    public void A_game_left_open_loads_the_next_days_reward_and_goals()
    {
        // With both values set, the home screen does not put its own hints before what is tested.
        Prefs.Set("LandingPage - Leagues", 1);
        Prefs.Set("LinkAccountsOffered", 1);
        // Midnight is fixed at 30 seconds from now. Both handlers capture opened, so they keep
        // sending the old day, even after that moment, until the test sets it.
        var (midnight, opened) = (Main.Get<Config>().serverTime + 30_000, false);
        Server.On<LogEventRequest_LoginRewardRequest>(_ =>
            $$"""
                { "scriptData": { "nextReward": {{(opened ? midnight + 86_400_000 : midnight)}},
                    "Weekly": [ { "id": "day_1", "state": "claimed" }, { "id": "day_2", "state": "{{(
                    opened ? "available" : "future"
                )}}" } ] } }
                """
        );
        Server.On<LogEventRequest_GetDailyAchievements>(_ =>
            $$"""
                { "scriptData": { "achievements": [ {{(opened ? Tomorrow : Today)}} ],
                    "resetTime": {{(opened ? midnight + 86_400_000 : midnight)}} } }
                """
        );
        var calendar = Main.Get<LoginRewardManager>();
        Host.StepFor(0.5);
        var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false).Node;
        // False when the card is missing and also when it exists but is inactive.
        bool Offered() => home.FindChild<DailyRewardCarouselCard>() is { ActiveAndEnabled: true };

        // After 35 seconds the announced midnight has passed, but the server still reports the old
        // day, so neither the card nor the new goal may appear.
        Host.StepFor(35);
        Assert.False(Offered());
        Assert.NotNull(Goals.getAchievementConfig("1_Daily_PVP_Play"));
        opened = true;
        // The game has to ask again by itself within this minute, as the test does nothing but let
        // time pass.
        Host.StepFor(60);
        Assert.True(Offered());
        Assert.NotNull(Goals.getAchievementConfig("1_Daily_PVP_Win"));
        Assert.Null(Goals.getAchievementConfig("1_Daily_PVP_Play"));
        // There are no further requests before the next midnight.
        var asked = Server.All<LogEventRequest_LoginRewardRequest>().Count;
        Host.StepFor(120);
        Assert.Equal(asked, Server.All<LogEventRequest_LoginRewardRequest>().Count);

        // The card disappears as soon as the reward is claimed.
        Signals.Fire(new DailyRewardClaimedSignal());
        // The signal alone does not hide the card, because the calendar still has day_2 as
        // available. The update to claimed does, and without a step of Host in between.
        Assert.True(Offered());
        calendar.UpdateCalendar("Weekly", RLObject.FromJson("""{ "Weekly": [ { "id": "day_2", "state": "claimed" } ] }"""));
        Assert.False(Offered());
    }

    [Fact]
    public void A_daily_reward_is_credited_only_when_granted()
    {
        // The open day pays 10 coins and 2 more as its VIP reward, so a granted claim raises Value
        // from 50 to 62.
        const string week =
            """[ { "id": "day_1", "state": "claimed" }, { "id": "day_2", "state": "available", "reward": { "coins": 10 }, "vipReward": { "coins": 2 } }, { "id": "day_3", "state": "future" } ]""";
        var calendar = Main.Get<LoginRewardManager>();
        Host.StepFor(0.5);
        foreach (var (reply, coins) in new[] { (Reply.Refused("no"), 50), ("{}", 62) })
        {
            // The first round ends with nothing pending, so the calendar is filled again to make
            // day_2 claimable for the second.
            calendar.UpdateCalendar("Weekly", RLObject.FromJson($$"""{ "Weekly": {{week}} }"""));
            Assert.True(calendar.PendingLoginReward);
            // The result is 2 although day_2 is still open and day_1 is the one marked as claimed.
            Assert.Equal(2, calendar.LastClaimedDay("Weekly"));
            Server.On<LogEventRequest_LoginRewardRequest>(request =>
                request.Action == "Claim" ? reply : $$"""{ "scriptData": { "Weekly": {{week}} } }"""
            );
            Screens.OpenPopup<DailyRewardsPopup>();
            Host.StepFor(1);
            Host.Tap(Screens.CurrentPopup!.Node, "Claim");
            Host.StepFor(8);
            // A refusal also ends the pending state and closes the popup. It differs from a
            // granted claim in the coins.
            Assert.False(calendar.PendingLoginReward);
            Assert.IsNotType<DailyRewardsPopup>(Screens.CurrentPopup);
            Assert.Equal(coins, Wallet.Coins.Value);
            Assert.Equal("day_2", Server.All<LogEventRequest_LoginRewardRequest>()[^1].Day);
        }

        // After a lost reply the player can try again.
        calendar.UpdateCalendar("Weekly", RLObject.FromJson($$"""{ "Weekly": {{week}} }"""));
        Server.On<LogEventRequest_LoginRewardRequest>(request =>
            request.Action == "Claim" ? Reply.Lost : $$"""{ "scriptData": { "Weekly": {{week}} } }"""
        );
        Screens.OpenPopup<DailyRewardsPopup>();
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, "Claim");
        Host.StepFor(8);
        // Unlike a refusal, a lost reply leaves open whether the claim arrived, so the reward
        // stays pending.
        Assert.True(calendar.PendingLoginReward);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_daily_reward_stays_claimable_without_a_reply_about_its_video(bool watched)
    {
        // Two ways to fail: without watching, even the start gets no reply; with watching, the
        // start returns a ticket and the later report is lost.
        Server.On<LogEventRequest_RewardedVideo>(request =>
            !watched ? Reply.Never
            : request.Action == "Start" ? Reply.With(new { ticket = "ticket" })
            : Reply.Lost
        );
        Server.On<LogEventRequest_LoginRewardRequest>(
            """{ "scriptData": { "Weekly": [ { "id": "day_1", "state": "available", "reward": { "coins": 10 } } ] } }"""
        );
        Main.Get<IAds>().Start("player");
        Main.Get<LoginRewardManager>();
        Host.StepFor(1);
        var popup = Screens.OpenPopup<DailyRewardsPopup>();
        Host.StepFor(1);
        Host.Tap(popup.Node, "Double it");
        // The wait is longer than the longest call, so a request without any reply has also been
        // given up by now.
        Host.StepFor(NakamaService.LongestCall.TotalSeconds + 8);
        Assert.Same(popup, Screens.CurrentPopup);
        // The failed video must not claim the reward on its own, or the plain claim below would
        // come too late.
        Assert.DoesNotContain(Server.All<LogEventRequest_LoginRewardRequest>(), request => request.Action == "Claim");

        Host.Tap(popup.Node, "Claim");
        Host.StepFor(8);
        // The plain claim pays the single reward: 50 + 10 = 60, not doubled.
        Assert.Equal(60, Wallet.Coins.Value);
    }

    /// <summary>The popup used to reopen invisibly, and every tap led back to it.</summary>
    [Fact]
    public void A_failed_claim_does_not_keep_the_player_on_the_home_screen()
    {
        const string open = """{ "scriptData": { "Weekly": [ { "id": "day_1", "state": "available", "reward": { "coins": 10 } } ] } }""";
        Prefs.Set("LandingPage - Leagues", 1);
        Prefs.Set("LinkAccountsOffered", 1);
        Server.On<LogEventRequest_LoginRewardRequest>(request => request.Action == "Claim" ? Reply.Lost : open);
        Main.Get<IAds>().Start("player");
        Main.Get<LoginRewardManager>();
        Host.StepFor(2);
        var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        for (var offered = 0; offered < 2; offered++)
        {
            // The popup opens automatically the first time. The second time the player opens it.
            if (offered > 0)
                Host.Tap(home.Node.FindChild<DailyRewardCarouselCard>()!.Node, "Open");
            // StepUntil waits until the popup is there, however it was opened, and its result
            // fails the test if it does not come.
            Assert.True(Host.StepUntil(() => Screens.CurrentPopup is DailyRewardsPopup));
            Host.StepFor(1);
            // Another screen opens, as after a tap on a link.
            Screens.PushGeneric<StorePanel>();
            Host.StepFor(5);
        }
        // Being the current popup is not enough: it must also be in the tree, or the player could
        // not see or tap it.
        Assert.True(Screens.CurrentPopup!.Node.OnInTree);
        Host.Tap(Screens.CurrentPopup.Node, "Claim");
        Host.StepFor(12);
        Assert.Null(Screens.CurrentPopup);
        var next = Screens.SetRootPanelGeneric<SocialPanel>();
        Host.StepFor(2);
        // Compares the panel and its visibility together, because a panel can be current without
        // being shown.
        Assert.Equal((next, true), (Screens.CurrentPanel, next.Node.OnInTree));
    }

    [Theory]
    [InlineData(true, 0, "1_Daily_PVP_Win")]
    [InlineData(true, 1, "Hmm, connection error...\nPlease try again later.")]
    [InlineData(false, 0, "There is no goal to exchange.")]
    public void The_new_goal_is_loaded_after_a_lost_reply_to_its_exchange(bool exchanged, int lost, string expected)
    {
        _ = Goals;
        Host.StepFor(0.5);
        // Set after the first goals have arrived, so the loss hits the request that follows the
        // exchange.
        _daysLost = lost;
        // Today was taken from the queue by the first request, which leaves Tomorrow at index 0.
        // Putting Today back makes the server behave as if the exchange had not happened.
        if (!exchanged)
            _days[0] = Today;
        // The first try gets no answer and the second is refused, which alone does not tell
        // whether the exchange took place. The goals loaded afterwards decide. A third try would
        // throw, as the queue is empty.
        var replies = new Queue<Reply>([Reply.Lost, Reply.Refused("There is no goal to exchange.")]);
        Server.On<LogEventRequest_RespinDailyAchievement>(_ => replies.Dequeue());
        var heard = new List<string>();
        Goals.RespinDailyAchievement("1_Daily_PVP_Play", next => heard.Add(next.key), why => heard.Add(why.readableDescription));
        Host.StepFor(3);
        // Exactly one callback may run, and once. The three cases end in the new goal, a
        // connection error and the reason of the refusal.
        Assert.Equal([expected], heard);
        // In the case with the connection error the old goal must be gone too, so the list still
        // catches up within the 3 seconds.
        Assert.Equal(exchanged, Goals.getAchievementConfig("1_Daily_PVP_Play") == null);
    }

    /// <summary>The next day starts while the reward is still being animated.</summary>
    [Fact]
    public void Claiming_a_reward_at_midnight_returns_to_the_home_screen()
    {
        const string open =
            """{ "Weekly": [ { "id": "day_1", "state": "available", "reward": { "coins": 10 } }, { "id": "day_2", "state": "future" } ] }""";
        var calendar = Main.Get<LoginRewardManager>();
        Host.StepFor(0.5);
        calendar.UpdateCalendar("Weekly", RLObject.FromJson(open));
        Screens.OpenPopup<DailyRewardsPopup>();
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, "Claim");
        Host.StepFor(1);
        // One second after the tap the claim is still being shown. The update makes day_2
        // available at that moment, which must not bring the popup back.
        calendar.UpdateCalendar(
            "Weekly",
            RLObject.FromJson(
                """{ "Weekly": [ { "id": "day_1", "state": "claimed" }, { "id": "day_2", "state": "available", "reward": { "coins": 20 } } ] }"""
            )
        );
        Host.StepFor(30);
        Assert.IsNotType<DailyRewardsPopup>(Screens.CurrentPopup);
    }
}
