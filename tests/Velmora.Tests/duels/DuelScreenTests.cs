/*
 * Checks what a player sees and can do next in a duel, first as a plain decision and then on the
 * screen itself. DuelStepTests calls DuelStep.Of with bare values. DuelScreenTests keeps the
 * server's side of one duel in a few flags and a time: Duel turns them into the payload, Answer
 * clears a flag when the matching request arrives, and Push sends the present payload. A test sets
 * the flags, calls Open, steps the host and then looks at buttons, requests and wallets. A flag
 * that changes later reaches the client only with a push or a reply.
 */
using Material.Icons;
using State = Velmora.PingPongRelationship.State;

namespace Velmora.Tests;

/// <summary>
/// The rows follow the priority of the inputs: the result of a game comes first, then a finished
/// week, and only then the state of the duel.
/// </summary>
public sealed class DuelStepTests
{
    // game won | wins of a finished week | state | other waiting duels -> way, button, words
    [Theory]
    [InlineData(true, "2 1", State.PlayerChoice, 3, DuelWay.None, "", "You won!")]
    [InlineData(false, null, State.OpponentChoice, 0, DuelWay.None, "", "They won!")]
    [InlineData(null, "2 1", State.PlayerTurn, 0, DuelWay.NewWeek, "Start New Week", "You won!")]
    [InlineData(null, "1 1", State.OpponentTurn, 3, DuelWay.NewWeek, "Start New Week", "Check out the results")]
    [InlineData(null, "0 1", State.PlayerChoice, 0, DuelWay.NewWeek, "Start New Week", "Check out the results")]
    [InlineData(null, null, State.Invited, 3, DuelWay.PlayTurn, "Play", "")]
    [InlineData(null, null, State.PlayerTurn, 3, DuelWay.PlayTurn, "Play", "")]
    [InlineData(null, null, State.PlayerChoice, 3, DuelWay.ChooseGame, "Choose Game", "")]
    [InlineData(null, null, State.OpponentTurn, 3, DuelWay.NextMatch, "Next Match (3)", "")]
    [InlineData(null, null, State.OpponentChoice, 1, DuelWay.NextMatch, "Next Match (1)", "")]
    [InlineData(null, null, State.InvitePending, 0, DuelWay.NewMatch, "Start New Match", "")]
    [InlineData(null, null, State.OpponentTurn, 0, DuelWay.NewMatch, "Start New Match", "")]
    public void The_next_step_depends_on_result_week_and_state(
        bool? won,
        string? week,
        State state,
        int waiting,
        DuelWay way,
        string button,
        string words
    )
    {
        // "2 1" becomes (2, 1), the player's wins before the opponent's. Characters 0 and 2 are
        // read, so only single digits work. More wins than the opponent give "You won!", while 1 1
        // and 0 1 both give "Check out the results".
        var wins = week == null ? ((int, int)?)null : (week[0] - '0', week[2] - '0');
        // A result hides the week: won together with "2 1" still gives no button. With neither,
        // the number of waiting duels matters only while the player has nothing to do in this one:
        // 3 give "Next Match (3)" and 0 give "Start New Match".
        var step = DuelStep.Of(state, won, wins, waiting);
        Assert.Equal((way, button, words), (step.Way, step.Button, step.Words));
    }

    /// <summary>
    /// In a draw the player who did not pick the game wins. A won draw therefore points to the
    /// opponent's pick and a lost one to the player's own.
    /// </summary>
    [Theory]
    [InlineData(true, "A draw, but they picked the game")]
    [InlineData(false, "A draw, but you picked the game")]
    public void A_draw_shows_why_one_player_won(bool won, string small) =>
        Assert.Equal(small, DuelStep.Of(State.PlayerChoice, won, null, 0, draw: true).Small);
}

/// <summary>The screen of a duel, with a server that answers, refuses or stays silent.</summary>
public sealed class DuelScreenTests : StageTests
{
    private const string Me = StandIns.PlayerId;

    private readonly PingPongManager _duels;

    // The duel as the server has it.
    private bool _reward,
        _unseenWeek,
        _myTurn,
        _theirTurn,
        _myChoice;
    /// <summary>
    /// Time of the finished game in Unix milliseconds. The game that waits for the player is
    /// stamped 1 ms later. The nudge test moves it to a given number of hours ago.
    /// </summary>
    private long _finishedAt = 1;

