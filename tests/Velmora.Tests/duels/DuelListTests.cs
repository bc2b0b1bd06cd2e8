/*
 * Checks the duel list on the home screen, and the popups and panels reached from it, against a
 * scripted server. In DuelListTests a test describes its duels as short strings in _fair, and
 * Duels turns them into the payload that pushes and most replies carry. Open stores the strings,
 * pushes the payload and then builds the home panel, in that order; Stalls reads back what the
 * panel shows. After a tap or a push the host must be stepped so that replies and animations can
 * take effect. MissingDuelListTests starts from refused requests instead and swaps one shared
 * reply to see the pages recover.
 */
using Material.Icons;

namespace Velmora.Tests;

/// <summary>The duels on the home screen, with a server that answers or refuses.</summary>
public sealed class DuelListTests : StageTests
{
    private const string Me = StandIns.PlayerId;

    private readonly PingPongManager _duels;
    /// <summary>
    /// Names of the request actions that the server turns down. The handler looks here at each
    /// request, so a test can add an action at any point before it is sent.
    /// </summary>
    private readonly List<string> _refused = [];
    /// <summary>
    /// The duels as the server knows them, newest first. A change to this field alone reaches the
    /// client only with the next reply or push, which the random duel test uses to let a new duel
    /// arrive with the answer to a request.
    /// </summary>
    private string[] _fair = [];
    /// <summary>
    /// Adds one completed week to the payload. It is kept apart from the duels because the week
    /// gets a card of its own in the list.
    /// </summary>
    private bool _weekOver;

