/*
 * Runs the tournament service and its screens against a scripted server, from listing and entering
 * through sending scores to claiming prizes. `Bind` installs answers that read the `_cups`,
 * `_rooms`, `_enter`, `_commit` and `_claim` fields when a request arrives, so a test changes the
 * server's behaviour by assigning them. Most tests fill the lists, call `Start` to load them, and
 * then move simulated time with the host, because replies, retries and screen changes need those
 * steps. Assertions compare what the player sees with the requests the server recorded.
 */
namespace Velmora.Tests;

public sealed class TournamentTests : StageTests
{
    private const long Hour = 3_600_000;

    /// <summary>
    /// The server answers from these lists at the time of the request, so an item added after
    /// `Start` is unknown to the service until it loads again.
    /// </summary>
    private readonly List<object> _cups = [],
        _rooms = [],
        _standings = [];
    /// <summary>
    /// Null in `_enter` or `_commit` means that the server accepts the request and answers with a
    /// matching room. `_claim` has no such fallback and therefore starts as an empty success.
    /// </summary>
    private Reply? _enter,
        _claim = Reply.With(new { }),
        _commit;

    private TournamentManager Service => Main.Get<TournamentManager>();
    private long Now => App.Clock.UtcNow.ToUnixTimeMilliseconds();

    protected override void Bind(Bindings bindings)
    {
        Player.Ready().iq.Returns(12);
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        bindings.Instance<IConfigLoader>(
            new StandInRecords().With(() => VersionedMiniGameList.Shipped).With(() => Array.Empty<Leagues.LeagueDivision>())
        );
        // Requests without a handler of their own get an empty object, so unrelated calls made by
        // the screens do not fail.
        Server.Answer = _ => "{}";
        // An accepted `Enter` returns a room with no entries, and a commit returns one with a
        // single entry. That difference is how the tests see that a score has arrived. `Update`
        // describes room a as finished with a prize, whatever `_rooms` says, so a completion push
        // that names only the room id can still lead to a reward.
        Server.On<LogEventRequest_TournamentRequest>(request =>
            request.Action switch
            {
                "Configs" => Reply.With(new { tournaments = _cups }),
                "List" => Reply.With(new { rooms = _rooms }),
                "Enter" => _enter ?? Reply.With(new { room = Room(request.Descriptor!, entries: 0) }),
                "Update" => Reply.With(new { room = Room("a", status: 3, reward: true) }),
                "Claim" => _claim,
                "Leaderboard" => Reply.With(new { data = _standings }),
                _ => Reply.With(new { }),
            }
        );
        Server.On<LogEventRequest_CommitTournamentTime>(request => _commit ?? Reply.With(new { room = Room(request.Id!, entries: 1) }));
        // Both wallets start at 100 with nothing pending, which is the base for the balances
        // expected below.
        foreach (var currency in new[] { Wallet.Coins, Wallet.Gems })
            (currency.LastServerValue, currency.PendingAmount) = (100, 0);
    }

    /// <summary>
    /// Builds a tournament as the server would send it, with two games in the fixed order reflex,
    /// counting. The default level limits of 0 and the end date of 0 set no restriction. The two
    /// prize tiers pay 40 coins for rank 1 and 5 coins down to rank 10.
    /// </summary>
    private static object Cup(
        string id,
        int minLevel = 0,
        int maxLevel = 0,
        int cost = 0,
        int players = 15,
        long duration = 2 * Hour,
        long ends = 0
    ) =>
        new
        {
            id,
            name = "Cup " + id,
            minLevel,
            maxLevel,
            cost = new { coins = cost },
            maxEntries = players,
            duration,
            ranking = "score",
            deactivateDate = ends,
            cellColor = "FFFFFF",
            games = new[] { "reflex", "counting" }.Select(gameKey => new { gameKey }),
            prizeTiers = new[] { new { minRank = 1, reward = new { coins = 40 } }, new { minRank = 10, reward = new { coins = 5 } } },
        };

