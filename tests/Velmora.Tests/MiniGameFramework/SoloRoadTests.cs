/*
 * Plays solo rounds of real games on a simulated stage and follows them to results, videos,
 * replays, reports and messages. StartRound goes from the details page through the tutorial into a
 * running game, and PlayRound answers ten questions and waits for the end. The constructor records
 * each finished round in _finished, and the server substitute keeps the requests it was asked.
 * Tests compare these with the current popup, the current panel and the wallet. Time passes only
 * as the host is stepped, so the waits between taps are part of each scenario.
 */
namespace Velmora.Tests;

/// <summary>Tests the way from a game's page through the tutorial and a round to the result, with taps only.</summary>
public sealed class SoloRoadTests : StageTests
{
    private readonly List<GameRound> _finished = [];

    public SoloRoadTests()
    {
        // An advertisement is due at round 8, so tests that play a single round see none. The
        // advertisement test raises the count first.
        Main.Get<Config>().AdPacingVersion = 1;
        Main.Get<RecordCache>()
            .Of("AdConfig")
            .Write(1, """[{"type":"GameRound","firstInterstitialRound":8,"frequency":8,"schedule":["adremover"]}]""");
        Player.Ready();
        Signals.Subscribe<FinishedRoundSignal>(signal => _finished.Add(signal.round));
        var games = Main.Get<MiniGameManager>();
        Assert.True(Host.StepWhileWaiting(() => games.initComplete));
    }

    protected override void Bind(Bindings bindings)
    {
        Server.Answer = _ => "{}";
        var levels = Substitute.For<IIQXPManager>().Ready();
        // Returns an empty IQXP for any value, so the tests do not depend on real level data.
        levels.IQXPForIQ(Arg.Any<int>()).Returns(new IQXP());
        bindings.Instance(levels);
        (Player.iq, Player.basicMinigameStats) = (5, new() { allTime = new() { roundCount = 7 } });
    }

    /// <summary>
    /// Lets 0.6 s pass so that a change of screen can go on, and then looks for the button by the
    /// name of its node, not by its text. A missing button throws, which fails the test at the
    /// right place.
    /// </summary>
    private void Tap(Node within, string button)
    {
        Host.StepFor(0.6);
        Host.Tap(within.FindChildren<ClickReaction>().First(click => click.Node.Name == button).Node);
    }

