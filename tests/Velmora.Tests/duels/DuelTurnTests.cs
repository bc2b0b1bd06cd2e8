namespace Velmora.Tests;

/// <summary>One turn of a duel, played by taps from the intro to the summary.</summary>
public sealed class DuelTurnTests : StageTests
{
    /// <summary>
    /// Collects each finished round, so Assert.Single on it proves that a turn was not ended twice.
    /// </summary>
    private readonly List<GameRound> _finished = [];
    private readonly PingPongManager _duels;

    public DuelTurnTests()
    {
        Player.Ready();
        Signals.Subscribe<FinishedRoundSignal>(signal => _finished.Add(signal.round));
        _duels = Main.Get<PingPongManager>();
        var games = Main.Get<MiniGameManager>();
        Assert.True(Host.StepWhileWaiting(() => games.initComplete && _duels.initComplete));
    }

    /// <summary>
    /// The list request shows a turn that is still open. Other duel requests get a record in which
    /// the player has scored 5, as the server would send it after the turn. Tests that expect the
    /// replay offer raise iq to 3 and fill the wallet with two replays.
    /// </summary>
    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Server.Answer = _ => "{}";
        Player.iq = 2;
        Server.On<LogEventRequest_PingPongRequest>(request => request.Action == "ListRelationships" ? Duel() : Duel(score: 5));
    }

    /// <summary>
    /// Ben picked the game and has played it. Without a score the second entry is cut off by Take,
    /// so the turn is open. With any score, even 0, both entries stay and the player's turn is
    /// over.
    /// </summary>
    private static Reply Duel(int? score = null, string? options = null, string? kind = null, bool surrendered = false) =>
        Reply.With(
            new
            {
                pingPongGames = new[]
                {
                    new
                    {
                        pingPongGameId = "game",
                        relationshipId = "duel",
                        minigame = "whichsign",
                        minigameGameType = kind,
                        playerSelected = "ben",
                        dynamicConfigId = options,
                        scores = new[]
                        {
                            new
                            {
                                playerId = "ben",
                                score = 7,
                                surrendered = false,
                            },
                            new
                            {
                                playerId = StandIns.PlayerId,
                                score = score ?? 0,
                                surrendered,
                            },
                        }.Take(score == null ? 1 : 2),
                    },
                },
                relationships = new[]
                {
                    new
                    {
                        relationshipId = "duel",
                        playerOneId = "ben",
                        playerTwoId = StandIns.PlayerId,
                        activePingPongGameId = "game",
                        acceptedPlayerIds = new[] { "ben", StandIns.PlayerId },
                    },
                },
            }
        );

    /// <summary>
    /// Returns once the game accepts play, so the intro is over and a test can tap at once.
    /// </summary>
    private PvpGameController Start()
    {
        var host = Screens.SetRootPanelGeneric<PvpGameController>(animate: false);
        host.SetRelationshipAndGame(_duels.GetRelationship("duel")!);
        Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true }));
        return host;
    }

    /// <summary>
    /// Taps the right button for the sign in question, ten times, which completes the round. The
    /// game may pause between questions, so each pass first waits until it is playing again. The
    /// controller is read anew in each pass and must be the sign game.
    /// </summary>
    private void PlayOut(PvpGameController host)
    {
        for (var i = 0; i < 10; i++)
        {
            Assert.True(Host.StepUntil(() => host.MgController!.GamePlaying, 3));
            Host.StepFor(0.3);
            var game = (MG_speedSign)host.MgController!;
            Host.Tap(game.answerButtons[(int)game.Question.Sign].Node);
        }
    }

    private int Sent(string action) => Server.All<LogEventRequest_PingPongRequest>().Count(request => request.Action == action);

    [Fact]
    public void A_score_is_retried_until_answered_and_ends_the_turn_once()
    {
        // Two replies are lost and the third has the score. A fourth request would find the queue
        // empty and throw.
        var answers = new Queue<Reply>([Reply.Lost, Reply.Lost, Duel(score: 5)]);
        Server.On<LogEventRequest_PingPongRequest>(_ => answers.Dequeue());
        var host = Start();
        // The seed contains the id of the game and the name of the minigame, so it does not depend
        // on who plays.
        Assert.Equal("game1whichsign", host.MgController!.currentRound!.minigameSeed);
        Assert.Equal("game", _duels.ActiveGameID);

        PlayOut(host);
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is AlertPopup, 5));
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 15));
        // A late second end of the round, after the summary is shown, must neither send another
        // score nor raise another signal.
        host.RoundComplete(true);
        Host.StepFor(1);

        Assert.Equal((3, ""), (Sent("SubmitScore"), _duels.ActiveGameID));
        Assert.Contains($"\"score\":{Assert.Single(_finished).userScore}", Server.Asked.Last(json => json.Contains("SubmitScore")));
        // The message about the lost connection has to be gone once the score has arrived.
        Assert.Equal("", Alert);
    }

    [Fact]
    public void Closing_the_window_during_a_turn_warns_first()
    {
        Start();
        // Two attempts at the same moment are both stopped, so a double click does not close the
        // window before the warning can be seen.
        Assert.Equal((false, false), (AppControl.MayClose(), AppControl.MayClose()));
        Host.StepFor(0.5);
        Assert.Contains("gives up this round", Alert);
        Host.StepFor(0.6);
        // After 1.1 seconds in all, with the warning on screen, the next attempt is allowed.
        Assert.True(AppControl.MayClose());
    }

    [Fact]
    public void An_unsent_score_is_sent_at_the_next_start()
    {
        // Each attempt to send the score fails, until the game gives up waiting and tells the
        // player that the score is kept.
        Server.On<LogEventRequest_PingPongRequest>(Reply.Lost);
        PlayOut(Start());
        Assert.True(Host.StepUntil(() => Alert.Contains("Your score is kept"), 30));
        // The same turn is not offered again.
        Assert.Equal(PingPongRelationship.State.OpponentTurn, _duels.GetRelationship("duel")!.CurrentState);
        // The experience is credited when the server has taken the score, so nothing may be
        // credited yet.
        Player.DidNotReceiveWithAnyArgs().CreditXP(0);
        _duels.Dispose();

        var order = new List<string?>();
        Server.On<LogEventRequest_PingPongRequest>(request =>
        {
            order.Add(request.Action);
            return Duel(score: 5);
        });
        // Stands for the next start of the app. The score can only come from what the first
        // manager stored.
        using var next = new PingPongManager(Main.Get<Config>(), Player, Main.Get<IService>(), Main.Get<PlayerManager>(), Signals);
        Assert.True(Host.StepWhileWaiting(() => next.initComplete));
        Player.Received(1).CreditXP(10);
        // The stored score must be sent first, or the turn would be offered again.
        Assert.Equal(["SubmitScore", "ListRelationships"], order);
        // More than a minute passes without another request, so the score was removed from storage
        // after it was sent.
        Host.StepFor(61);
        Assert.Equal(2, order.Count);
    }

    /// <summary>
    /// A lost reply fails by itself, while one that never comes has to be ended by a time limit.
    /// Both must lead to the same message.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_turn_counts_as_played_before_the_server_has_its_score(bool hangs)
    {
        Server.On<LogEventRequest_PingPongRequest>(hangs ? Reply.Never : Reply.Lost);
        PlayOut(Start());
        Assert.True(Host.StepUntil(() => Alert.Contains("Your score is kept"), 45));
        Server.On<LogEventRequest_PingPongRequest>(Duel(score: 5));
        // The turn ends for the player at once. Later the server's record replaces it.
        Assert.False(_duels.GetGame("game")!.IsPlayerTurn);
        // The answers are good again from here on, so a later retry delivers the score. The 5
        // comes from the server's record and shows that the local one was replaced.
        Assert.True(Host.StepUntil(() => _duels.GetGame("game")!.Scores!.Any(turn => turn.score == 5), 100));
    }

    [Fact]
    public void A_turn_does_not_start_without_the_options_of_its_game()
    {
        Server.On<LogEventRequest_PingPongRequest>(Duel(options: "options"));
        // The game refers to options that have to be fetched separately, and this request fails.
        Server.On<LogEventRequest_MinigameRequest>(Reply.Lost);
        var duel = _duels.GetRelationship("duel")!;
        _ = _duels.Refresh(duel);
        // The options id comes with the refresh. Opening the turn earlier would start it with the
        // old record, which has none.
        Assert.True(Host.StepUntil(() => duel.ActivePingPongGame!.dynamicConfigId != null, 1));
        Screens.SetRootPanelGeneric<PvpGameController>(animate: false).SetRelationshipAndGame(duel);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 20));
        // The player could not play, so the turn stays open and is not given up. No finished round
        // is reported either.
        Assert.Equal((PingPongRelationship.State.PlayerTurn, 0), (duel.CurrentState, Sent("SurrenderGame")));
        Assert.Empty(_finished);
    }

    [Fact]
    public void A_refused_score_shows_the_reason()
    {
        Server.On<LogEventRequest_PingPongRequest>(Reply.Refused());
        PlayOut(Start());
        Assert.True(Host.StepUntil(() => Alert == "This turn does not count.\nrefused", 5));
        Host.StepFor(6);
        Assert.IsType<PingPongPvpSummaryPanel>(Screens.CurrentPanel);
        // A refusal is a final answer, unlike a lost reply, so the score is not sent again during
        // the six seconds.
        Assert.Equal(1, Sent("SubmitScore"));
    }

    [Fact]
    public void A_duel_is_removed_after_the_opponent_has_left()
    {
        // The score is refused and every other request reports that the duel is gone. The manager
        // learns of the removal by asking for the duel after the refusal.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            request.Action == "SubmitScore"
                ? Reply.Refused()
                : Reply.With(new { removedRelationships = new[] { "duel" }, removedTime = 9_999_999_999_999 })
        );
        PlayOut(Start());
        Assert.True(Host.StepUntil(() => Alert == "This turn does not count.\nrefused", 5));
        Host.StepFor(6);
        Assert.Null(_duels.GetRelationship("duel"));
        // Without a duel there is nothing to sum up, so the list of games is shown instead of the
        // summary.
        Assert.IsType<AsyncGamesPanel>(Screens.CurrentPanel);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void One_replay_is_offered_and_the_last_score_counts(bool replay)
    {
        Player.iq = 3;
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        var host = Start();
        PlayOut(host);
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is PvpReplayPopup, 5));
        // Ignore taps that were meant for the game.
        Host.Tap(Screens.CurrentPopup!.Node.FindChildren<ReplayButton>().First().Node);
        Assert.Equal(2, Wallet.Replays.Value);
        // The round is over, but its score has to wait until the offer is taken or has lapsed.
        host.RoundComplete(true);
        Assert.Equal(0, Sent("SubmitScore"));
        if (replay)
        {
            // After 0.7 seconds the button takes the tap.
            Host.StepFor(0.7);
            Host.Tap(Screens.CurrentPopup!.Node.FindChildren<ReplayButton>().First().Node);
            Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true, currentRound.isReplay: true }));
            // The replay has a new puzzle, which is the same for both players.
            Assert.Equal("game1whichsignR", host.MgController!.currentRound!.minigameSeed);
            PlayOut(host);
        }
        // Without a tap the offer closes by itself within this time, and the first score is sent.
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 8));
        // One score is sent in both cases. The replay costs one of the two replays and replaces
        // the first round, so a single finished round is reported.
        Assert.Equal((1, replay ? 1 : 2), (Sent("SubmitScore"), Wallet.Replays.Value));
        Assert.Equal(replay, Assert.Single(_finished).isReplay);
    }

    /// <summary>A turn that is over counts as played, even if the app closes.</summary>
    [Theory]
    [InlineData(false, "SubmitScore")]
    [InlineData(true, "SurrenderGame")]
    public void Closing_the_app_keeps_the_score_during_the_offer_but_not_during_the_replay(bool replay, string sent)
    {
        Player.iq = 3;
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        var host = Start();
        PlayOut(host);
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is PvpReplayPopup, 5));
        // Taken before a replay can begin, as this is the score that must survive the closing of
        // the app.
        var score = host.MgController!.ScoreEarned;
        if (replay)
        {
            Host.StepFor(1.1);
            Host.Tap(Screens.CurrentPopup!.Node.FindChildren<ReplayButton>().First().Node);
            Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true, currentRound.isReplay: true }));
        }
        // The app closes here, either with the offer open or in the middle of the replay. In the
        // first case the score is already stored. In the second the player gave it up for the
        // replay, which then counts as an abandoned turn.
        _duels.Dispose();

        using var next = new PingPongManager(Main.Get<Config>(), Player, Main.Get<IService>(), Main.Get<PlayerManager>(), Signals);
        Main.Inject(next);
        Assert.True(Host.StepWhileWaiting(() => next.initComplete));
        Host.StepFor(0.5);
        // Requests for lists are skipped, because the start sends them too and they say nothing
        // about how the turn ended.
        var last = Server.All<LogEventRequest_PingPongRequest>().Last(request => !request.Action!.StartsWith("List"));
        Assert.Equal(sent, last.Action);
        // A surrender carries no score, so null is expected there.
        Assert.Equal(replay ? null : score, last.Params?.GetInt("score"));
    }

    /// <summary>The server has no score yet and still lists the turn as open.</summary>
    [Theory]
    [InlineData("closes the game")]
    [InlineData("is led away")]
    [InlineData("wants to play it again")]
    public void A_played_turn_is_offered_again_only_after_its_score_was_refused(string player)
    {
        Player.iq = 3;
        // The lambda reads this variable at each request, so the new value assigned further down
        // changes the replies from then on.
        var answer = Reply.Lost;
        Server.On<LogEventRequest_PingPongRequest>(request => request.Action == "SubmitScore" ? answer : Duel());
        var host = Start();
        PlayOut(host);
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is PvpReplayPopup, 5));
        var score = host.MgController!.ScoreEarned;
        var duels = _duels;
        // Three ways to leave the finished turn while the replay offer is open: a restart with a
        // new manager, a jump to the home screen, and opening the same turn again from another
        // panel.
        switch (player)
        {
            case "closes the game":
                duels.Dispose();
                Screens.GoHome(animate: false);
                duels = new(Main.Get<Config>(), Player, Main.Get<IService>(), Main.Get<PlayerManager>(), Signals);
                Main.Inject(duels);
                Assert.True(Host.StepWhileWaiting(() => duels.initComplete));
                break;
            case "is led away":
                Screens.GoHome(animate: false);
                break;
            default:
                Screens.PushGeneric<StorePanel>(animate: false);
                Screens.SetRootPanelGeneric<PvpGameController>(animate: false).SetRelationshipAndGame(duels.GetRelationship("duel")!);
                break;
        }
        Host.StepFor(5);
        var game = duels.GetGame("game")!;
        // The server still lists the turn as open, but the kept score has priority over that
        // record, so the opponent is next.
        Assert.Equal((PingPongRelationship.State.OpponentTurn, score), (duels.GetRelationship("duel")!.CurrentState, game.PlayerScore));
        Assert.Equal((0, false), (Sent("SurrenderGame"), host.MgController is { GamePlaying: true }));

        answer = Reply.Refused();
        // The next retry is refused. The kept score is then dropped, and the server's record
        // counts again, which offers the turn once more.
        Assert.True(Host.StepUntil(() => game.IsPlayerTurn, 65));
        Assert.Equal(PingPongRelationship.State.PlayerTurn, duels.GetRelationship("duel")!.CurrentState);
        duels.Dispose();
    }

    [Fact]
    public void A_failed_replay_purchase_shows_the_reason_before_the_turn_ends()
    {
        Player.iq = 3;
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        // The earlier handler is kept and still answers everything except the purchase of the
        // replay.
        var other = Server.Answer;
        Server.Answer = request => request.GetString("eventKey") == "ReplayMinigame" ? Reply.Lost : other(request);
        PlayOut(Start());
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is PvpReplayPopup, 5));
        Host.StepFor(1.1);
        Host.Tap(Screens.CurrentPopup!.Node.FindChildren<ReplayButton>().First().Node);
        Assert.True(Host.StepUntil(() => Alert.StartsWith("Connection error"), 5));
        // The reason has to stay readable for a while and not be replaced by the summary at once.
        Host.StepFor(1.5);
        Assert.StartsWith("Connection error", Alert);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 8));
        // The failed purchase costs nothing, and the score of the first round is sent.
        Assert.Equal((1, 2), (Sent("SubmitScore"), Wallet.Replays.Value));
    }

    [Fact]
    public void A_turn_continues_when_the_server_refuses_to_give_it_up()
    {
        (Wallet.Coins.LastServerValue, Wallet.Coins.PendingAmount) = (9, 0);
        var host = Start();
        // The server refuses the surrender but would accept a score.
        Server.On<LogEventRequest_PingPongRequest>(request => request.Action == "SurrenderGame" ? Reply.Refused() : Duel(score: 5));
        Resign(host);
        Assert.True(Host.StepUntil(() => Alert == "refused", 3));
        // The refusal leaves everything as it was: the game is still active, no round is finished
        // and the nine coins are untouched.
        Assert.Equal("game", _duels.ActiveGameID);
        Assert.Empty(_finished);
        Assert.Equal(9, Wallet.Coins.Value);
        Host.StepFor(5);
        PlayOut(host);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 8));
        // The refused surrender must not mark the round, which is played to its end and counts as
        // a normal one.
        Assert.False(Assert.Single(_finished).isSurrender);
    }

    [Fact]
    public void A_turn_ends_even_if_the_reply_to_giving_up_was_lost()
    {
        var host = Start();
        // The surrender reached the server although its reply was lost. The next request for the
        // duel returns it as surrendered, and that ends the turn.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            request.Action == "SurrenderGame" ? Reply.Lost : Duel(score: 0, surrendered: true)
        );
        Resign(host);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 15));
        Assert.Equal((true, 0, ""), (Assert.Single(_finished).isSurrender, Sent("SubmitScore"), _duels.ActiveGameID));
    }

    [Fact]
    public void No_replay_is_offered_after_the_duel_has_ended()
    {
        Player.iq = 3;
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        var host = Start();
        var button = host.Node.Get<AppGameControllerView>()!.replayButtons[0].Node;
        // The button has to be visible first, or its absence after the end of the duel would prove
        // nothing.
        Assert.True(Host.StepUntil(() => button.On, 3));
        EndDuel();
        Assert.False(button.On);
        PlayOut(host);
        Assert.False(Host.StepUntil(() => Screens.CurrentPopup is PvpReplayPopup, 5));
        // The score is sent although the duel has ended, and without waiting for an offer.
        Assert.Equal(1, Sent("SubmitScore"));
    }

    [Fact]
    public void The_offer_of_a_replay_closes_when_the_duel_ends()
    {
        Player.iq = 3;
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        PlayOut(Start());
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is PvpReplayPopup, 5));
        EndDuel();
        // The popup closes on the news and not by its own time limit, which is why one second is
        // enough.
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is not PvpReplayPopup, 1));
        Assert.True(Host.StepUntil(() => Sent("SubmitScore") == 1, 1));
    }

    /// <summary>
    /// Pushes the removal as the server does when a duel ends. The single step lets the game handle
    /// it before the test goes on.
    /// </summary>
    private void EndDuel()
    {
        Server.Push<ScriptMessage_PingPongUpdate>(new { removedRelationships = new[] { "duel" }, removedTime = 9_999_999_999_999 });
        Host.Step();
    }

    /// <summary>
    /// Giving up costs five coins, or what the player has if that is less. With 9 coins, 5 are
    /// taken and 4 are left. With 3, all are taken, and with none the button shows no price.
    /// </summary>
    [Theory]
    [InlineData(9, "Give up 5", 4)]
    [InlineData(3, "Give up 3", 0)]
    [InlineData(0, "Give up", 0)]
    public void Giving_up_ends_the_turn_even_if_the_round_ends_first(int coins, string button, int left)
    {
        (Wallet.Coins.LastServerValue, Wallet.Coins.PendingAmount) = (coins, 0);
        var host = Start();
        // Keeps the surrender unanswered for two seconds, so that the round can end while it is
        // under way.
        Server.Delay = 2;
        Resign(host);
        var words = host.Node.Get<AppGameControllerView>()!.surrenderButton.Node.FindChildren<Label>().Select(label => label.Text);
        Assert.Equal(button, string.Join(" ", words));
        // The coins are not taken in advance. The balance changes when the server reports it.
        Assert.Equal(coins, Wallet.Coins.Value);
        if (coins > 0)
        {
            // The server's side of the payment. For 9 coins the amount is 4 - 9 = -5 and the new
            // balance is 4.
            var taken = new
            {
                currency = "Coins",
                amount = left - coins,
                balance = left,
                settled = true,
            };
            Server.Push<ScriptMessage_WalletUpdate>(taken);
        }
        // The round ends while the surrender is still unanswered. The surrender has to win, so no
        // score may be sent beside it.
        host.RoundComplete(true);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 8));
        Assert.True(Assert.Single(_finished).isSurrender);
        Assert.Equal((1, 0, left), (Sent("SurrenderGame"), Sent("SubmitScore"), Wallet.Coins.Value));
    }

    /// <summary>
    /// Each reply takes one second. At 0.5 the first reply is still under way when the store covers
    /// the game, and at 2.2 it has arrived but the game has not begun.
    /// </summary>
    [Theory]
    [InlineData(0.5)]
    [InlineData(2.2)]
    public void A_turn_covered_before_its_start_begins_when_the_player_returns(double after)
    {
        // The server is asked for the level first, because its maker may have changed it.
        Server.On<LogEventRequest_PingPongRequest>(request => Duel(score: request.Action == "SubmitScore" ? 5 : null, kind: "Published"));
        var duel = _duels.GetRelationship("duel")!;
        _ = _duels.Refresh(duel);
        // The changed kind must have arrived before the turn opens, or the game would be treated
        // as a stock one and the level would not be asked for.
        Assert.True(Host.StepUntil(() => duel.ActivePingPongGame!.MinigameGameType != MinigameGameType.Stock, 1));
        Server.Delay = 1;
        var host = Screens.SetRootPanelGeneric<PvpGameController>(animate: false);
        host.SetRelationshipAndGame(duel);
        Host.StepFor(after);
        Screens.PushGeneric<StorePanel>();
        Host.StepFor(1);
        // The start of the game must not push the store away while the player is in it.
        Assert.IsType<StorePanel>(Screens.CurrentPanel);
        Screens.Pop();
        Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true }));
        PlayOut(host);
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 15));
        Assert.Equal(1, Sent("SubmitScore"));
    }

    [Fact]
    public void A_covered_turn_continues_and_ends_when_the_player_returns()
    {
        var host = Start();
        var game = host.MgController;
        Screens.PushGeneric<StorePanel>();
        Host.StepFor(1);
        // Time goes on under the store, so covering the game gives no extra time to think.
        var left = game!.TimeRemaining;
        Host.StepFor(1);
        Assert.True(game.TimeRemaining < left && Screens.CurrentPanel is StorePanel);
        // The round ends while it is covered. Its result is held back until the player returns, so
        // no round is finished yet.
        host.RoundComplete(true);
        Host.StepFor(1);
        Assert.Empty(_finished);
        Screens.Pop();
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is PingPongPvpSummaryPanel, 5));
        Host.StepFor(1);
        // One round and one score in spite of the two ways to the end, and the game's own panel is
        // off afterwards.
        Assert.Equal((1, 1, false), (_finished.Count, Sent("SubmitScore"), host.Node.On));
    }

    /// <summary>
    /// Opens the options and taps the surrender button in them. The pauses give the menu time to
    /// open and the tap time to take effect.
    /// </summary>
    private void Resign(PvpGameController host)
    {
        var view = host.Node.Get<AppGameControllerView>()!;
        TapOnceFree(view.optionsButton.Node);
        Host.StepFor(0.6);
        TapOnceFree(view.surrenderButton.Node);
        Host.StepFor(0.1);
    }

    /// <summary>Taps a button that a message may cover for some seconds.</summary>
    private void TapOnceFree(Node button)
    {
        // Waits until a tap at this place would reach the button. On failure the text names the
        // popup in the way and its message, which shows why the test is stuck.
        Assert.True(Host.StepUntil(() => HitTest.Reaches(button)), $"{Screens.CurrentPopup?.Node.Name} covers '{button.Name}': {Alert}");
        Host.Tap(button);
    }
}