    /// <summary>
    /// Builds a room that started an hour ago. Status 3 puts the end one millisecond into the past
    /// and ignores `left`; for other statuses the room ends `left` milliseconds from now. The times
    /// are taken from the clock at the call, so a room built before a clock change keeps its old
    /// times. A reward with `claimed` set to null is one the player can still collect.
    /// </summary>
    private object Room(string id, int entries = 1, int status = 1, bool reward = false, long left = Hour) =>
        new
        {
            roomId = "room-" + id,
            descriptor = id,
            status,
            startDate = Now - Hour,
            endDate = Now + (status == 3 ? -1 : left),
            entryCount = entries,
            playerCount = 11,
            rank = 4,
            reward = reward ? new { reward = new { coins = 40, gems = 2 }, claimed = (long?)null } : null,
        };

    /// <summary>
    /// Reloads the service from the scripted answers, like a new start of the game. Fill `_cups`
    /// and `_rooms` first. The half second lets the replies arrive, and the assertion stops a test
    /// here if loading did not finish.
    /// </summary>
    private void Start()
    {
        Service.Reset();
        Host.StepFor(0.5);
        Assert.True(Service.initComplete);
    }

    /// <summary>
    /// Returns the cells from top to bottom, sorted by their position on screen and not by their
    /// order in the tree. A cell with a joined room gets the prefix "room ", so "room a" and "a"
    /// tell an entered tournament from an available one.
    /// </summary>
    private string[] Cells(Node list) =>
        [
            .. list.FindChildren<TournamentCell>()
                .OrderByDescending(cell => cell.Node.Box.Place.Y)
                .Select(cell => (cell.tournament != null ? "room " : "") + cell.tournamentDescriptor!.descriptorId),
        ];

    /// <summary>
    /// Finds the button by the start of its text, so a label that goes on after the given word
    /// still matches. The second afterwards gives replies and transitions time to finish; a test
    /// that needs the moment before the reply must click directly.
    /// </summary>
    private void Tap(Component shown, string button)
    {
        Host.Tap(shown.Node.FindChildren<RaisedButton>().First(slab => slab.Text.StartsWith(button, StringComparison.Ordinal)).Node);
        Host.StepFor(1);
    }

    [Fact]
    public void The_list_shows_entered_rooms_first_then_available_tournaments()
    {
        // The player has level 12. That hides "easy", whose maximum is 10, while "hard" with a
        // minimum of 20 stays listed but locked. "over" is left out because it ends in 119
        // seconds, less than the two minutes before the end at which a room closes.
        _cups.AddRange([
            Cup("a"),
            Cup("b", minLevel: 5),
            Cup("hard", minLevel: 20),
            Cup("easy", maxLevel: 10),
            Cup("all", players: 0),
            Cup("c", minLevel: 1),
            Cup("quick", duration: Hour - 1),
            Cup("over", ends: Now + 119_000),
        ]);
        _rooms.Add(Room("a"));
        Start();
        var list = Screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
        Host.StepFor(1);
        // Tournament a appears only as its room. The next four follow their minimum levels 0, 1, 5
        // and 20, and "all", with `maxEntries` 0, comes last although its minimum is 0 too.
        Assert.Equal(["room a", "quick", "c", "b", "hard", "all"], Cells(list.Node));

        var hard = list.Node.FindChildren<TournamentCell>().Single(cell => cell.tournamentDescriptor!.descriptorId == "hard");
        Host.Tap(hard.Node.FindChild<ClickReaction>()!.Node);
        Host.StepFor(1);
        Assert.Contains(Screens.CurrentPopup!.Node.FindChildren<Label>(), label => label.Text == "Reach <b>Rank 20</b> to unlock.");

        // The room ends while the list is open.
        Screens.CurrentPopup.Close(false);
        Server.Push<ScriptMessage_TournamentCompleted>(new { roomId = "room-a" });
        Host.StepFor(1);
        Assert.DoesNotContain("room a", Cells(list.Node));
        Assert.Equal(1, Service.unclaimedRewardCount);
    }

