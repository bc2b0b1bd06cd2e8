/*
 * Opens the real tournament screens over a server whose replies are made up here. An exhibit calls
 * Open, which prepares the player, the wallet and the replies and resets the TournamentManager,
 * and then Shown, which waits until that manager is ready before a panel or popup is opened. The
 * page itself is not drawn on. Replies or player values that differ from the usual are set after
 * Open, as it would overwrite them, and before Shown's delay has passed.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The tournaments, with invented data from the server.</summary>
internal static class TournamentExhibits
{
    /// <summary>
    /// The index is the place on the leaderboard less one, and also the number in a player id less
    /// one, so p3 is hana. The leaderboard has 11 places and needs as many names.
    /// </summary>
    private static readonly string[] Names = ["tariq", "lena", "hana", "kofi", "zola", "nils", "priya", "walter", "emma", "leo", "olga"];

    private static long Now => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();

    /// <summary>
    /// Property names are those of the server's reply and must stay as they are. The lower prizes
    /// follow from the first by whole-number division: 120 coins and 5 gems give 80 and 2 for the
    /// second, 60 and 1 for the third, and 20 and 0 for rank 10.
    /// </summary>
    private static object Tournament(
        string id,
        string name,
        string icon,
        string color,
        int players,
        int level,
        int cost,
        int coins,
        int gems,
        string description = ""
    ) =>
        new
        {
            id,
            name,
            iconurl = icon,
            cellColor = color,
            maxEntries = players,
            minLevel = level,
            cost = new { coins = cost },
            description,
            duration = 86_400_000,
            ranking = "score",
            startDate = 0,
            games = new[] { "whichsign", "counting", "reflex2" }.Select(gameKey => new { gameKey }),
            prizeTiers = new[] { (1, coins, gems), (2, coins * 2 / 3, gems / 2), (3, coins / 2, gems / 4), (10, coins / 6, 0) }.Select(
                tier => new { minRank = tier.Item1, reward = new { coins = tier.Item2, gems = tier.Item3 } }
            ),
        };

    /// <summary>
    /// The ids are used again as descriptors by the exhibits below, so they have to change
    /// together. Only "eyes" has a description, which is why the details are shown for it.
    /// </summary>
    private static readonly object[] Cups =
    [
        Tournament("sunset", "Sunset Cup", "weather/sun", "FF9AC8", 15, 5, 20, 120, 5),
        Tournament(
            "eyes",
            "Quick Eyes",
            "badges/focus",
            "5FE0C0",
            15,
            5,
            10,
            60,
            4,
            "Three quick games for sharp eyes. The best total wins."
        ),
        Tournament("air", "Open Air", "icons/big-wheel", "8FB4FF", 0, 5, 0, 40, 3),
        Tournament("memory", "Memory Lane", "badges/memory", "FF9A8F", 15, 8, 15, 90, 3),
        Tournament("masters", "Masters' Night", "icons/crown", "B9A5FF", 15, 20, 100, 600, 20),
    ];

    /// <summary>
    /// Times are counted from the moment of the call. Status 3 puts the end a millisecond into the
    /// past, other values put it ahead. A reward is wrapped together with an empty claimed time;
    /// without one the whole property is null.
    /// </summary>
    private static object Room(string id, int status = 1, int rank = 4, object? reward = null) =>
        new
        {
            roomId = "room-" + id,
            descriptor = id,
            status,
            startDate = Now - 10_000_000,
            endDate = status == 3 ? Now - 1 : Now + 98_000_000,
            entryCount = 1,
            playerCount = 11,
            rank,
            reward = reward == null ? null : new { reward, claimed = (long?)null },
        };

    /// <summary>
    /// The rank is the player's own place on the leaderboard, and the rooms are what the server
    /// lists. A room carries a rank of its own, so callers have to pass the same number twice for
    /// the two to agree.
    /// </summary>
    private static DisplayManager Open(int rank = 4, params object[] rooms)
    {
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(new StandInRecords().With(() => VersionedMiniGameList.Shipped));
            ScreenStage.Player.Ready();
            ScreenStage.Player.iq.Returns(12);
            (Wallet.Coins.LastServerValue, Wallet.Gems.LastServerValue) = (12480, 86);
        });
        ScreenStage.Server.On<LogEventRequest_LoginRewardRequest>(Reply.With(new { }));
        // One request type covers several actions, told apart by name. Entering answers with a new
        // running room for whatever descriptor was asked, and an unknown action gets an empty
        // reply.
        ScreenStage.Server.On<LogEventRequest_TournamentRequest>(request =>
            request.Action switch
            {
                "Configs" => Reply.With(new { tournaments = Cups }),
                "List" => Reply.With(new { rooms }),
                "Enter" => Reply.With(new { room = Room(request.Descriptor!) }),
                "Leaderboard" => Reply.With(
                    new { entryCount = 11, data = Enumerable.Range(1, 11).Select(place => Entry(place, rank, request.Descriptor!)) }
                ),
                _ => Reply.With(new { }),
            }
        );
        // Ids that don't begin with p are dropped before the rest is read as a number, so p must
        // be followed by 1 to 11.
        ScreenStage.Server.On<LogEventRequest_PlayerProfiles>(request =>
            Reply.With(
                new
                {
                    profiles = request
                        .PlayerIDs!.Split(',')
                        .Where(id => id.StartsWith('p'))
                        .Select(id => new
                        {
                            id,
                            displayName = ScreenStage.NameOf(Names[int.Parse(id[1..]) - 1]),
                            photoUrl = "avatars/" + Names[int.Parse(id[1..]) - 1],
                        }),
                }
            )
        );
        // Comes last, when the replies and the player are in place.
        var tournaments = ScreenStage.Scope.Get<TournamentManager>();
        tournaments.Reset();
        return screens;
    }

    /// <summary>
    /// Places 1 to 9 score from 3010 down to 1490, in steps of 190, so the order agrees with the
    /// rank. Places 10 and 11 have no score and no time, as players who haven't finished. The
    /// player's own id replaces the invented one at the given place.
    /// </summary>
    private static object Entry(int place, int own, string id) =>
        new
        {
            rank = place,
            id,
            userId = place == own ? StandIns.PlayerId : $"p{place}",
            userName = char.ToUpperInvariant(Names[place - 1][0]) + Names[place - 1][1..],
            msTaken = place > 9 ? 0 : 3200 - place * 190,
            score = place > 9 ? (int?)null : 3200 - place * 190,
        };

    /// <summary>
    /// The short delay lets an exhibit change replies after Open; then the manager calls back once
    /// it is initialised, so show can rely on its tournaments.
    /// </summary>
    private static void Shown(Action<TournamentManager> show)
    {
        var tournaments = ScreenStage.Scope.Get<TournamentManager>();
        App.Timers.After(0.5, () => tournaments.NotifyOnInitComplete(_ => show(tournaments)));
    }

    [Exhibit("tournaments/list", After = 2, Of = typeof(TournamentListPanel))]
    private static void List(Node page)
    {
        var screens = Open(4, Room("sunset"));
        Shown(_ => screens.SetRootPanelGeneric<TournamentListPanel>(animate: false));
    }

    /// <summary>
    /// The list opens only after the delay in Shown, so the lower iq set here, after the 12 from
    /// Open, is the one it meets.
    /// </summary>
    [Exhibit("tournaments/first-visit", After = 2)]
    private static void FirstVisit(Node page)
    {
        List(page);
        ScreenStage.Player.iq.Returns(6);
    }

    [Exhibit("tournaments/none", After = 2)]
    private static void None(Node page)
    {
        // The general reply replaces the one from Open for each action, so neither tournaments nor
        // rooms arrive.
        var screens = Open();
        ScreenStage.Server.On<LogEventRequest_TournamentRequest>(Reply.With(new { }));
        Shown(_ => screens.SetRootPanelGeneric<TournamentListPanel>(animate: false));
    }

    [Exhibit("tournaments/waiting")]
    private static void Waiting(Node page)
    {
        // The panel is opened directly. Shown waits for the manager to be ready, which can't be
        // counted on when the reply never comes.
        var screens = Open();
        ScreenStage.Server.On<LogEventRequest_TournamentRequest>(Reply.Never);
        screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
    }

    [Exhibit("tournaments/details", After = 2.5, Of = typeof(TournamentDetailsToastPopup))]
    private static void Details(Node page) => OpenDetails();

    [Exhibit("tournaments/game", After = 4)]
    private static void Game(Node page)
    {
        OpenDetails();
        // Runs later than the delay of 0.5 in Shown, so the popup is already open. The second game
        // in it is then tapped by calling its click reaction directly.
        App.Timers.After(
            1.5,
            () =>
            {
                var games = ScreenStage.Scope.Get<DisplayManager>().CurrentPopup!.Node.FindChildren<MiniGameWidget>();
                games[1].Node.Get<ClickReaction>()!.OnPointerClick(null);
            }
        );
    }

    private static void OpenDetails()
    {
        var screens = Open();
        Shown(tournaments =>
        {
            screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
            screens.OpenPopup<TournamentDetailsToastPopup>().tournamentDescriptor = tournaments.GetTournamentConfig("eyes");
        });
    }

    [Exhibit("tournaments/first-game", After = 3, Of = typeof(TournamentUpNextPanel))]
    private static void First(Node page) => UpNext();

    [Exhibit("tournaments/up-next", After = 6)]
    private static void Second(Node page) => UpNext(840, 800);

    [Exhibit("tournaments/final-score", After = 2.8)]
    private static void Final(Node page) => UpNext(840, 800, 1310);

    /// <summary>
    /// The number of scores sets the stage of the tournament: with three games, none is the start,
    /// two leaves the last one, and three is the end. The entry exists only after the server has
    /// answered, so scores are committed after the await.
    /// </summary>
    private static void UpNext(params int[] scores)
    {
        var screens = Open();
        Shown(async tournaments =>
        {
            await tournaments.EnterTournament("sunset");
            var entry = tournaments.currentEntry!;
            foreach (var score in scores)
                entry.CommitRoundScore(score);
            screens.SetRootPanelGeneric<TournamentUpNextPanel>(animate: false).RepresentedEntry = entry;
        });
    }

    [Exhibit("tournaments/standings", After = 2.5, Of = typeof(TournamentLeaderboardPanel))]
    private static void Standings(Node page) => Board(true, 4, Room("sunset"));

    [Exhibit("tournaments/after-an-entry", After = 2.5)]
    private static void AfterEntry(Node page) => Board(false, 9, Room("air", rank: 9));

    [Exhibit("tournaments/claim", After = 2.5)]
    private static void Claim(Node page) => Board(true, 2, Room("memory", 3, 2, new { coins = 60, gems = 1 }));

    /// <summary>
    /// Exactly one room is passed in, so First finds it whether the manager counts it as active or
    /// as completed. With no room in either list it would throw.
    /// </summary>
    private static void Board(bool back, int rank, object room)
    {
        var screens = Open(rank, room);
        Shown(tournaments =>
            screens
                .SetRootPanelGeneric<TournamentLeaderboardPanel>(animate: false)
                .Show(tournaments.activeTournaments.Concat(tournaments.GetCompletedTournaments()).First(), back)
        );
    }

    /// <summary>
    /// Two finished rooms with unclaimed rewards are listed, so the popup has more than one to
    /// collect.
    /// </summary>
    [Exhibit("tournaments/collect", After = 3.5, Of = typeof(TournamentCollectRewardsPopup))]
    private static void Collect(Node page)
    {
        var screens = Open(2, Room("memory", 3, 2, new { coins = 60, gems = 1 }), Room("eyes", 3, 1, new { coins = 60, gems = 1 }));
        Shown(_ =>
        {
            screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
            screens.OpenPopup<TournamentCollectRewardsPopup>();
        });
    }

    [Exhibit("tournaments/locked", After = 2.5, Of = typeof(TournamentLockedPopup))]
    private static void Locked(Node page)
    {
        var screens = Open();
        Shown(_ =>
        {
            screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
            // The text is given by hand and isn't worked out from a tournament.
            screens.OpenPopup<TournamentLockedPopup>().Init("Reach <b>Rank 20</b> to unlock.");
        });
    }

    [Exhibit("tournaments/splash", After = 2.5, Of = typeof(TournamentSplashPopup))]
    private static void Splash(Node page)
    {
        var screens = Open();
        Shown(_ =>
        {
            screens.SetRootPanelGeneric<TournamentListPanel>(animate: false);
            screens.OpenPopup<TournamentSplashPopup>();
        });
    }
}