    public DuelListTests()
    {
        Player.Ready();
        Player.iq = 1;
        _duels = Main.Get<PingPongManager>();
        // Loading goes on only while the host is stepped. The tests push duels and read minigames
        // straight away, so both managers have to be ready, and a failure to load stops here and
        // not in a later assertion.
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete && _duels.initComplete));
    }

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Server.Answer = _ => "{}";
        // The cases are tried in order. A refusal comes before everything else, a decline names
        // ann's duel as removed whichever duel was asked for, and other actions return the full
        // current state. A test that declines somebody else therefore needs a reply of its own.
        // The removal time lies beyond present-day clock values in milliseconds, which keeps it
        // later than the update times that Duels writes.
        Server.On<LogEventRequest_PingPongRequest>(request =>
            _refused.Contains(request.Action!) ? Reply.Refused()
            : request.Action == "DeclineRelationship"
                ? Reply.With(new { removedRelationships = new[] { Id("ann") }, removedTime = 9_999_999_999_999 })
            : Reply.With(Duels())
        );
        Server.On<LogEventRequest_RequestPVPMatches>(Reply.With(new { matches = new[] { "zoe" } }));
    }

    // An entry such as "ann turn" names the opponent and the state of the duel. The first is the newest.
    private object Duels()
    {
        // The clock is read at each call, so a payload sent later in a test still shows fresh
        // duels, and only a forgotten one looks old.
        var now = App.Clock.UtcNow.ToUnixTimeMilliseconds();
        // Each entry needs at least two words, or the second index fails. "dan theirs +" gives Who
        // dan, Is theirs and Reward true. The index is subtracted in milliseconds, so the entry at
        // index 2 is 2 ms older than the first, and the order of the strings becomes the order in
        // time. A forgotten duel loses another 3,700,000 ms, which is 100 seconds more than an
        // hour.
        var all = _fair
            .Select(
                (duel, i) =>
                    (
                        Who: duel.Split(' ')[0],
                        Is: duel.Split(' ')[1],
                        Reward: duel.EndsWith('+'),
                        At: now - i - (duel.EndsWith("forgotten") ? 3_700_000 : 0)
                    )
            )
            .ToList();
        // Each duel yields a running and a finished game. For choice, asks and forgotten the
        // running one is in the payload, but activePingPongGameId is null and nothing points to
        // it. With "theirs" the player holds the only score and the opponent must move; in the
        // other states the opponent holds it. The player has won the finished game, and a trailing
        // plus leaves its reward unclaimed. For invited, asks and forgotten only the opponent has
        // accepted.
        return new
        {
            completedWeeks = _weekOver ? new[] { new { startTime = 1, reward = new { coins = 1 } } } : [],
            pingPongGames = all.SelectMany(duel =>
                new[]
                {
                    new
                    {
                        pingPongGameId = "now" + duel.Who,
                        relationshipId = Id(duel.Who),
                        minigame = "reflex",
                        playerSelected = duel.Is == "theirs" ? Me : duel.Who,
                        winner = "",
                        scores = new[] { new { playerId = duel.Is == "theirs" ? Me : duel.Who, score = 5 } },
                        rewardAvailable = Array.Empty<string>(),
                    },
                    new
                    {
                        pingPongGameId = "old" + duel.Who,
                        relationshipId = Id(duel.Who),
                        minigame = "reflex",
                        playerSelected = duel.Who,
                        winner = Me,
                        scores = new[] { new { playerId = Me, score = 5 } },
                        rewardAvailable = duel.Reward ? new[] { Me } : [],
                    },
                }
            ),
            relationships = all.Select(duel => new
            {
                relationshipId = Id(duel.Who),
                playerOneId = duel.Who,
                playerTwoId = Me,
                lastUpdateTime = duel.At,
                activePingPongGameId = duel.Is is "choice" or "asks" or "forgotten" ? null : "now" + duel.Who,
                pendingRewardsGameId = "old" + duel.Who,
                nextGameSelector = Me,
                acceptedPlayerIds = duel.Is is "invited" or "asks" or "forgotten" ? [duel.Who] : new[] { duel.Who, Me },
                weeklyTracking = new[] { new { weekId = duel.Who, rewardAvailable = Array.Empty<string>() } },
            }),
        };
    }

    /// <summary>
    /// Builds the key of a duel from both player ids with the ordinally smaller one first, so that
    /// the same pair gives the same key from either side: a and b give "a.b" whichever of them is
    /// the player. The payload and the lookups in the tests both use it and have to agree.
    /// </summary>
    private static string Id(string who) => string.CompareOrdinal(who, Me) < 0 ? $"{who}.{Me}" : $"{Me}.{who}";

    /// <summary>
    /// The strings must be stored before the push, because Duels reads them, and the push comes
    /// before the panel so that the duels are there when the list is built.
    /// </summary>
    private AsyncGamesPanel Open(params string[] duels)
    {
        _fair = duels;
        Server.Push<ScriptMessage_PingPongUpdate>(Duels());
        var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        Host.StepFor(0.5);
        return home;
    }

    private static PingPongRelationshipList List(AsyncGamesPanel home) => home.Node.FindChildren<PingPongRelationshipList>().Single();

    // In reading order.
    private static List<string> Stalls(AsyncGamesPanel home) =>
        [
            .. List(home)
                .Layout.Node.Children.Where(node =>
                    node.On
                    && (
                        node.Get<StartMatchSlotWidget>() != null
                        || node.FindChild<Awning>() != null && node.Box.Size.X == PingPongRelationshipListItem.Width
                    )
                )
                .OrderByDescending(node => MathF.Round(node.Position.Y))
                .ThenBy(node => node.Position.X)
                .Select(node => node.Get<PingPongRelationshipListItem>()?.Data?.Opponent?.velmoraID ?? node.Name),
        ];

    /// <summary>
    /// Counts the requests recorded so far, refused ones included, so a second check in the same
    /// test also sees the earlier ones.
    /// </summary>
    private int Sent(string action) => Server.All<LogEventRequest_PingPongRequest>().Count(request => request.Action == action);

    /// <summary>
    /// The first row shows the full order: an invitation, a turn with an unclaimed reward, plain
    /// turns with the newest first, a duel where the player chooses, the random match card, then
    /// the duels that wait for the opponent, again with the reward first. The random match card is
    /// there after 3 rounds and missing after 2, and it also stays away when eight duels wait for
    /// the player. "New duel" closes the list in the rows with one, two or nine duels and is
    /// missing with seven and eight.
    /// </summary>
    [Theory]
    [InlineData(
        "ann theirs|ben choice|cat turn|dan theirs +|eve turn +|fay invited|gus turn",
        3,
        "fay eve cat gus ben RandomMatch dan ann"
    )]
    [InlineData("ann theirs|ben turn", 2, "ben ann New duel")]
    [InlineData("ann theirs|ben turn", 3, "ben RandomMatch ann New duel")]
    [InlineData("a turn|b turn|c turn|d turn|e turn|f turn|g turn|h turn|i theirs", 9, "a b c d e f g h i New duel")]
    [InlineData("a turn|b turn|c turn|d turn|e turn|f turn|g turn|h theirs", 2, "a b c d e f g h")]
    [InlineData("ann theirs|week over", 0, "EndOfWeek ann New duel")]
    public void Duels_that_wait_for_the_player_come_first(string duels, int rounds, string seen)
    {
        Player.basicMinigameStats.allTime.roundCount = rounds;
        // The words "week over" are no duel. They switch on the completed week and are filtered
        // out below, since Duels would otherwise read them as an opponent called week.
        _weekOver = duels.EndsWith("week over");
        var home = Open([.. duels.Split('|').Where(duel => duel != "week over")]);
        // Make all rows visible.
        List(home).VerticalVisibilityBuffer = 5000;
        List(home).RefreshList();
        Host.Step();
        Assert.Equal(seen, string.Join(' ', Stalls(home)));
    }

    [Fact]
    public void Without_duels_one_is_suggested_and_the_goals_stay_visible()
    {
        Player.basicMinigameStats.allTime.roundCount = 3;
        var home = Open();
        Assert.Single(home.Node.FindChildren<SmartMatchCard>());
        // With no duels even the slots for a random match and a new duel are gone, although 3
        // rounds would be enough for the random match card. The suggestion card stands in their
        // place until the first duel arrives.
        Assert.Equal("", string.Join(" ", Stalls(home)));
        Host.Tap(home.Node.FindChildren<RaisedButton>().Single(slab => slab.Text.StartsWith("Goals", StringComparison.Ordinal)).Node);
        Host.StepFor(0.5);
        Assert.IsType<AchievementsPanel>(Screens.CurrentPanel);

        home = Open("ann turn");
        Assert.Empty(home.Node.FindChildren<SmartMatchCard>());
        Assert.Equal("ann RandomMatch New duel", string.Join(' ', Stalls(home)));
    }

    [Fact]
    public void An_invitation_opens_a_popup_and_other_duels_open_their_screen()
    {
        var home = Open("ann invited", "ben theirs");
        // Invitations sort before duels that wait for the opponent, so ann is item 0 and ben is
        // item 1. The popup is closed before the second tap, which would otherwise not reach the
        // list.
        Host.Tap(List(home).ListItems![0].Node);
        Host.StepFor(0.5);
        Assert.Equal("ann", Assert.IsType<PvpStartGameToastPopup>(Screens.CurrentPopup).Opponent?.velmoraID);
        Screens.CurrentPopup!.Close(false);
        Host.Tap(List(home).ListItems![1].Node);
        Host.StepFor(0.5);
        Assert.Equal("ben", Assert.IsType<PingPongPvpSummaryPanel>(Screens.CurrentPanel).CurrentPingPongRelationship?.Opponent?.velmoraID);
    }

    [Theory]
    [InlineData(false, "ben")]
    [InlineData(true, "ann ben")]
    public void A_declined_invitation_returns_when_the_server_refuses(bool refused, string left)
    {
        if (refused)
            _refused.Add("DeclineRelationship");
        var home = Open("ann invited", "ben theirs");
        home.OnClick_SeeAll();
        Host.StepFor(0.5);
        var row = List(home).ListItems![0].Node;
        var at = row.ToWorld(default);
        // The swipe starts at the row's own place in world coordinates and goes 480 units to the
        // left, which declines the duel with ann. One request is expected in both cases, so a
        // refusal is not followed by another attempt; ann is simply in the list again.
        Host.Drag(at, at - new System.Numerics.Vector2(480, 0));
        Host.StepFor(0.5);
        Assert.Equal(1, Sent("DeclineRelationship"));
        Assert.Equal(left, string.Join(' ', List(home).Data!.Select(duel => duel.Opponent?.velmoraID)));
    }

    [Fact]
    public void A_short_list_has_a_button_for_a_new_duel()
    {
        const string next = "New duel";
        var home = Open("ann theirs", "ben theirs");
        home.OnClick_SeeAll();
        Host.StepFor(0.5);
        Assert.Contains(next, home.Node.Texts());

        string[] many = [.. "abcdefghijkl".Select(name => name + " theirs")];
        _fair = many;
        Server.Push<ScriptMessage_PingPongUpdate>(Duels());
        Host.StepFor(0.5);
        // The push names twelve duels but neither ann nor ben, and the list then holds 12 + 2 =
        // 14. A push therefore adds to the duels already known and does not drop those it leaves
        // out. That needs a removal.
        Assert.Equal(many.Length + 2, List(home).Data!.Count);
        Assert.DoesNotContain(next, home.Node.Texts());

        // The copy made by ToList keeps the loop independent of the data that RemoveItem changes.
        // One duel is left, and the list is short enough again for the button to return without
        // another push.
        foreach (var duel in List(home).Data!.Skip(1).ToList())
            List(home).RemoveItem(duel);
        Host.StepFor(0.5);
        Host.Tap(home.Node, next);
        Host.StepFor(0.5);
        Assert.IsType<SelectOpponentPanel>(Screens.CurrentPanel);
    }

    [Fact]
    public void Going_back_reopens_the_list_and_Home_opens_the_first_page()
    {
        var home = Open("ann theirs", "ben theirs");
        home.OnClick_SeeAll();
        Host.StepFor(0.5);
        Screens.PushGeneric<GameDetailsPanel>(animate: false);
        Host.StepFor(0.5);
        Screens.Pop(animate: false);
        Host.StepFor(0.5);
        // Rows with a hidden top bar are the view behind "See all", and it must survive a panel
        // that is pushed on top and popped again. Going home from another root panel brings back
        // the cards and the bar.
        Assert.Equal((PingPongRelationshipList.Style.Row, false), (List(home)._itemStyle, Main.Get<TopNavBar>().Node.On));
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(0.5);
        Screens.GoHome(animate: false);
        Host.StepFor(0.5);
        Assert.Equal((PingPongRelationshipList.Style.Card, true), (List(home)._itemStyle, Main.Get<TopNavBar>().Node.On));
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("", true, true)]
    [InlineData("CreateRelationship", false)]
    [InlineData("PickGame", false)]
    public void A_random_duel_starts_with_one_tap_and_can_be_retried_after_a_refusal(string refused, bool plays, bool knowsGames = false)
    {
        // The refused action decides where the start breaks off, at creating the duel or at
        // picking its game. Either way the player must get an alert and a button that can be
        // tapped again.
        _refused.Add(refused);
        var played = Json.Read<PlayerMinigameInfo>("""{ "allTime": 500 }""");
        if (knowsGames)
            Player.GetPlayerMinigameInfo("").ReturnsForAnyArgs(played);
        // The order test shows that the random match card needs 3 rounds, so 5 are enough for it
        // to be there.
        Player.basicMinigameStats.allTime.roundCount = 5;
        var home = Open("ann theirs");
        var card = home.Node.FindChildren<RandomMatchRelationshipCard>().Single();
        // The server gains the duel with zoe without a push, so the client can learn of it only
        // from a reply to its own request. Zoe is also the one opponent that the search for
        // matches returns.
        _fair = ["zoe turn", "ann theirs"];
        // The second call comes before any stepping, while the first is still under way. It must
        // not create a second duel.
        card.Play_OnClick();
        card.Play_OnClick();
        Host.StepFor(1);
        Assert.Equal(1, Sent("CreateRelationship"));
        // A game that is new to the player starts with its tutorial.
        if (plays && !knowsGames)
        {
            Assert.IsType<TutorialSwipePopup>(Screens.CurrentPopup);
            return;
        }
        Assert.Equal(plays, Screens.CurrentPanel is PvpGameController);
        if (plays)
            return;
        Assert.Equal("refused", Alert);
        Assert.False(card.Node.FindChildren<RaisedButton>().Single().Busy);
    }

    [Fact]
    public void An_opponent_is_not_suggested_after_a_duel_with_them_has_started()
    {
        List<string?> suggested = [];
        Suggest();
        Open("zoe theirs");
        // The server still offers zoe, so the missing second suggestion shows that the client
        // itself leaves out opponents who already have a duel with the player.
        Suggest();
        Assert.Equal(["zoe", null], suggested);

        void Suggest()
        {
            // The result comes through a callback, so the host is stepped before the next request
            // to keep the list in order. No match is recorded as null.
            Main.Get<SmartMatchService>()
                .GetMatcherPool("reflex", "Easy")
                .GetMatches(1, players => suggested.Add(players.FirstOrDefault()?.velmoraID));
            Host.StepFor(0.5);
        }
    }

    [Fact]
    public void A_tap_on_the_opponent_does_not_close_a_newcomers_first_invitation()
    {
        Open("ann invited");
        foreach (var rounds in new[] { 1, 2 })
        {
            Player.basicMinigameStats.allTime.roundCount = rounds;
            var invitation = Screens.OpenPopup<PvpStartGameToastPopup>();
            invitation.SetRelationship(_duels.GetRelationshipByOpponent("ann"));
            Host.StepFor(1);
            Host.Tap(invitation.Node.FindChild<ProfileTap>()!.Node);
            Host.StepFor(0.5);
            // After one round the tap leaves the invitation in front, and after two it is no
            // longer the current popup. Whatever is open then is closed, so that the next pass
            // starts without a popup.
            Assert.Equal(rounds < 2, Screens.CurrentPopup == invitation);
            Screens.CurrentPopup?.Close(false);
            Host.StepFor(0.5);
        }
    }

    /// <summary>
    /// The argument starts tells whether the popup for a new game opens or the one about an
    /// existing duel. A duel in which the player chooses does not stand in the way unless a reward
    /// is still unclaimed. The payloads of "asks" and "forgotten" differ only in the time of the
    /// last update: within the hour the game is blocked and no button leads on, and after it a new
    /// game can start.
    /// </summary>
    [Theory]
    [InlineData("zoe theirs", false)]
    [InlineData("zoe choice +", false)]
    [InlineData("zoe choice", true)]
    [InlineData("ann theirs", true)]
    // Zoe has sent an invitation but picked no game. The server waits for her for one hour.
    [InlineData("zoe asks", false, false)]
    [InlineData("zoe forgotten", true)]
    public void A_running_duel_must_be_finished_before_a_new_game(string duel, bool starts, bool opens = true)
    {
        Player.GetPlayerMinigameInfo("").ReturnsForAnyArgs(Json.Read<PlayerMinigameInfo>("""{ "allTime": 500 }"""));
        Open(duel);
        var zoe = Main.Get<PlayerManager>().Get("zoe")!;
        // The pushed duels do not carry this flag, so it is set by hand to agree with them.
        zoe.hasPingPongRelationship = duel.StartsWith("zoe");
        var choice = Screens.PushGeneric<PvpGameConfigPanel>(animate: false);
        choice.MiniGameKey = "reflex";
        Host.StepFor(0.5);
        choice.Player_OnClick(zoe);
        Host.StepFor(0.5);
        Assert.Equal(starts ? typeof(PvpStartGameToastPopup) : typeof(ExistingRelationshipPopup), Screens.CurrentPopup?.GetType());
        Assert.Equal(opens, Screens.CurrentPopup!.Node.FindChildren<RaisedButton>().Any(slab => slab.Text is "To the duel" or "Play"));
        if (duel != "zoe forgotten")
            return;
        Host.Tap(Screens.CurrentPopup!.Node, "Play");
        Host.StepFor(1);
        // The forgotten invitation is not accepted. A new duel is created instead.
        Assert.Equal((1, 0), (Sent("CreateRelationship"), Sent("AcceptRelationship")));
    }

    [Theory]
    [InlineData("ann turn", false, "How to play")]
    [InlineData("ann turn", true, "Play")]
    [InlineData("ann invited", false, "Accept")]
    public void The_button_tells_whether_the_tutorial_or_the_game_is_next(string duel, bool knowsRules, string button)
    {
        Open(duel);
        if (knowsRules)
            Main.Get<MiniGameManager>().SetTutorialViewed("reflex");
        Screens.OpenPopup<PvpStartGameToastPopup>().SetRelationship(_duels.GetRelationship(Id("ann"))!);
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, button);
        Host.StepFor(1);
        // What follows the tap depends on the tutorial alone. An accepted invitation also leads to
        // the tutorial first, although its button says nothing about it.
        Assert.Equal(!knowsRules, Screens.CurrentPopup is TutorialSwipePopup);
    }

    [Fact]
    public void The_game_shows_the_highest_score()
    {
        Open("ann theirs");
        // Two sources hold a best score here: the detailed statistics with 0 and the minigame info
        // with 500. The label must show the higher one, so a zero entry may not hide the 500.
        var reflex = Player.detailedMinigameStats.minigames["reflex"] = new();
        reflex.UpdateBestTime(0);
        Player.GetPlayerMinigameInfo("reflex").Returns(Json.Read<PlayerMinigameInfo>("""{ "allTime": 500 }"""));
        var choice = Screens.PushGeneric<PvpGameConfigPanel>(animate: false);
        choice.MiniGameKey = "reflex";
        Host.StepFor(0.5);
        Assert.Contains(choice.Node.FindChildren<Label>(), label => label.Text == "Best 500");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Declining_opens_the_home_screen_unless_the_player_has_left(bool goesOn)
    {
        Open("ann invited");
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        var invitation = Screens.OpenPopup<PvpStartGameToastPopup>();
        invitation.SetRelationship(_duels.GetRelationship(Id("ann"))!);
        Host.StepFor(1);
        Host.Tap(invitation.Node, "Decline");
        Host.StepFor(1);
        // Set only after the question has opened, so it delays the reply to the decline itself.
        // The player leaves 1 second after the tap, the reply is due after 3, and the last step
        // takes the time to 5 seconds. The duel is gone in both cases, and only a player who has
        // stayed is taken to the home screen.
        Server.Delay = 3;
        Host.Tap(Screens.CurrentPopup!.Node, "I am sure");
        Host.StepFor(1);
        if (goesOn)
        {
            invitation.Close();
            Screens.SetRootPanelGeneric<PvpGameSelectorPanel>();
        }
        Host.StepFor(4);
        Assert.Null(_duels.GetRelationship(Id("ann")));
        Assert.Equal(
            (goesOn ? typeof(PvpGameSelectorPanel) : typeof(AsyncGamesPanel), null),
            (Screens.CurrentPanel?.GetType(), Screens.CurrentPopup)
        );
    }

    [Fact]
    public void A_declined_player_can_be_challenged_at_once()
    {
        Open("ann invited");
        var ann = Main.Get<PlayerManager>().Get("ann")!;
        // The flag and the pushed invitation together block a challenge. The test does not reset
        // the flag afterwards, so declining must be enough to lift the block.
        ann.hasPingPongRelationship = true;
        Assert.False(_duels.CanChallenge(ann));
        _ = _duels.DeclineRelationship(Id("ann"));
        Host.StepFor(0.5);
        Assert.True(_duels.CanChallenge(ann));
    }

    [Fact]
    public void The_carousel_keeps_its_card_and_a_tap_at_the_side_only_moves_it()
    {
        Player.iq = 8;
        Prefs.Set("LandingPage - Leagues", 1);
        Prefs.Set("LinkAccountsOffered", 1);
        var home = Open("ann theirs");
        var row = home.Node.FindChildren<SnapScroller>().First(view => view.Node.Get<ActivityCarouselWidget>() != null);
        Host.StepFor(1);
        // This card stands beside the current one. Its button is tapped on purpose: at the side
        // even the button may do no more than bring the card to the middle. Once it is the current
        // card, the same card leads to another panel.
        var next = row.Panels[1];
        Host.Tap(next.FindChildren<RaisedButton>().Single().Node);
        Host.StepFor(1);
        Assert.Same(home, Screens.CurrentPanel);
        Assert.Same(next, row.Panels[row.CurrentPanel]);
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(0.5);
        Screens.GoHome(animate: false);
        Host.StepFor(1);
        Assert.Same(next, row.Panels[row.CurrentPanel]);
        Host.Tap(next);
        Host.StepFor(0.5);
        Assert.NotSame(home, Screens.CurrentPanel);
    }
}

