/*
 * Checks the leagues from the status data to the screens: finished weeks and their rewards, the
 * countdown, the introduction, and limits and names per division. Bind supplies three divisions
 * and a default reply, and Tell passes status data straight to the service, as if the server had
 * sent it. Tests then step Host, tap, and compare the popup, the wallet and the recorded status
 * updates. In the test of the limits, 20 and 80 become ranks 6 and 24 for 30 players, but stay as
 * they are for 150.
 */
namespace Velmora.Tests;

public sealed class LeagueTests : StageTests
{
    /// <summary>
    /// Read whenever the divisions are loaded, so a test can let the first attempt fail and a later
    /// one succeed.
    /// </summary>
    private bool _lost;

    private Leagues Service => Main.Get<Leagues>();

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Player.Ready().iq.Returns(8);
        bindings.Instance<IConfigLoader>(
            new StandInRecords().With(() =>
                _lost
                    ? null!
                    : Json.Read<Leagues.LeagueDivision[]>(
                        """
                        [ { "id": 0, "name": "Paper" }, { "id": 1, "name": "Tin", "perk": { "xpBonus": 0.25 } }, { "id": 2, "name": "Copper" } ]
                        """
                    )!
            )
        );
        Server.Answer = _ => "{}";
        // Nothing is pending here, so Value starts at 100.
        foreach (var currency in new[] { Wallet.Coins, Wallet.Gems })
            (currency.LastServerValue, currency.PendingAmount) = (100, 0);
    }

    /// <summary>
    /// Both arguments are JSON arrays as text and are inserted unchanged. The current week,
    /// 2024-51, is later than the finished weeks in the histories.
    /// </summary>
    private void Tell(string history, string rewards = "[]") =>
        Service.SetLocalUserLeagueData(
            RLObject.FromJson($$"""{ "week": "2024-51", "division": 1, "cohort": 3, "history": {{history}}, "rewards": {{rewards}} }""")
        );

    private void Tap(string button) => Host.Tap(Screens.CurrentPopup!.Node, button);

    [Fact]
    public void The_reward_of_a_finished_week_is_credited_only_when_granted()
    {
        // Week 2024-49 is already viewed, so the service has to pass over it and choose 2024-50.
        const string week =
            """[{ "week": "2024-49", "viewed": 1 }, { "week": "2024-50", "leaderboardId": "b", "divisionChange": 1, "viewed": 0 }]""";
        const string chest = """[{ "week": "2024-50", "claimed": 0, "tier": { "minRank": 1, "coinReward": 40 } }]""";
        Screens.SetRootPanelGeneric<LeaguesMainPanel>(animate: false);
        // The refused round comes first and must leave the week pending, so that the second round
        // can claim the same chest.
        foreach (var granted in new[] { false, true })
        {
            Server.On<LogEventRequest_LeaguesStatusUpdate>(_ =>
            {
                // Raising both amounts by 40 leaves Value at 100 until the popup releases the
                // pending part. After that it is 140.
                if (granted)
                    Wallet.Coins.PendingAmount += 40;
                if (granted)
                    Wallet.Coins.LastServerValue += 40;
                return granted ? "{}" : Reply.Refused("No chest");
            });
            // The week ends while the page is open.
            Tell(week, chest);
            Host.StepFor(1);
            Assert.IsType<LeaguesCompletePopup>(Screens.CurrentPopup);
            Tap("Collect");
            // A refusal shows its reason first.
            Host.StepFor(6);
            Tap("Claim");
            Host.StepFor(4);
            Assert.Equal(granted ? 140 : 100, Wallet.Coins.Value);
            Assert.Equal(granted ? null : "2024-50", Service.pendingHistory?.week);
            // Refused or granted, the last update must have asked for the reward.
            Assert.Equal(1, Server.All<LogEventRequest_LeaguesStatusUpdate>()[^1].ClaimReward);
        }
    }

    [Fact]
    public void A_reward_is_claimed_for_the_week_that_earned_it()
    {
        Screens.SetRootPanelGeneric<LeaguesMainPanel>(animate: false);
        const string without = """{ "week": "2024-49", "leaderboardId": "a", "viewed": 0 }""";
        // The popup that opens now belongs to 2024-49, which has no reward.
        Tell($"[{without}]");
        Host.StepFor(1);
        // The next week ends while the player still looks at this one.
        Tell(
            $$"""[{{without}}, { "week": "2024-50", "leaderboardId": "b", "viewed": 0 }]""",
            """[{ "week": "2024-50", "claimed": 0, "tier": { "minRank": 1, "coinReward": 40 } }]"""
        );
        Tap("Keep playing");
        Host.StepFor(1);
        // Single also fails on a second report, so the tap may not send anything for 2024-50.
        var report = Assert.Single(Server.All<LogEventRequest_LeaguesStatusUpdate>());
        // The report must name the week on display and claim nothing, even though the newer week
        // has a chest waiting.
        Assert.Equal(("2024-49", null), (report.UpdateWeek, report.ClaimReward));
    }

    [Fact]
    public void The_countdown_continues_after_a_week_without_points()
    {
        // The reset time is given in whole seconds, one hour ahead, hence 3600.
        var ends = App.Clock.UtcNow.AddHours(1).ToUnixTimeSeconds();
        Service.SetLocalUserLeagueData(RLObject.FromJson($$"""{ "leagueResetTime": {{ends}} }"""));
        Assert.Equal(3600, Service.LeagueRemainingTime);
        Host.Clock.SetCalendar(App.Clock.UtcNow.AddDays(8));
        // Eight days later that reset has passed. Adding weeks to it gives 7 days and 1 hour, also
        // past, then 14 days and 1 hour, which is 6 days and 1 hour from now.
        Assert.Equal(6 * 86400 + 3600, Service.LeagueRemainingTime);
    }

    [Fact]
    public void The_game_starts_without_the_divisions_and_loads_them_later()
    {
        _lost = true;
        // The reset makes the service load again while the divisions are unavailable. It must
        // finish with an empty list instead of waiting.
        Service.Reset();
        Host.StepFor(1);
        Assert.True(Service.initComplete);
        Assert.Empty(Service.DivisionInfoList);
        _lost = false;
        // No call asks for the divisions here, so the service has to retry on its own within 6
        // seconds.
        Host.StepFor(6);
        Assert.Equal(3, Service.DivisionInfoList.Count());
    }

    [Theory]
    [InlineData(true, null)]
    [InlineData(false, "Keep playing")]
    [InlineData(true, "Final standings")]
    public void A_week_without_a_reward_is_only_marked_as_seen(bool atHome, string? button)
    {
        // Otherwise the home screen would show these hints first.
        Prefs.Set("LinkAccountsOffered", 1);
        Prefs.Set("LandingPage - Leagues", 1);
        if (atHome)
            Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        else
            Screens.SetRootPanelGeneric<LeaguesMainPanel>(animate: false);
        Host.StepFor(1);
        Tell("""[{ "week": "2024-50", "leaderboardId": "b", "viewed": 0 }]""");
        Host.StepFor(1);
        Assert.IsType<LeaguesCompletePopup>(Screens.CurrentPopup);
        // A null button stands for leaving with the Escape key, which must count as seen just like
        // a tap.
        if (button == null)
            Host.Press(Engine.Key.Escape);
        else
            Tap(button);
        Host.StepFor(1);
        // "Final standings" leads to another panel, which has to be left as well. The other cases
        // skip this step.
        if (Screens.CurrentPanel is LeaguesResultPanel standings)
            Host.Tap(standings.Node, "View Current League");
        Host.StepFor(1);
        // Single makes sure that the week is reported once, whichever way the player took.
        var report = Assert.Single(Server.All<LogEventRequest_LeaguesStatusUpdate>());
        Assert.Equal(("2024-50", 1, null), (report.UpdateWeek, report.ViewedHistory, report.ClaimReward));
        Assert.Null(Service.pendingHistory);
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void The_leagues_button_opens_the_screen_that_fits_the_players_progress()
    {
        var home = Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        var place = home.gameObject.Put("Leagues", 300, 300, 80, 80);
        LeaguesButton.On(place);
        // The place is built by hand, so its dependencies have to be injected before the first
        // tap.
        Main.Inject(place);
        // Taps the button, checks what opened and returns to the starting panel, so that the calls
        // below can follow one another. A popup takes precedence over the panel beneath it.
        void Go<T>()
        {
            Host.Tap(place);
            Host.StepFor(1.5);
            Assert.IsType<T>((object?)Screens.CurrentPopup ?? Screens.CurrentPanel);
            // Starting from the introduction, if there is one, completes it. The next tap then
            // leads past it.
            Screens.CurrentPanel!.gameObject.FindChild<LandingPageWidget>()?._startButton.OnPointerClick(null);
            Screens.CurrentPopup?.Close();
            if (Screens.PanelStackCount > 1)
                Screens.Pop();
            Host.StepFor(1.5);
        }
        Player.iq.Returns(6);
        Go<LeaguesSplashPopup>();
        // Level 6 gets the splash popup, level 7 the real screens: first the introduction on the
        // division list, then the main panel.
        Player.iq.Returns(7);
        Go<LeaguesDivisionListPanel>();
        Go<LeaguesMainPanel>();
        Tell("""[{ "week": "2024-50", "leaderboardId": "b", "viewed": 0 }]""");
        // A finished week that is not yet viewed takes precedence over the main panel.
        Go<LeaguesResultPanel>();
    }

    [Fact]
    public void Tapping_Later_removes_the_hint_but_not_the_introduction()
    {
        Prefs.Set("LinkAccountsOffered", 1);
        var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        // The hint may still be inactive at this point, so inactive nodes are searched too.
        var hint = home.Node.FindChild<FTUE_Leagues>(inactiveToo: true)!;
        Assert.True(Host.StepUntil(() => hint.Node.Texts().Contains("The leagues are open!")));
        Host.Tap(hint.Node, "Later");
        // Leaving and returning gives the home screen a chance to show the hint again, which it
        // must not do.
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Screens.GoHome(animate: false);
        Host.StepFor(2);
        Assert.False(hint.Node.On);
        Screens.SetRootPanelGeneric<LeaguesDivisionListPanel>(animate: false);
        Host.StepFor(1);
        // The introduction is still due. A missing widget yields null, which fails the assertion
        // as well.
        Assert.True(Screens.CurrentPanel!.gameObject.FindChild<LandingPageWidget>()?.Node.OnInTree);
    }

    // promote, demote of the division | players -> last promoted rank, last rank that stays
    [Theory]
    [InlineData(20, 80, 30, 6, 24)]
    [InlineData(20, 80, 150, 20, 80)]
    [InlineData(0, 100, 30, 0, 100)]
    [InlineData(10, 80, 3, 1, 3)]
    [InlineData(10, 30, 50, 5, 15)]
    public void In_small_groups_promotion_and_demotion_are_percentages(int promote, int demote, int players, int rises, int stays) =>
        Assert.Equal((rises, stays), new Leagues.LeagueDivision { promote = promote, demote = demote }.Lines(players));

    /// <summary>
    /// Seconds appear when no full day is left, and days or hours that lead with zero are dropped.
    /// A zero after a larger unit stays, as in 2 hrs 0 mins 5 secs.
    /// </summary>
    [Theory]
    [InlineData(1, 2, 5, 9, "<b>1</b> days <b>2</b> hrs <b>5</b> mins")]
    [InlineData(0, 0, 3, 20, "<b>3</b> mins <b>20</b> secs")]
    [InlineData(0, 2, 0, 5, "<b>2</b> hrs <b>0</b> mins <b>5</b> secs")]
    public void The_countdown_shows_seconds_on_the_last_day(int days, int hours, int minutes, int seconds, string text) =>
        Assert.Equal(text, LeaguesMainPanel.Countdown(new(days, hours, minutes, seconds)));

    [Fact]
    public void Leaderboard_name_and_XP_bonus_depend_on_the_division()
    {
        // Without league data the name is built from fixed defaults, and a bonus factor of 1
        // leaves XP unchanged.
        Assert.Equal("LeaguePoints.cohort.0.division.0.week.2019-09", Service.CreateLeaderboardShortCode("LeaguePoints", null));
        Assert.Equal(1, Service.xpBonus);
        Tell("[]");
        Assert.Equal(
            "LeaguePoints.cohort.3.division.1.week.2024-51",
            Service.CreateLeaderboardShortCode("LeaguePoints", Service.LocalLeagueData)
        );
        // Division 1 has an xpBonus of 0.25, which is added to 1. The player's status data selects
        // the division.
        Assert.Equal(1.25f, Service.xpBonus);
    }
}