    [Fact]
    public void The_list_is_not_shown_as_empty_before_the_server_has_answered()
    {
        bool Says(string words) => App.Scenes.All<Label>().Any(label => label.Node.OnInTree && label.Text.Contains(words));
        // With each reply lost, the list knows nothing yet, which must not look like an empty day.
        // Once the server answers with no tournaments, the service has to ask again by itself
        // within 40 seconds, as the test does not reload it.
        Server.On<LogEventRequest_TournamentRequest>(Reply.Lost);
        Service.Reset();
        Host.StepFor(7);
        Screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
        Host.StepFor(1);
        Assert.False(Says("No tournament today"));
        Server.On<LogEventRequest_TournamentRequest>(Reply.With(new { }));
        Assert.True(Host.StepUntil(() => Says("No tournament today"), 40));
    }

    [Fact]
    public void A_game_left_open_for_days_loads_new_tournaments_and_uses_the_servers_time()
    {
        _cups.Add(Cup("monday", ends: Now + 24 * Hour));
        Start();
        // The clock jumps three days past the end of "monday" without a call to `Start`, so
        // opening the list has to trigger the reload. The handler builds its reply inside the
        // lambda, which gives "thursday" times based on the new date.
        Host.Clock.SetCalendar(App.Clock.UtcNow.AddDays(3));
        Server.On<LogEventRequest_TournamentRequest>(_ =>
            Reply.With(new { tournaments = new[] { Cup("thursday", ends: Now + 24 * Hour) }, rooms = new[] { Room("thursday") } })
        );
        var list = Screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
        Host.StepFor(1);
        Assert.Equal(["room thursday"], Cells(list.Node));

        // The room has one hour left, less the second stepped above. Moving the server time ahead
        // by half an hour leaves just under 30 minutes, hence "29m", although the device clock was
        // not changed.
        Main.Get<Config>().serverTime += Hour / 2;
        Assert.StartsWith("29m", Service.activeTournaments[0].formattedExpiration);
    }

    [Fact]
    public void An_entry_is_charged_only_when_the_server_accepts_it()
    {
        _cups.Add(Cup("a", cost: 30));
        Start();
        Screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
        var popup = Screens.OpenPopup<TournamentDetailsToastPopup>();
        popup.tournamentDescriptor = Service.GetTournamentConfig("a");
        Host.StepFor(1);

        // A refusal and a lost reply must both show the alert and leave the 100 coins alone. Five
        // more seconds pass before the balance is read, so a late charge would be noticed as well.
        foreach (var answer in new[] { Reply.Refused("full"), Reply.Lost })
        {
            _enter = answer;
            Tap(popup, "Enter");
            Assert.True(Host.StepUntil(() => Alert.StartsWith("Unable to Join Tournament"), 10));
            Host.StepFor(5);
            Assert.Equal(100, Wallet.Coins.Value);
        }
        _enter = null;
        // The earlier attempt may have been charged, so the server's balance counts.
        Server.Balances = () => new { Coins = 70 };
        Tap(popup, "Enter");
        Host.StepFor(0.2);
        Assert.Equal(70, Wallet.Coins.Value);
        Assert.IsType<TournamentUpNextPanel>(Screens.CurrentPanel);
        // Attempts after a lost reply repeat the same purchase. After the refusal it is a new one.
        var purchases = Server
            .All<LogEventRequest_TournamentRequest>()
            .Where(request => request.Action == "Enter")
            .Select(request => request.JSONData["purchaseId"])
            .ToList();
        // The first id belongs to the refused request. The other four requests share one id across
        // the lost attempts and the accepted one, which lets the server recognise them as a single
        // purchase.
        Assert.Equal(5, purchases.Count);
        Assert.NotEqual(purchases[0], purchases[1]);
        Assert.Single(purchases.Skip(1).Distinct());
    }