    public DuelScreenTests()
    {
        Player.Ready();
        _duels = Main.Get<PingPongManager>();
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete && _duels.initComplete));
        // Both wallets start at 100 with nothing pending, so an expected value such as 102 reads
        // as 100 plus what the test has credited.
        foreach (var currency in new[] { Wallet.Coins, Wallet.Xp })
            (currency.LastServerValue, currency.PendingAmount) = (100, 0);
    }

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Server.Answer = _ => "{}";
        Server.On<LogEventRequest_PingPongRequest>(Answer);
    }

    /// <summary>
    /// The flag is cleared before the payload is built, so the reply already shows the reward as
    /// claimed or the week as viewed. A test that answers such a request in another way leaves the
    /// flag set, and the server goes on offering the reward or the week.
    /// </summary>
    private Reply Answer(LogEventRequest_PingPongRequest request)
    {
        if (request.Action == "ClaimGameReward")
            _reward = false;
        if (request.Action == "ViewWeeklyRelationshipSummary")
            _unseenWeek = false;
        return Reply.With(Duel());
    }

    private object Duel()
    {
        // The player is playerTwo in this duel, so the wins are the player's and the opponent has
        // none. A player id passed in unseen marks the week as one that this player has not viewed
        // yet.
        object Week(string id, int wins, params string[] unseen) =>
            new
            {
                weekId = id,
                playerTwoWinCount = wins,
                playerOneWinCount = 0,
                rewardAvailable = unseen,
            };
        object Turn(string player, int score) => new { playerId = player, score };
        // The payload takes a slice of this array, so the positions matter: [..2] is the finished
        // game and the one that waits for the player, [2..] is the one that waits for the
        // opponent, and [..1] is the finished game alone.
        object[] games =
        [
            new
            {
                pingPongGameId = "finished",
                relationshipId = "duel",
                minigame = "reflex",
                playerSelected = "ben",
                winner = Me,
                scores = new[] { Turn("ben", 7), Turn(Me, 9) },
                rewardAvailable = _reward ? new[] { Me } : [],
                lastUpdateTime = _finishedAt,
            },
            new
            {
                pingPongGameId = "next",
                relationshipId = "duel",
                minigame = "reflex",
                playerSelected = "ben",
                scores = new[] { Turn("ben", 7) },
                lastUpdateTime = _finishedAt + 1,
            },
            new
            {
                pingPongGameId = "mine",
                relationshipId = "duel",
                minigame = "reflex",
                playerSelected = Me,
                scores = new[] { Turn(Me, 7) },
            },
        ];
        // _myTurn goes before _theirTurn both in the games and in activePingPongGameId. The two
        // choices must agree, or the duel would point to a running game that is not in the
        // payload. With neither flag no game is running, and _myChoice decides who picks the next
        // one. pendingRewardsGameId names the finished game in each state, even when its reward is
        // gone or the slice leaves it out.
        return new
        {
            pingPongGames = _myTurn ? games[..2]
            : _theirTurn ? games[2..]
            : games[..1],
            relationships = new[]
            {
                new
                {
                    relationshipId = "duel",
                    playerOneId = "ben",
                    playerTwoId = Me,
                    acceptedPlayerIds = new[] { "ben", Me },
                    nextGameSelector = _myChoice ? Me : "ben",
                    pendingRewardsGameId = "finished",
                    activePingPongGameId = _myTurn ? "next"
                    : _theirTurn ? "mine"
                    : null,
                    weeklyTracking = _unseenWeek ? new[] { Week("now", 1), Week("before", 2, Me) } : [Week("now", 1)],
                },
            },
        };
    }

    /// <summary>
    /// The short step lets the client handle the message before the caller goes on.
    /// </summary>
    private void Push()
    {
        Server.Push<ScriptMessage_PingPongUpdate>(Duel());
        Host.StepFor(0.1);
    }

    /// <summary>
    /// The push has to come first, because the manager can return the duel only after it has
    /// received it. A round is passed on to the screen as the game that the player has just played.
    /// </summary>
    private PingPongPvpSummaryPanel Open(GameRound? round = null)
    {
        Push();
        var screen = Screens.SetRootPanelGeneric<PingPongPvpSummaryPanel>(animate: false);
        screen.SetRelationship(_duels.GetRelationship("duel")!, round);
        return screen;
    }

    [Fact]
    public void The_waiting_hint_disappears_when_the_opponent_has_played()
    {
        Player.basicMinigameStats.allTime.roundCount = 3;
        _theirTurn = true;
        var screen = Open();
        screen.PresentOverlaysAndPopups();
        // The guide can still be switched off at this point, so the search includes inactive
        // nodes.
        var guide = screen.Node.FindChild<FTUE_GameCompleted3>(inactiveToo: true)!.Node;
        Assert.True(Host.StepUntil(() => guide.FindChildren<Label>().Exists(label => label.Node.OnInTree)));
        (_theirTurn, _reward) = (false, true);
        // The opponent's move replaces the game "mine" with "finished" and its open reward. The
        // screen must drop the hint by itself and go on to claim the reward.
        Push();
        Assert.False(guide.On);
        Assert.True(Host.StepUntil(() => Sent("ClaimGameReward") == 1));
    }

    [Fact]
    public void A_new_level_is_celebrated_before_a_hint_appears()
    {
        Player.basicMinigameStats.allTime.roundCount = 3;
        Player.newIQ.Returns(true);
        _theirTurn = true;
        var screen = Open();
        screen.PresentOverlaysAndPopups();
        var guide = screen.Node.FindChild<FTUE_GameCompleted3>(inactiveToo: true)!.Node;
        // Four seconds without the hint show that it is held back and not merely late. It appears
        // once newIQ is false, without another call to PresentOverlaysAndPopups.
        Host.StepFor(4);
        Assert.DoesNotContain(guide.FindChildren<Label>(), label => label.Node.OnInTree);
        Player.newIQ.Returns(false);
        Assert.True(Host.StepUntil(() => guide.FindChildren<Label>().Exists(label => label.Node.OnInTree)));
    }

    [Fact]
    public void Tapping_Later_closes_the_hint_and_leaves_navigation_free()
    {
        // This guide is reached with 2 rounds and the player's choice, the waiting hint with 3
        // rounds and the opponent's turn.
        Player.basicMinigameStats.allTime.roundCount = 2;
        _myChoice = true;
        var screen = Open();
        screen.PresentOverlaysAndPopups();
        var guide = screen.Node.FindChild<FTUE_GameCompleted2>(inactiveToo: true)!.Node;
        Assert.True(Host.StepUntil(() => guide.Texts().Contains("Now you choose!")));
        Host.Tap(guide, "Later");
        Host.StepFor(1);
        Assert.False(guide.On);
        // The back arrow must take taps again. If the closed hint still covered the screen, the
        // tap would be lost and the panel would stay.
        Host.Tap(screen.Node.FindChildren<RaisedButton>().First(slab => slab.Sign?.Kind == MaterialIconKind.ChevronLeft).Node);
        Host.StepFor(1);
        Assert.NotSame(screen, Screens.CurrentPanel);
    }

    /// <summary>
    /// Finds the main button by its width, because its text changes with the next step of the duel.
    /// The result is null while there is no such button.
    /// </summary>
    private static RaisedButton? Button(PingPongPvpSummaryPanel screen) =>
        screen.Node.FindChildren<RaisedButton>().Find(slab => slab.Node.Box.Size.X > 600);

    private int Sent(string action) => Server.All<LogEventRequest_PingPongRequest>().Count(request => request.Action == action);

    [Theory]
    [InlineData("granted", 2)]
    [InlineData("granted, without saying more", 2)]
    [InlineData("refused", 0)]
    [InlineData("lost", 0)]
    [InlineData("silence", 0)]
    public void A_reward_is_credited_at_most_once_and_the_screen_continues_after_any_reply(string answer, int coins)
    {
        _reward = true;
        // Of the claims only "granted" goes through Answer and clears _reward. The last case is a
        // reply without any further data: the server still offers the reward, yet the client must
        // credit 2 coins and may not claim a second time.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            request.Action != "ClaimGameReward"
                ? Answer(request)
                : answer switch
                {
                    "granted" => Answer(request),
                    "refused" => Reply.Refused(),
                    "lost" => Reply.Lost,
                    "silence" => Reply.Never,
                    _ => "{\"scriptData\":{}}",
                }
        );
        var screen = Open();
        Host.StepFor(12);
        // A lost reply causes retries.
        var asked = answer == "lost" ? 3 : 1;
        // The 12 seconds cover the retries and the wait for a silent server. After that the screen
        // must offer the next step, whether or not coins have come.
        Assert.Equal((asked, 100 + coins), (Sent("ClaimGameReward"), Wallet.Coins.Value));
        Assert.Equal("Start New Match", Button(screen)?.Text);
        Assert.False(screen.IsInitializing);

        // After reopening the screen, a refused reward can be claimed but a credited one cannot.
        Screens.GoHome(animate: false);
        Server.On<LogEventRequest_PingPongRequest>(Answer);
        Screens.SetRootPanelGeneric<PingPongPvpSummaryPanel>(animate: false).SetRelationship(_duels.GetRelationship("duel")!);
        Host.StepFor(12);
        // A credited reward leaves the number of claims as it was. After a failure one more goes
        // out: "lost" rises from 3 to 4, "refused" and "silence" from 1 to 2. Each row ends with
        // 102 coins.
        Assert.Equal((coins > 0 ? asked : asked + 1, 102), (Sent("ClaimGameReward"), Wallet.Coins.Value));
    }

    [Theory]
    [InlineData(0.2)]
    [InlineData(1.5)]
    [InlineData(2.6)]
    [InlineData(4.5)]
    [InlineData(7)]
    public void Leaving_early_credits_each_reward_once(double after)
    {
        _reward = true;
        var screen = Open(new GameRound());
        // From here on a reply takes a second, so a claim can still be unanswered when the player
        // leaves. The 5 seconds after leaving give it time to arrive. The 10 XP of the round must
        // be credited in each row, however early the player goes, while the coins are 102 if the
        // claim was sent and 100 if not.
        Server.Delay = 1;
        Host.StepFor(after);
        screen.OnClick_Back();
        Host.StepFor(5);
        // The game's reward is claimed only if the screen got that far before the player left.
        Assert.Equal((110, 100 + 2 * Sent("ClaimGameReward")), (Wallet.Xp.Value, Wallet.Coins.Value));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_finished_week_is_shown_once_even_if_the_server_refuses_the_call(bool heard)
    {
        _unseenWeek = _myTurn = true;
        // After a refusal _unseenWeek stays set, so the push and the later replies still contain
        // the unseen week. The screen has to remember by itself that it has shown the week: the
        // tap must lead on to "Play", and the request may be sent only once.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            request.Action != "ViewWeeklyRelationshipSummary" ? Reply.With(Duel())
            : heard ? Answer(request)
            : Reply.Refused()
        );
        var screen = Open();
        Host.StepFor(4);
        Push();
        Host.StepFor(2);
        Assert.Equal("Start New Week", Button(screen)?.Text);
        Host.Tap(Button(screen)!.Node);
        Host.StepFor(4);
        Assert.Equal(("Play", 1), (Button(screen)?.Text, Sent("ViewWeeklyRelationshipSummary")));
    }

    [Fact]
    public void The_arrow_opens_the_sheet_over_a_result_and_uncovers_it_again()
    {
        _unseenWeek = _myTurn = true;
        object[] lastWeek =
        [
            .. new[] { "one", "two" }.Select(id => new
            {
                pingPongGameId = id,
                relationshipId = "duel",
                winner = Me,
            }),
        ];
        // The list of games depends on the flag at the time of the request: two games while the
        // week is unseen and one after it has been viewed.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            request.Action == "ListRelationshipGames"
                ? Reply.With(new { pingPongGames = _unseenWeek ? lastWeek : lastWeek[..1] })
                : Answer(request)
        );
        var screen = Open();
        Host.StepFor(4);
        var arrow = screen.Node.FindChildren<RaisedButton>().Find(slab => slab.Sign?.Kind == MaterialIconKind.ChevronUp)!;
        // The first entry is taken before any tap and one more after each. The arrow moves the
        // sheet away from its low place, the arrow brings it back, and the main button moves it up
        // again and makes the greeting picture appear.
        var seen = new List<(bool Down, bool Panda)> { See() };
        foreach (var button in new[] { arrow, arrow, Button(screen)! })
        {
            Host.Tap(button.Node);
            Host.StepFor(3);
            seen.Add(See());
        }
        Assert.Equal([(true, false), (false, false), (true, false), (false, true)], seen);

        (bool, bool) See() =>
            (
                screen.Node.FindChild<DuelWeekSheet>()!.Node.Box.Place.Y == -DuelWeekSheet.Low,
                screen.Node.FindChildren<SpritePicture>().Exists(picture => picture.Key == "helpers/red-panda-greeting")
            );
    }

    [Fact]
    public void Opening_another_duel_replaces_a_finished_week()
    {
        _unseenWeek = _myTurn = true;
        var screen = Open();
        Host.StepFor(4);
        // The same duel is set again in place of another one, since the screen has to start over
        // either way. The words of the week stay in the tree and are only faded out, hence the
        // check of the alpha value.
        screen.SetRelationship(_duels.GetRelationship("duel")!);
        Host.StepFor(4);
        Assert.Equal("Play", Button(screen)?.Text);
        Assert.Equal(0, screen.Node.FindChild<DuelWords>()!.Node.Get<OpacityGroup>()!.Alpha);
    }

    [Theory]
    [InlineData(0.3)]
    [InlineData(3)]
    public void A_move_of_the_opponent_is_shown_at_any_time(double after)
    {
        var screen = Open();
        Host.StepFor(after);
        // The move arrives either shortly after the screen has opened or when it has been open for
        // 3 seconds. In both cases the main button must then lead to the new game and not act on
        // the step that was shown before.
        _myTurn = true;
        Push();
        Host.StepFor(3);
        Host.Tap(Button(screen)!.Node);
        Host.StepFor(1);
        Assert.IsType<PvpStartGameToastPopup>(Screens.CurrentPopup);
    }

    [Theory]
    [InlineData(0.3)]
    [InlineData(2)]
    [InlineData(8)]
    public void Declining_a_duel_closes_its_screen(double after)
    {
        _reward = true;
        Open();
        Host.StepFor(after);
        // The handler is replaced only now, so that the screen has first gone through the given
        // time with a reward to claim. The removed id in the reply takes the duel away, whereas
        // Answer would send the duel again.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            request.Action == "DeclineRelationship"
                ? Reply.With(new { removedRelationships = new[] { "duel" }, removedTime = 9_999_999_999_999 })
                : Answer(request)
        );
        _ = _duels.DeclineRelationship("duel");
        Host.StepFor(8);
        Assert.IsType<AsyncGamesPanel>(Screens.CurrentPanel);
    }

    [Fact]
    public void Without_a_reply_the_screen_continues_with_cached_games()
    {
        _myTurn = true;
        Server.On<LogEventRequest_PingPongRequest>(request => request.Action == "ListRelationshipGames" ? Reply.Never : Answer(request));
        var screen = Open();
        Host.StepFor(6);
        Assert.Equal("Play", Button(screen)?.Text);
        // The games on the screen come from the push alone: the finished one and the one that
        // waits for the player. The request for the list never gets a reply, so the screen has to
        // stop waiting for it within the 6 seconds.
        Assert.Equal(2, screen.Node.FindChildren<MatchRecordWidget>().Count);
    }

    [Fact]
    public void Older_games_load_at_the_end_of_the_list_and_can_be_retried()
    {
        const int page = 8;
        var pages = 0;
        // The counter rises only for list requests, because the action is compared before ++pages
        // is reached. Request 1 returns old0 to old7 with a token for more, request 2 is refused,
        // and request 3 returns old8 to old15 without a token, which ends the paging.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            request.Action != "ListRelationshipGames" ? Answer(request)
            : ++pages == 2 ? Reply.Refused()
            : Reply.With(
                new
                {
                    pagingToken = pages == 1 ? "more" : null,
                    pingPongGames = Enumerable
                        .Range(pages == 1 ? 0 : page, page)
                        .Select(i => new
                        {
                            pingPongGameId = $"old{i}",
                            relationshipId = "duel",
                            minigame = "reflex",
                            winner = Me,
                            lastUpdateTime = 1000 - i,
                        }),
                }
            )
        );
        var screen = Open();
        Host.StepFor(4);
        var list = screen.Node.FindChild<MatchRecordList>()!;
        var before = list.Data!.Count;
        // Moves from 1, the top, to 0, the end, in steps of 0.05 with a little time at each, as a
        // finger would. However often the end is noticed on the way, only one request may go out.
        for (var height = 20; height >= 0; height--)
        {
            list.ScrollRect!.Position = new(0, height / 20f);
            Host.StepFor(0.02);
        }
        Host.StepFor(2);
        // The refused page adds no entries and is not asked for again by itself: 2 requests so
        // far. The button then brings the third request and 8 more games.
        Assert.Equal((before, 2), (list.Data.Count, pages));
        Host.Tap(list.Node.FindChildren<RaisedButton>().Find(slab => slab.Text == "Try again")!.Node);
        Host.StepFor(2);
        Assert.Equal((before + page, 3), (list.Data.Count, pages));
        Assert.DoesNotContain(list.Node.FindChildren<RaisedButton>(), slab => slab.Text == "Try again");
    }

    [Fact]
    public void The_reward_of_a_week_is_credited_only_when_granted()
    {
        Server.Push<ScriptMessage_PingPongUpdate>(
            new
            {
                completedWeeks = new[]
                {
                    new
                    {
                        startTime = 7,
                        relationshipCount = 1,
                        reward = new { coins = 4, xp = 5 },
                    },
                },
            }
        );
        Host.StepFor(0.1);
        Server.On<LogEventRequest_PingPongRequest>(Reply.Refused());
        var popup = Screens.OpenPopup<PingPongWeeklyRewardPopup>();
        Host.StepFor(1);
        // One duel must be written in the singular.
        Assert.Contains(popup.Node.FindChildren<Label>(), label => label.Text.Contains("<b>1 match</b>"));
        var claim = popup.Node.FindChildren<RaisedButton>().Find(slab => slab.Text == "Claim")!;
        Host.Tap(claim.Node);
        Host.StepFor(3);
        // A refused claim must leave both wallets at their starting value of 100.
        Assert.Equal((100, 100), (Wallet.Coins.Value, Wallet.Xp.Value));
        // The player can close the popup at any time.
        Host.Press(Engine.Key.Escape);
        Host.StepFor(1);
        Assert.Null(Screens.CurrentPopup);
        Screens.OpenPopup<PingPongWeeklyRewardPopup>();
        Host.StepFor(1);

        Server.On<LogEventRequest_PingPongRequest>(Reply.With(new { completedWeeks = Array.Empty<object>() }));
        // The button was found in the first popup and still works in the reopened one. It is
        // tapped twice, 0.3 seconds apart, but the second tap must not claim again. The 2 requests
        // counted below are the refused one and the granted one, and the wallets rise once, by 4
        // coins and 5 XP.
        for (var i = 0; i < 2; i++)
        {
            Host.Tap(claim.Node);
            Host.StepFor(0.3);
        }
        Host.StepFor(4);
        Assert.Equal((104, 105, 2), (Wallet.Coins.Value, Wallet.Xp.Value, Sent("ClaimWeekReward")));
        Assert.Null(Screens.CurrentPopup);
    }

    [Theory]
    [InlineData(25, false, false, true)]
    [InlineData(23, false, false, false)]
    [InlineData(25, true, false, false)]
    [InlineData(25, false, true, false)]
    [InlineData(23, false, false, false, 61)]
    [InlineData(25, false, false, true, -61)]
    public void The_nudge_appears_after_one_day_without_a_move(int hours, bool myTurn, bool nudged, bool offered, int clockIsAhead = 0)
    {
        var config = Main.Get<Config>();
        // The age of the last move is measured in server time, which is set apart from the app's
        // clock by the given number of days. 25 hours are 90,000,000 ms before that time. In the
        // row with 23 hours and a clock 61 days ahead, the app's clock would make the move look
        // older than a day, but no nudge may be offered.
        config.serverTime = App.Clock.UtcNow.AddDays(-clockIsAhead).ToUnixTimeMilliseconds();
        (_myTurn, _finishedAt) = (myTurn, config.serverTime - (long)TimeSpan.FromHours(hours).TotalMilliseconds);
        var screen = Open();
        Host.StepFor(3);
        // The nudge button is told from the wide main button by its width of less than 100.
        RaisedButton? Nudge() =>
            screen.Node.FindChildren<RaisedButton>().Find(slab => slab is { Kind: ButtonKind.Primary, Node.Box.Size.X: < 100 });
        if (nudged)
        {
            Host.Tap(Nudge()!.Node);
            Host.StepFor(1);
            Assert.StartsWith("Nudged!", Alert);
            Host.StepFor(5);
        }
        // After a nudge the wait of 5 seconds lets the alert pass, and the button must still be
        // gone although the last move is more than a day old.
        Assert.Equal(offered, Nudge() != null);
    }
}