/// <summary>The home screen when the duels have failed to load.</summary>
public sealed class MissingDuelListTests : StageTests
{
    /// <summary>
    /// Both handlers read this field when a request arrives, so a test that assigns a new reply
    /// turns the next attempt of the same page from a failure into a success.
    /// </summary>
    private Reply _list = Reply.Refused();

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Server.Answer = _ => "{}";
        Server.On<LogEventRequest_PingPongRequest>(_ => _list);
        Server.On<LogEventRequest_RequestPVPMatches>(_ => _list);
    }

    [Fact]
    public void A_failed_list_is_not_shown_as_empty()
    {
        Player.Ready();
        var duels = Main.Get<PingPongManager>();
        // Loading counts as complete even though the server has refused the list. The page must
        // therefore tell a failure from a list that has arrived with nothing in it.
        Assert.True(Host.StepWhileWaiting(() => duels.initComplete));
        var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        home.OnClick_SeeAll();
        Host.StepFor(1);
        Assert.Equal(FromServer.Showing.Failed, Shown(home));
        _list = Reply.With(new { relationships = Array.Empty<object>() });
        Again(home);
        Assert.Equal(FromServer.Showing.Empty, Shown(home));
    }

    [Fact]
    public void A_failed_search_for_opponents_can_be_retried()
    {
        var choice = Screens.SetRootPanelGeneric<SelectOpponentPanel>(animate: false);
        Host.StepFor(1);
        Assert.Equal(FromServer.Showing.Failed, Shown(choice));
        _list = Reply.With(new { matches = new[] { "zoe" } });
        Again(choice);
        Assert.Equal(FromServer.Showing.Content, Shown(choice));
        Assert.Single(choice.Node.FindChildren<OpponentListItem>());

        // The page offers to invite a friend, but not while players are still loading.
        Server.Delay = 1;
        // Pushing a panel and popping it again makes the page load once more, now with a delay of
        // 1 second. After 0.5 seconds the invite button must be absent, and after 1.5 seconds it
        // must be there.
        Screens.PushGeneric<PvpGameSelectorPanel>(animate: false);
        Screens.Pop(animate: false);
        Host.StepFor(0.5);
        Assert.Null(Invite());
        Host.StepFor(1);
        Host.Tap(Invite()!.Node);
        Assert.IsType<InviteFriendsPopup>(Screens.CurrentPopup);

        Glyph? Invite() =>
            choice.Node.FindChildren<Glyph>().Find(sign => sign is { Kind: MaterialIconKind.AccountPlus, Node.OnInTree: true });
    }

    [Fact]
    public void A_robot_can_be_challenged_from_its_profile_card()
    {
        // The id is registered as a robot before the page searches, so the opponent is already
        // known as one when it is listed. The way leads from the list item to the profile popup
        // and from there to the choice of a game.
        Main.Get<Config>().botIds.Add("pip");
        _list = Reply.With(new { matches = new[] { "pip" } });
        var choice = Screens.SetRootPanelGeneric<SelectOpponentPanel>(animate: false);
        Host.StepFor(1);
        Host.Tap(choice.Node.FindChildren<OpponentListItem>().Single().Node);
        Host.StepFor(1);
        Host.Tap(Screens.CurrentPopup!.Node, "Play");
        Host.StepFor(1);
        Assert.IsType<PvpGameSelectorPanel>(Screens.CurrentPanel);
    }

    /// <summary>
    /// Single also makes a test fail when a page has no loading area or more than one.
    /// </summary>
    private static FromServer.Showing Shown(Component page) => page.Node.FindChildren<FromServer>().Single().Shows;

    private void Again(Component page)
    {
        Host.Tap(page.Node, "Try again");
        Host.StepFor(1);
    }
}