    /// <summary>
    /// The entry is paid with 30 of 100 coins but no round is played. After the restart the server
    /// offers a.2 in place of a, and the paid entry carries over: the cost shows as 0, the balance
    /// stays at 70, and the second `Enter` repeats the first purchase id. Starting a round uses the
    /// entry up, so the price returns to 30.
    /// </summary>
    [Fact]
    public async Task A_paid_entry_stays_valid_if_the_game_closes_before_its_first_round()
    {
        await Enter(cost: 30);
        Assert.Equal(70, Wallet.Coins.Value);
        // The next start is one day later.
        _cups[0] = Cup("a.2", cost: 30);
        Start();
        Assert.Equal(0, Service.GetTournamentConfig("a.2")!.coinCostForLocalPlayerToEnter);
        var again = Service.EnterTournament("a.2");
        Host.StepFor(0.5);
        Assert.True(await again);
        Assert.Equal(70, Wallet.Coins.Value);
        Assert.Single(
            Server
                .All<LogEventRequest_TournamentRequest>()
                .Where(request => request.Action == "Enter")
                .Select(request => request.JSONData["purchaseId"])
                .Distinct()
        );

        Screens.SetRootPanelGeneric<TournamentGameController>(animate: false).StartNextRound();
        Assert.Equal(30, Service.GetTournamentConfig("a.2")!.coinCostForLocalPlayerToEnter);
    }

    /// <summary>
    /// Adds tournament a, loads it and enters it. The task is started first, then the host is
    /// stepped, and only then is the task awaited; awaiting it at once would leave nothing to move
    /// the simulated time that the reply needs.
    /// </summary>
    private async Task Enter(int cost = 0)
    {
        _cups.Add(Cup("a", cost: cost));
        Start();
        var entering = Service.EnterTournament("a");
        Host.StepFor(0.5);
        Assert.True(await entering);
    }

    [Fact]
    public async Task Scores_are_sent_together_and_retried_after_a_lost_reply()
    {
        await Enter();
        var entry = Service.currentEntry!;
        // Each score goes to the next open game. After 900 for reflex the second slot is still 0
        // and the current game is counting; the second score completes the entry.
        entry.CommitRoundScore(900);
        Assert.Equal((900, 0, "counting"), (entry.scores[0], entry.scores[1], entry.currentGameConfig!.gameKey));
        entry.CommitRoundScore(150);
        Assert.True(entry.isComplete);

        _commit = Reply.Lost;
        var sending = Service.SubmitEntry();
        Host.StepFor(0.5);
        Assert.IsType<Error.Timeout>(await sending);
        Assert.False(entry.hasSubmitted);
        _commit = null;
        sending = Service.SubmitEntry();
        Host.StepFor(0.5);
        Assert.Null(await sending);
        Assert.True(entry.responseTournament!.doesLocalPlayerHaveScore);
        // Two submissions lead to three requests, because the lost one is repeated before it
        // reports a timeout. Each carries the total of 900 + 150 = 1050 and 150 for counting. The
        // shared round id marks them as the same result, so a repeat need not count twice.
        var sent = Server.All<LogEventRequest_CommitTournamentTime>();
        Assert.Equal(3, sent.Count);
        Assert.All(sent, each => Assert.Equal((1050, 150), (each.MsTaken, each.GameTimes!.GetLong("counting"))));
        Assert.Single(sent.Select(each => each.JSONData["roundId"]).Distinct());
        Assert.NotNull(Service.CancelEntry());
    }