    /// <summary>
    /// Takes the way a player takes: the page, its Play button, the tutorial and the tutorial's
    /// Play button. It returns only when the game accepts play, so callers can tap answers or the
    /// menu at once.
    /// </summary>
    private Round StartRound()
    {
        var page = Screens.PushGeneric<GameDetailsPanel>(animate: false);
        page.Setup("whichsign", MiniGameContext.Discover);
        Tap(page.Node, "Play");

        var tutorial = Assert.IsType<TutorialSwipePopup>(Screens.CurrentPopup);
        Host.StepFor(1.2);
        Tap(tutorial.Node, "Play");

        Assert.IsType<SoloModeGameController>(Screens.CurrentPanel);
        var host = (SoloModeGameController)Screens.CurrentPanel;
        Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true }));
        return new(host);
    }

    private sealed record Round(SoloModeGameController Host)
    {
        /// <summary>
        /// Reads the controller from the host on each call, so after a replay it gives the new
        /// game. Keep the value in a variable to compare the old game with the new one.
        /// </summary>
        public MG_speedSign Game => (MG_speedSign)Host.MgController!;
    }

    /// <summary>
    /// The claimed result is worth 10 points and the doubled one 20. Only the second case asks for
    /// a video.
    /// </summary>
    [Theory]
    [InlineData("Claim", 10)]
    [InlineData("Double it", 20)]
    public void A_round_shows_its_result_and_sends_its_score_and_video_once(string button, int xp)
    {
        Main.Get<IAds>().Start("player");
        // The request that starts a video gets the ticket "one". Later requests get an empty
        // reply, so a ticket in a request can only have come from this answer.
        Server.On<LogEventRequest_RewardedVideo>(request =>
            (string?)request.JSONData["action"] == "Start" ? Reply.With(new { ticket = "one" }) : Reply.With(new { })
        );
        var before = Wallet.Xp.Value;
        PlayRound();
        Host.StepFor(1);

        var result = Assert.IsType<SoloGameDoubleXPPopup>(Screens.CurrentPopup);
        Assert.IsType<GameDetailsPanel>(Screens.CurrentPanel);
        var sent = Assert.Single(Server.Asked, json => json.Contains("SubmitPracticeEntry"));
        // The field msTaken carries the score of the round, and the round id ties the request to
        // the round that was reported as finished.
        Assert.Contains($"\"msTaken\":{_finished[0].userScore}", sent);
        Assert.Contains($"\"roundId\":\"{_finished[0].RoundId}\"", sent);

        Tap(result.Node, button);
        // The limit of 15 s leaves time for the video in the second case.
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is null, 15));
        Assert.Equal(before + xp, Wallet.Xp.Value);
        // After a video the ticket must be sent back exactly once. A plain claim must not send it
        // at all.
        Assert.Equal(
            button == "Claim" ? 0 : 1,
            Server.All<LogEventRequest_RewardedVideo>().Count(video => video.JSONString.Contains("\"ticket\":\"one\""))
        );
        Assert.Single(_finished);
    }

    [Fact]
    public void Taps_right_after_a_round_do_not_start_a_video()
    {
        Main.Get<IAds>().Start("player");
        PlayRound();
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is SoloGameDoubleXPPopup));
        var film = Screens.CurrentPopup!.Node.FindChildren<RaisedButton>().Find(slab => slab.Text == "Double it")!.Node;
        // Taps again and again for one second of app time, like a player who is still tapping from
        // the game. The loop ends because tapping moves the clock on.
        for (var end = App.Clock.Time + 1; App.Clock.Time < end; )
            Host.Tap(film);
        Assert.Empty(Server.All<LogEventRequest_RewardedVideo>());
        // Shortly afterwards the same button must work, so early taps are ignored but do not block
        // it for good.
        Host.StepFor(0.5);
        Host.Tap(film);
        Assert.True(Host.StepUntil(() => Server.All<LogEventRequest_RewardedVideo>().Count > 0));
    }

    [Fact]
    public void The_result_is_shown_even_if_the_game_was_deleted_meanwhile()
    {
        const string gone =
            """{ "key": "whichsign", "assetId": "whichsign", "status": "released", "title": "Gone", "creatorId": "p7", "state": "Hidden" }""";
        // Hides the game at the moment the score is sent, so the update arrives between the end of
        // the round and the result.
        Server.Answer = request =>
        {
            if (request.JSON.Contains("SubmitPracticeEntry"))
                Signals.Fire(new MinigameDetailsUpdate { minigameList = [RLObject.FromJson(gone)!] });
            return "{}";
        };
        PlayRound();
        Host.StepFor(1);
        Tap(Assert.IsType<SoloGameDoubleXPPopup>(Screens.CurrentPopup).Node, "Claim");
        // The result can still be claimed. Only then does the message appear, and the player must
        // not end up on the page of the hidden game.
        Assert.True(Host.StepUntil(() => Alert.StartsWith("This game is gone."), 15));
        Assert.IsNotType<GameDetailsPanel>(Screens.CurrentPanel);
    }

    [Fact]
    public void The_special_result_of_the_first_round_is_shown_only_once()
    {
        // The other tests have a round count of 7 and get the usual result. With 1, the special
        // popup for the first score is expected.
        Player.basicMinigameStats.allTime.roundCount = 1;
        var before = Wallet.Xp.Value;
        PlayRound();
        Host.StepFor(1);
        var result = Assert.IsType<SoloGameXpPopup>(Screens.CurrentPopup);
        Assert.Contains(result.Node.FindChildren<Label>(), label => label.Text == "Your first score!");
        Tap(result.Node, "Claim");
        // A second tap follows at once on the popup's only button. The total of 10 points below
        // shows that the reward is not given twice.
        Host.Tap(result.Node.FindChildren<RaisedButton>().Single().Node);
        Host.StepFor(4);
        Assert.Null(Screens.CurrentPopup);
        Assert.Equal(before + 10, Wallet.Xp.Value);

        // Returning to the page must not show the result again.
        Screens.PushGeneric<PvpGameSelectorPanel>(animate: false);
        // Popping the selector makes the details page current again, which is when a result that
        // was not cleared would come back.
        Screens.Pop(animate: false);
        Host.StepFor(2);
        Assert.Null(Screens.CurrentPopup);
        Assert.Equal(before + 10, Wallet.Xp.Value);
        Assert.Single(Server.Asked, json => json.Contains("SubmitPracticeEntry"));
    }

    [Fact]
    public void A_new_level_is_celebrated_after_the_result_closes()
    {
        PlayRound();
        Host.StepFor(1);
        var result = Assert.IsType<SoloGameDoubleXPPopup>(Screens.CurrentPopup);
        // The new level is set while the result is open, so the celebration must be decided when
        // the popup closes and not when the round ends.
        Player.newIQ.Returns(true);
        Tap(result.Node, "Claim");
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is LevelUpPopup, 4));
    }

    /// <summary>
    /// Each turn waits until the game takes answers again and taps the button whose index is the
    /// number of the shown sign, so all ten answers are right. It returns when the finished signal
    /// has arrived, which is before the result popup has to be open.
    /// </summary>
    private void PlayRound()
    {
        var round = StartRound();
        for (var i = 0; i < 10; i++)
        {
            Assert.True(Host.StepUntil(() => round.Game.GamePlaying, 3));
            Host.StepFor(0.3);
            Host.Tap(round.Game.answerButtons[(int)round.Game.Question.Sign].Node);
        }
        Assert.True(Host.StepUntil(() => _finished.Count > 0, 5));
    }

    [Fact]
    public void An_advertisement_can_be_shown_between_a_round_and_its_result()
    {
        Main.Get<IAds>().Start("player");
        Assert.True(Host.StepWhileWaiting(() => Main.Get<AdManager>().ShowsInterstitials));
        // Seven counted rounds plus the one played below make 8, the first round with an
        // advertisement in the configuration from the constructor.
        for (var i = 0; i < 7; i++)
            Signals.Fire(new InterstialRoundCountSignal { mode = MiniGameModes.GameRound });
        PlayRound();
        Host.StepFor(1);
        // The offer to hide advertisements comes first, and the video starts only after it is
        // closed.
        Assert.IsType<HideAdsPopup>(Screens.CurrentPopup).Close();
        Host.StepFor(2);
        Assert.Single(App.Scenes.All<FairVideo>());
        // The video must end by itself and then give way to the result. The score may still be
        // sent only once.
        Host.StepFor(10);
        Assert.Empty(App.Scenes.All<FairVideo>());
        Assert.IsType<SoloGameDoubleXPPopup>(Screens.CurrentPopup);
        Assert.Single(Server.Asked, json => json.Contains("SubmitPracticeEntry"));
    }

    [Fact]
    public void Giving_up_ends_the_round_once_and_closes_its_screen()
    {
        var round = StartRound();
        Host.Tap(round.Host.Node.FindChildren<RaisedButton>().First(slab => slab.Node.Name == "Menu").Node);
        Tap(Screens.CurrentPopup!.Node, "Give up");
        // The long wait would reveal a second finished signal or a late score request.
        Host.StepFor(10);
        Assert.True(Assert.Single(_finished).isSurrender);
        Assert.IsNotType<SoloModeGameController>(Screens.CurrentPanel);
        Assert.DoesNotContain(Server.Asked, json => json.Contains("SubmitPracticeEntry"));
    }

    /// <summary>Also tests a question that ends while the rules open.</summary>
    [Fact]
    public void The_timer_pauses_while_the_rules_are_open()
    {
        var round = StartRound();
        Host.StepFor(0.5);
        Host.Tap(round.Host.Node.FindChildren<RaisedButton>().First(slab => slab.Node.Name == "Menu").Node);
        // The open menu does not stop the timer: a question runs out behind it and brings one
        // penalty. The rules are opened right at that moment.
        Assert.True(Host.StepUntil(() => round.Game.penaltyCount == 1, 30));
        Host.Tap(Screens.CurrentPopup!.Node, "How to play");
        Host.StepFor(4);
        var rules = Assert.IsType<TutorialSwipePopup>(Screens.CurrentPopup);
        var left = round.Game.TimeRemaining;
        Host.StepFor(20);
        // In 20 s neither the remaining time nor the penalty count may change.
        Assert.Equal((left, 1), (round.Game.TimeRemaining, round.Game.penaltyCount));
        rules.Close(animated: false);
        Host.StepFor(2);
        // The timer goes on from where it stopped. About 2 s have passed since the rules closed,
        // and the range allows for the time that closing takes.
        Assert.InRange(left - round.Game.TimeRemaining, 1.5, 2.2);
    }

    [Fact]
    public void Opening_the_rules_of_a_players_game_is_reported_to_the_server()
    {
        // Adds a player's game with the key "mine" that is built on the asset "whichsign". The two
        // names differ, so the check below can tell which one is reported.
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList =
                [
                    RLObject.FromJson(
                        """{ "key": "mine", "assetId": "whichsign", "status": "released", "title": "Mine", "creatorId": "p7", "state": "Published" }"""
                    )!,
                ],
            }
        );
        var page = Screens.PushGeneric<GameDetailsPanel>(animate: false);
        page.Setup("mine", MiniGameContext.Discover);
        Tap(page.Node, "Rules");
        Host.StepFor(0.5);
        Assert.IsType<TutorialSwipePopup>(Screens.CurrentPopup);
        Assert.Single(Server.Asked, json => json.Contains("TutorialOpened") && json.Contains("\"whichsign\""));
        // The report must go out as a request and not through the socket.
        Assert.DoesNotContain(Server.SocketCalls, call => call.Data.Contains("TutorialOpened"));
    }

    [Fact]
    public void A_game_link_from_a_friend_opens_after_the_round()
    {
        // The listener has to exist before the link arrives, as it is not part of the screens that
        // StartRound opens.
        Main.Add<PopupListener>(new Node("Listener"));
        var round = StartRound();
        // The link arrives in the middle of a round. For 3 s nothing may open over the game, and
        // the popup is expected only after the player has given up.
        Main.Get<ISocial>().SetLoginContext("""{ "deep_link_value": "whichsign", "af_sub1": "amara" }""", fromLink: true);
        Host.StepFor(3);
        Assert.Null(Screens.CurrentPopup);
        Host.Tap(round.Host.Node.FindChildren<RaisedButton>().First(slab => slab.Node.Name == "Menu").Node);
        Tap(Screens.CurrentPopup!.Node, "Give up");
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is DeepLinkPopup, 10));
    }

    [Theory]
    [InlineData("Play on")]
    [InlineData("Leave")]
    public void After_reporting_a_game_the_player_can_continue_or_leave(string choice)
    {
        var round = StartRound();
        // Gives the game a creator, because the report has to name the person whose game it is.
        round.Game.currentRound!.minigameDetails!.creatorId = "maker";
        var report = round.Host.Node.Get<AppGameControllerView>()!.reportButton;
        report.OnPointerClick(null);
        Choose("Report");
        Host.StepFor(4);
        var sent = Assert.Single(Server.All<LogEventRequest_BlockListRequest>()).JSONString;
        Assert.True(sent.Contains("maker") && sent.Contains("reportAbuse") && sent.Contains("whichsign"));
        Choose(choice);
        Host.StepFor(2);
        // Playing on needs both the same screen and no finished round. After leaving, at least one
        // of these must be false.
        Assert.Equal(choice == "Play on", Screens.CurrentPanel is SoloModeGameController && _finished.Count == 0);

        void Choose(string answer)
        {
            // Each answer is looked up on the popup that is current after the wait, so the same
            // helper serves the report question and the one that follows it.
            Host.StepFor(0.6);
            Host.Tap(Screens.CurrentPopup!.Node, answer);
        }
    }

    /// <summary>
    /// A player without replay tokens may open the store during a round. This game also takes touches outside its visible area.
    /// </summary>
    [Fact]
    public void A_screen_above_a_running_round_gets_the_taps()
    {
        // This store page was created before the page of the round.
        Screens.PushGeneric<StorePanel>(animate: false);
        var round = Screens.PushGeneric<SoloModeGameController>(animate: false);
        round.Run("brickbreaker");
        Assert.True(Host.StepWhileWaiting(() => round.MgController is { GamePlaying: true }));
        // Opens the store over the running round. The round goes on below, so its game could still
        // catch taps meant for the store.
        var store = Screens.PushGeneric<StorePanel>();
        Host.StepFor(1);
        Assert.True(round.GoesOnBelow);
        // The tap on the store's back button must reach the store. If the game took it, the store
        // would stay open and the last check would fail.
        Tap(store.Node, "NavigateBefore");
        Assert.Same(round, Screens.CurrentPanel);
    }

    [Fact]
    public void A_game_that_cannot_be_loaded_shows_a_message_and_closes()
    {
        // Sets a page below the game screen, so there is a known panel to return to.
        Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        Screens.PushGeneric<SoloModeGameController>(animate: false).Run("no-such-game");
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is AlertPopup, 3));
        // Nobody taps the message, so it has to close by itself.
        Host.StepFor(4);
        Assert.Null(Screens.CurrentPopup);
        Assert.IsType<GameDetailsPanel>(Screens.CurrentPanel);
        Assert.Empty(_finished);
    }

    [Fact]
    public void A_replay_costs_a_token_and_starts_a_new_round()
    {
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        // The wallet starts with 2 tokens and nothing pending, so one replay must leave 1.
        var round = StartRound();
        Host.StepFor(1.5);
        var first = round.Game;
        Host.Tap(round.Host.Node.FindChildren<ReplayButton>()[0].Node);
        // The old game may still be playing while the replay is arranged, so the wait also asks
        // for a different controller.
        Assert.True(Host.StepWhileWaiting(() => round.Host.MgController is { GamePlaying: true } next && next != first));
        Assert.True(round.Game.currentRound!.isReplay);
        Assert.Equal(1, Wallet.Replays.Value);
        Assert.Single(Server.Asked, json => json.Contains("ReplayMinigame") && json.Contains("\"source\":\"Solo\""));
    }

    /// <summary>
    /// An empty answer means that the replay was granted, so the old round must not end. With an
    /// error the replay fails, and the end that was held back must go through once.
    /// </summary>
    [Theory]
    [InlineData("{}", 0)]
    [InlineData("""{"error":{"replay":"none left"}}""", 1)]
    public void The_end_of_a_round_waits_while_a_replay_is_being_paid(string answer, int ends)
    {
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        var round = StartRound();
        Host.StepFor(1.5);
        (Server.Delay, Server.Answer) = (1, _ => answer);
        Host.Tap(round.Host.Node.FindChildren<ReplayButton>()[0].Node);
        // The server answers after 1 s, so the round ends while the payment is still open. After
        // 0.5 s nothing may have been reported yet.
        round.Host.RoundComplete(true);
        Host.StepFor(0.5);
        Assert.Empty(_finished);
        Host.StepFor(5);
        Assert.Equal(ends, _finished.Count);
        // The pattern is also false if there is no controller, which fits the refused case, where
        // the round is over.
        Assert.Equal(ends == 0, round.Host.MgController is { currentRound.isReplay: true });
    }
}