    [Fact]
    public void Unsent_scores_are_sent_after_the_reconnect_before_the_rooms_reload()
    {
        _cups.Add(Cup("a"));
        Start();
        _ = Service.EnterTournament("a");
        Host.StepFor(0.5);
        foreach (var score in new[] { 900, 150 })
            Service.currentEntry!.CommitRoundScore(score);
        _commit = Reply.Lost;
        _ = Service.SubmitEntry();
        Host.StepFor(0.5);

        // After the reconnect the stored scores go out as the third commit, and the finished room
        // with its prize is loaded too. The second reconnect and 61 more seconds must add no
        // commit, since delivered scores are no longer waiting.
        _commit = null;
        // The room was decided while the player was offline.
        _rooms.Add(Room("a", status: 3, reward: true));
        Server.ComeBack();
        Host.StepFor(0.5);
        Assert.Equal(3, Server.All<LogEventRequest_CommitTournamentTime>().Count);
        Assert.Equal(1, Service.unclaimedRewardCount);
        Server.ComeBack();
        Host.StepFor(61);
        Assert.Equal(3, Server.All<LogEventRequest_CommitTournamentTime>().Count);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Scores_are_stored_while_offline(bool startsAgain)
    {
        // The room from `Enter` has no entries, so the player has no score at first. It can only
        // change through the commit reply, as `_rooms` stays empty even when the service loads
        // again.
        await Enter();
        Assert.DoesNotContain(Service.activeTournaments, room => room.doesLocalPlayerHaveScore);
        foreach (var score in new[] { 900, 150 })
            Service.currentEntry!.CommitRoundScore(score);
        _commit = Reply.Lost;
        var sending = Service.SubmitEntry();
        Host.StepFor(0.5);
        Assert.IsType<Error.Timeout>(await sending);

        _commit = null;
        if (startsAgain)
            Start();
        // After a restart the stored scores are sent during loading, so one second is enough.
        // Without it they wait for the periodic retry, which 70 seconds cover. The further 130
        // seconds check that the retry stops after a success.
        Host.StepFor(startsAgain ? 1 : 70);
        Assert.Single(Service.activeTournaments, room => room.doesLocalPlayerHaveScore);
        var sent = Server.All<LogEventRequest_CommitTournamentTime>().Count;
        Host.StepFor(130);
        Assert.Equal(sent, Server.All<LogEventRequest_CommitTournamentTime>().Count);
    }

    /// <summary>The connection loses all packets without reporting an error.</summary>
    [Fact]
    public async Task Without_a_reply_the_player_waits_for_one_timeout_only()
    {
        await Enter();
        foreach (var score in new[] { 900, 150 })
            Service.currentEntry!.CommitRoundScore(score);
        // `Reply.Never` gives no answer and no error, so only the time limit can end a call. The
        // submission must be over one second after `LongestCall`, which rules out a second full
        // wait in front of the player.
        _commit = _enter = Reply.Never;
        var sending = Service.SubmitEntry();
        Host.StepFor(NakamaService.LongestCall.TotalSeconds + 1);
        Assert.True(sending.IsCompleted);
        Assert.IsType<Error.Timeout>(await sending);

        // The next entry has to wait until these scores are sent.
        Assert.True(Host.StepUntil(() => Server.All<LogEventRequest_CommitTournamentTime>().Count == 2, 60));
        var entering = Service.EnterTournament("a");
        Host.StepFor(NakamaService.LongestCall.TotalSeconds + 1);
        Assert.True(entering.IsCompleted);
        Assert.False(await entering);

        // As soon as the server answers, the retry delivers the scores without any action by the
        // player.
        _commit = _enter = null;
        Host.StepFor(70);
        Assert.Single(Service.activeTournaments, room => room.doesLocalPlayerHaveScore);
    }

    [Fact]
    public void A_granted_prize_is_credited_and_the_next_one_is_shown()
    {
        _cups.AddRange([Cup("a"), Cup("b")]);
        _rooms.AddRange([Room("a", status: 3, reward: true), Room("b", status: 3, reward: true)]);
        Start();
        Screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
        Screens.OpenPopup<TournamentCollectRewardsPopup>();
        Host.StepFor(1);
        Assert.Contains(Screens.CurrentPopup!.Node.FindChildren<Label>(), label => label.Text == "2 Tournaments");
        Tap(Screens.CurrentPopup!, "Collect");
        var board = Assert.IsType<TournamentLeaderboardPanel>(Screens.CurrentPanel);

        // A lost claim must keep both prizes and credit nothing, so the same button can be used
        // again.
        _claim = Reply.Lost;
        Tap(board, "Claim");
        Assert.True(Host.StepUntil(() => Alert.StartsWith("Your prize did not come"), 10));
        Host.StepFor(5);
        Assert.Equal((100, 2), (Wallet.Coins.Value, Service.unclaimedRewardCount));

        _claim = Reply.With(new { });
        // The amount is added to the server total and to the pending part alike, and the claim
        // then releases it. The first pass waits 3 seconds for the "Next prize" button. The second
        // checks after 0.4 seconds that the count has reached 0, before the panel changes. Two
        // prizes give 100 + 40 + 40 = 180.
        for (var prize = 1; prize <= 2; prize++)
        {
            // The server's push changes the balance like this.
            Wallet.Coins.PendingAmount += 40;
            Wallet.Coins.LastServerValue += 40;
            Tap(board, "Claim");
            Host.StepFor(prize == 1 ? 3 : 0.4);
            Assert.Equal(2 - prize, Service.unclaimedRewardCount);
            if (prize == 1)
                Tap(board, "Next prize");
        }
        Host.StepFor(4);
        Assert.Equal(180, Wallet.Coins.Value);
        Assert.IsType<TournamentListPanel>(Screens.CurrentPanel);
    }

    [Fact]
    public void A_prize_is_credited_even_if_the_player_leaves_before_the_reply()
    {
        _cups.Add(Cup("a"));
        _rooms.Add(Room("a", status: 3, reward: true));
        Start();
        var board = Screens.SetRootPanelGeneric<TournamentLeaderboardPanel>(animate: false);
        board.Show(Service.GetCompletedTournaments().Single(), enableBack: false);
        Host.StepFor(0.5);
        Wallet.Coins.PendingAmount += 40;
        Wallet.Coins.LastServerValue += 40;
        // The click is raised directly because `Tap` would step a second and let the reply arrive.
        // Here the panel is replaced in the same moment, so the credit must not depend on the
        // leaderboard still being open.
        board.Node.FindChildren<RaisedButton>().Single(slab => slab.Text == "Claim").Click.OnPointerClick(null);
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Host.StepFor(4);
        Assert.Equal((140, 0), (Wallet.Coins.Value, Service.unclaimedRewardCount));
    }

    [Fact]
    public void A_prize_can_be_claimed_again_on_another_day()
    {
        // The second pass loads a different finished room, with the first one removed from the
        // list. `Single` would throw if the claimed prize of the first pass were still among the
        // completed tournaments.
        foreach (var cup in new[] { "a", "b" })
        {
            _cups.Add(Cup(cup));
            _rooms.Clear();
            _rooms.Add(Room(cup, status: 3, reward: true));
            Start();
            var board = Screens.SetRootPanelGeneric<TournamentLeaderboardPanel>(animate: false);
            board.Show(Service.GetCompletedTournaments().Single(), enableBack: false);
            Host.StepFor(0.5);
            Tap(board, "Claim");
            Host.StepFor(3);
            Assert.Equal(0, Service.unclaimedRewardCount);
            Assert.IsType<TournamentListPanel>(Screens.CurrentPanel);
        }
    }

    [Fact]
    public void The_home_screen_offers_a_new_prize_once()
    {
        _cups.Add(Cup("a"));
        _rooms.Add(Room("a"));
        Start();
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        Host.StepFor(2);
        // The home screen may open other popups first. They are closed until none follows, so that
        // the check below sees only the reaction to the push.
        while (Screens.CurrentPopup is { } other)
        {
            other.Close(false);
            Host.StepFor(2);
        }
        // The same completion is pushed twice. The first push opens the offer, and the second must
        // not, although the prize is still unclaimed because the popup was only closed.
        for (var word = 0; word < 2; word++)
        {
            Server.Push<ScriptMessage_TournamentCompleted>(new { roomId = "room-a" });
            Host.StepFor(2);
            Assert.Equal(word == 0, Screens.CurrentPopup is TournamentCollectRewardsPopup);
            Screens.CurrentPopup?.Close(false);
            Host.StepFor(1);
        }
    }

    [Fact]
    public void The_game_starts_without_the_tournaments_after_a_timeout()
    {
        Server.On<LogEventRequest_TournamentRequest>(Reply.Never);
        Service.Reset();
        // The start is still waiting after 4 seconds and must be released by the sixth, even
        // though no reply ever comes.
        Host.StepFor(4);
        Assert.False(Service.initComplete);
        Host.StepFor(2);
        Assert.True(Service.initComplete);
    }

    /// <summary>Enters a tournament, plays one game for each score, and opens the page between the games.</summary>
    private TournamentUpNextPanel StandBetweenGames(params int[] scores)
    {
        // Without scores the page stands before the first game, and with one score between the two
        // games. The scores are recorded directly and no round is run, so the entry does not count
        // as started unless a test calls `UseEntry`.
        _cups.Add(Cup("a"));
        Start();
        Screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
        _ = Service.EnterTournament("a");
        Host.StepFor(0.5);
        foreach (var score in scores)
            Service.currentEntry!.CommitRoundScore(score);
        var panel = Screens.PushGeneric<TournamentUpNextPanel>(animate: false);
        panel.RepresentedEntry = Service.currentEntry;
        return panel;
    }

    [Fact]
    public void Between_games_the_entry_waits_for_the_player_until_the_app_is_paused()
    {
        // Nine recorded rounds mean that the player already knows the games, so no tutorial opens
        // and an empty `CurrentPopup` shows that the link was held back.
        var panel = StandBetweenGames(800);
        // Opening the game of a friend's link now would end the entry.
        Player.basicMinigameStats = new() { allTime = new BasicMinigameStats { roundCount = 9 } };
        Main.Add<PopupListener>(new Node("Listener"));
        Main.Get<ISocial>().SetLoginContext("""{ "deep_link_value": "whichsign" }""", fromLink: true);
        Host.StepFor(4);
        Assert.Null(Screens.CurrentPopup);
        Assert.Contains(panel.Node.FindChildren<Label>(), label => label.Text == "800");

        // The next game does not start while the player is asked about leaving.
        Tap(panel, "Surrender");
        Host.StepFor(12);
        Assert.Same(panel, Screens.CurrentPanel);
        Tap(Screens.CurrentPopup!, "Keep playing");
        Assert.Contains(panel.Node.FindChildren<RaisedButton>(), slab => slab is { Text: "Play", Node.OnInTree: true });

        // The signal with `paused` false reports the return to the app. This is where the waiting
        // entry is cancelled and the player is sent back to the list.
        Signals.Fire(new ZingwellPauseSignal { paused = false });
        Host.StepFor(1);
        Assert.IsType<TournamentListPanel>(Screens.CurrentPanel);
        Assert.Equal("Your entry was cancelled.", Alert);
    }

    [Fact]
    public void The_tutorial_of_a_new_game_comes_before_its_round()
    {
        var panel = StandBetweenGames();
        // The game starts automatically, but not before its tutorial is closed.
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is TutorialSwipePopup, 15));
        // Waiting 20 seconds longer shows that the automatic start is held while the tutorial is
        // open.
        Host.StepFor(20);
        Assert.Same(panel, Screens.CurrentPanel);
        var rules = Screens.CurrentPopup!;
        // The tutorial may have several pages, and only the last one offers "Play" in place of
        // "Next".
        while (rules.Node.FindChildren<RaisedButton>().Any(slab => slab.Text == "Next"))
            Tap(rules, "Next");
        Tap(rules, "Play");
        Assert.IsType<TournamentGameController>(Screens.CurrentPanel);
    }

    [Fact]
    public void No_round_starts_if_the_room_ends_during_the_tutorial()
    {
        StandBetweenGames();
        Assert.True(Host.StepUntil(() => Screens.CurrentPopup is TutorialSwipePopup, 15));
        // The date moves past the end of the room while the tutorial is open. The page has to
        // notice this by itself, close and explain why, as nothing is tapped.
        Host.Clock.SetCalendar(App.Clock.UtcNow.AddDays(1));
        Host.StepFor(2);
        Assert.IsType<TournamentListPanel>(Screens.CurrentPanel);
        Assert.Equal("This tournament has ended.", Alert);
    }

    /// <summary>All games are played at this point, although the last page may still be open.</summary>
    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void Closing_the_app_after_the_last_game_keeps_the_entry_unless_a_replay_is_running(bool replay, int sent)
    {
        (Wallet.Replays.LastServerValue, Wallet.Replays.PendingAmount) = (2, 0);
        Player.basicMinigameStats = new() { allTime = new() { roundCount = 9 } };
        // The first game counts as 900 for reflex, and the second is really played so that its
        // score comes from the running game. `ScoreStands` then completes the entry, while the
        // page may still offer a replay.
        StandBetweenGames(900);
        var host = Screens.SwapGeneric<TournamentGameController>(animate: false);
        host.StartNextRound();
        Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true }));
        Host.StepFor(1.5);
        var score = host.MgController!.ScoreEarned;
        host.ScoreStands(score);
        if (replay)
        {
            Host.Tap(host.Node.FindChildren<ReplayButton>()[0].Node);
            Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true, currentRound.isReplay: true }));
        }
        // Disposing the service stands for closing the app. It has to happen before the next
        // manager is created, or both would work with the same stored entry and server.
        Service.Dispose();

        using var next = new TournamentManager(
            Main.Get<LoginRewardManager>(),
            Server,
            Player,
            Main.Get<Config>(),
            Main.Get<Payments>(),
            Signals
        );
        Assert.True(Host.StepWhileWaiting(() => next.isListed));
        var commits = Server.All<LogEventRequest_CommitTournamentTime>();
        // The new manager finds the finished entry and sends it once, with 900 plus the second
        // score as the total. A running replay leaves the second result open, so nothing is sent.
        Assert.Equal(sent, commits.Count);
        Assert.All(commits, each => Assert.Equal((900 + score, 900), (each.MsTaken, each.GameTimes!.GetLong("reflex"))));
    }

    /// <summary>An entry that was not started stays valid for the next room.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_a_started_entry_is_sent_after_its_room_has_ended(bool begun)
    {
        StandBetweenGames(begun ? [800] : []);
        // `UseEntry` marks the entry as started, as the first round would. When the room ends a
        // day later, the started entry is sent with the score it has, and the unused one is kept
        // back.
        if (begun)
            Service.UseEntry();
        Host.Clock.SetCalendar(App.Clock.UtcNow.AddDays(1));
        Host.StepFor(2);
        Assert.IsType<TournamentListPanel>(Screens.CurrentPanel);
        Assert.Equal(begun ? 1 : 0, Server.All<LogEventRequest_CommitTournamentTime>().Count());
    }

    // rank, previous -> label
    [Theory]
    [InlineData(1, 1, "1st place")]
    [InlineData(10, 3, "4-10th place")]
    [InlineData(22, 21, "22th place")]
    public void A_prize_shows_its_ranks(int rank, int previous, string text)
    {
        var node = new Node("Prize");
        node.Box.Size = new(600, 100);
        var display = TournamentRewardDisplay.On(node, 40, 10, 28, Look.Cream);
        // The range begins one rank after the previous tier: 3 and 10 give 4-10. If that leaves a
        // single rank, as with 21 and 22, or 1 and 1, only the rank itself is shown.
        display.SetRank(rank, previous);
        Assert.Equal(text, node.FindChild<Label>()!.Text);
    }

    // own rank, rank -> visible while the room is running
    [Theory]
    [InlineData(10, 8, false)]
    [InlineData(10, 9, true)]
    [InlineData(10, 11, true)]
    [InlineData(null, 1, false)]
    public void Scores_far_ahead_of_the_player_are_hidden(int? own, int rank, bool seen)
    {
        // A player at rank 10 sees scores from rank 9 downwards, but not rank 8. Without an own
        // rank even the first score is hidden. Hidden scores read -1 in the result, while the
        // entry passed in keeps its 700, so it can be processed again with another rank.
        var entry = new _LeaderboardEntry_Tournaments(RLObject.FromJson($$"""{ "rank": {{rank}}, "score": 700, "msTaken": 700 }""")!);
        var shown = TournamentLeaderboard.Process(entry, own);
        Assert.Equal((seen ? 700 : -1, 700), (shown.score, entry.score));
    }

    [Theory]
    [InlineData(119_999, TournamentStatus.WaitingForResults)]
    [InlineData(121_000, TournamentStatus.Active)]
    public void A_room_closes_two_minutes_before_its_end(long left, TournamentStatus status)
    {
        _cups.Add(Cup("a"));
        // `Start` uses up half a second. Of 121,000 ms about 120,500 remain at the check, still
        // above the limit of 120,000, while 119,999 is below it from the beginning.
        _rooms.Add(Room("a", left: left));
        Start();
        Assert.Equal(status, Service.activeTournaments.Single().status);
    }
}
