/*
 * Shows the leagues, their popups and the leaderboards with invented players. Open builds the
 * stage, scripts the server's replies and hands the player's league data to Leagues, all before a
 * panel is opened. Week makes that data for a running week, a new one or one with a result to look
 * at. After and Reward put popups over the main panel, and OfGame adds the leaderboard of one
 * game. Entry makes the rows for nearly all of these, with the player at rank 3.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The leagues and leaderboards, with an invented group of players.</summary>
internal static class LeagueExhibits
{
    /// <summary>
    /// Ranks beyond the list start again from the top: rank 13 is "amara" once more. The names also
    /// form the avatar paths, so a new name needs a picture to go with it.
    /// </summary>
    private static readonly string[] Names =
    [
        "amara",
        "jonas",
        "tala",
        "yuki",
        "pablo",
        "iris",
        "sam",
        "ruth",
        "diego",
        "olga",
        "malik",
        "emma",
    ];

    /// <summary>A row of a leaderboard. The player has rank 3.</summary>
    /// <param name="place">Shows another rank in this row, for a list in which the player is not third. Null for the real rank.</param>
    private static object Entry(int rank, int division, string points, int? place = null) =>
        new Dictionary<string, object>
        {
            ["rank"] = place ?? rank,
            ["userId"] = rank == 3 ? StandIns.PlayerId : $"p{rank}",
            ["userName"] = rank == 3 ? "Mei" : ScreenStage.NameOf(Names[(rank - 1) % Names.Length]),
            [points] = 1330 - rank * 46 > 0 ? 1330 - rank * 46 : 1,
            ["division"] = division,
        };

    /// <summary>
    /// Without league data, the player is in a running week of the given division. The number of
    /// players sets the length of the league and of the overall leaderboard.
    /// </summary>
    private static DisplayManager Open(object? league = null, int players = 30, int division = 6)
    {
        VelmoraPrefs.Store = new MemoryPreferences();
        // Marks the tutorial as done in the fresh store, so it doesn't cover the panels. The
        // explanation exhibit opens it by hand.
        VelmoraPrefs.Store.Set("Leagues_Tutorial", 1);
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(
                new StandInRecords()
                    .With(() =>
                        Json.Read<Leagues.LeagueDivision[]>(
                            File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "content/records/leagueDivisions.json"))
                        )!
                    )
                    .With(() => VersionedMiniGameList.Shipped)
            );
            ScreenStage.Player.Ready();
            ScreenStage.Player.iq.Returns(12);
            Wallet.Coins.LastServerValue = 12480;
            Wallet.Gems.LastServerValue = 86;
        });
        ScreenStage.Server.On<LeaderboardDataRequest>(request =>
        {
            var from = (int)request.Offset!;
            // The field that holds the score depends on the board: codes that start with "XP" use
            // "xpAmount", the others "points".
            var points = request.LeaderboardShortCode!.StartsWith("XP", StringComparison.Ordinal) ? "xpAmount" : "points";
            // Sends at most 60 rows at a time. With 3 players and an offset of 60 the difference
            // is -57, which becomes 0, because Range throws on a negative count.
            var count = Math.Clamp(players - from, 0, 60);
            // Offsets count from 0 and ranks from 1, so an offset of 60 starts with rank 61.
            return Json.Write(
                new
                {
                    data = Enumerable.Range(from + 1, count).Select(rank => Entry(rank, division, points)),
                    scriptData = new { entryCount = players },
                }
            );
        });
        // The reply is keyed by the first leaderboard that the request names and holds the
        // player's own row, rank 3.
        ScreenStage.Server.On<GetLeaderboardEntriesRequest>(request =>
            Json.Write(
                new Dictionary<string, object>
                {
                    [(string)((System.Collections.IList)request.JSONData["leaderboards"]!)[0]!] = Entry(3, division, "points"),
                }
            )
        );
        ScreenStage.Server.On<LogEventRequest_LeaguesStatusUpdate>(Reply.With(new { }));
        // Expects ids in the form that Entry gives the other players, a letter and then the rank.
        // "p14" gives (14 - 1) % 12 = 1, so "jonas", the same name as in that player's row. An id
        // without a number after its first character makes Parse throw.
        ScreenStage.Server.On<LogEventRequest_PlayerProfiles>(request =>
            Reply.With(
                new
                {
                    profiles = request
                        .PlayerIDs!.Split(',')
                        .Select(id => new
                        {
                            id,
                            displayName = ScreenStage.NameOf(Names[(int.Parse(id[1..]) - 1) % Names.Length]),
                            photoUrl = "avatars/" + Names[(int.Parse(id[1..]) - 1) % Names.Length],
                        }),
                }
            )
        );
        var leagues = ScreenStage.Scope.Get<Leagues>();
        // Goes through JSON so that the anonymous object reaches Leagues as an RLObject. This
        // needs the scope of the stage opened above.
        leagues.SetLocalUserLeagueData(RLObject.FromJson(Json.Write(league ?? Week(division))));
        return screens;
    }

    /// <summary>
    /// Builds league data in the server's shape. Without started there is no status, as for a
    /// player who has yet to score this week. A change adds last week's result, and also its reward
    /// unless that is switched off. The reset time is counted from now, so the countdown reads
    /// about 2 days and 3 hours on every run.
    /// </summary>
    private static object Week(int division, bool started = true, int? change = null, bool reward = true) =>
        new
        {
            week = "2026-52",
            division,
            cohort = 0,
            leagueResetTime = DateTimeOffset.UtcNow.AddHours(51.2).ToUnixTimeSeconds(),
            status = started ? new { rank = 3, divisionChange = 0 } : null,
            history = change is { } value
                ? new[]
                {
                    new
                    {
                        // The week before the current one, not yet viewed. The reward below names
                        // the same week, so the two belong together.
                        week = "2026-51",
                        leaderboardId = "LeaguePoints.x",
                        divisionChange = value,
                        viewed = 0,
                    },
                }
                : [],
            rewards = change != null && reward
                ? new[]
                {
                    new
                    {
                        // Unclaimed, which leaves the reward pending for the popups that hand it
                        // out.
                        claimed = 0,
                        week = "2026-51",
                        tier = new
                        {
                            minRank = 2,
                            coinReward = 420,
                            gemReward = 0,
                        },
                    },
                }
                : [],
        };

    [Exhibit("leagues/standings", After = 2, Of = typeof(LeaguesMainPanel))]
    private static void Standings(Node page) => Open().SetRootPanelGeneric<LeaguesMainPanel>(animate: false);

    [Exhibit("leagues/new-week", After = 1.5)]
    private static void NewWeek(Node page) => Open(Week(1, started: false)).SetRootPanelGeneric<LeaguesMainPanel>(animate: false);

    /// <summary>
    /// Opens the explanation directly on the panel's child, since Open has marked the tutorial as
    /// done.
    /// </summary>
    [Exhibit("leagues/explanation", After = 1.5)]
    private static void Explanation(Node page) =>
        Open().SetRootPanelGeneric<LeaguesMainPanel>(animate: false).Node.FindChild<FTUE_LeaguesExplanation>(true)!.Open();

    [Exhibit("leagues/divisions", After = 1.5, Of = typeof(LeaguesDivisionListPanel))]
    private static void Divisions(Node page) => Open().SetRootPanelGeneric<LeaguesDivisionListPanel>(animate: false);

    [Exhibit("leagues/division", After = 1.5, Of = typeof(LeagueDivisionInfoPopup))]
    private static void Division(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<LeaguesDivisionListPanel>(animate: false);
        screens.OpenPopup<LeagueDivisionInfoPopup>().Init(ScreenStage.Scope.Get<Leagues>().getLeagueDivisionInfo(8)!);
    }

    /// <summary>
    /// The player is now in division 7 after a change of 1, so last week was played in 6. That is
    /// why the rows are given division 6.
    /// </summary>
    [Exhibit("leagues/result", After = 2, Of = typeof(LeaguesResultPanel))]
    private static void Result(Node page) => Open(Week(7, change: 1), division: 6).SetRootPanelGeneric<LeaguesResultPanel>(animate: false);

    [Exhibit("leagues/complete", After = 2, Of = typeof(LeaguesCompletePopup))]
    private static void Complete(Node page) => After<LeaguesCompletePopup>(Week(7, change: 1));

    /// <summary>
    /// A change of 0 still makes a history entry, so there is a result to show, but no reward comes
    /// with it.
    /// </summary>
    [Exhibit("leagues/complete-stayed", After = 2)]
    private static void Stayed(Node page) => After<LeaguesCompletePopup>(Week(6, change: 0, reward: false));

    [Exhibit("leagues/promotion", After = 2, Of = typeof(LeaguesResultRewardPopup))]
    private static void Promotion(Node page) => Reward(Week(7, change: 1));

    [Exhibit("leagues/reward", After = 2)]
    private static void OnlyReward(Node page) => Reward(Week(6, change: 0));

    /// <summary>
    /// After must run first: it opens the stage, and only then does the scope hold the Leagues with
    /// this week's data. The week needs a change, or there is no pending history to show. The
    /// reward may be missing.
    /// </summary>
    private static void Reward(object week)
    {
        var popup = After<LeaguesResultRewardPopup>(week);
        var leagues = ScreenStage.Scope.Get<Leagues>();
        popup.Init(new(leagues.pendingHistory!, leagues.pendingReward));
    }

    /// <summary>
    /// Opens the popup over the main panel at once, without a timer, and returns it so that the
    /// caller can fill it.
    /// </summary>
    private static T After<T>(object week)
        where T : Popup
    {
        var screens = Open(week);
        screens.SetRootPanelGeneric<LeaguesMainPanel>(animate: false);
        return screens.OpenPopup<T>();
    }

    [Exhibit("leagues/chest", After = 1.5, Of = typeof(LeaguesRewardPopup))]
    private static void Chest(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<LeaguesMainPanel>(animate: false);
        screens.OpenPopup<LeaguesRewardPopup>().Init(new() { minRank = 3, coinReward = 280 }, false, null);
    }

    [Exhibit("leagues/locked", After = 1.5, Of = typeof(LeaguesSplashPopup))]
    private static void Locked(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<LeaguesMainPanel>(animate: false);
        screens.OpenPopup<LeaguesSplashPopup>();
    }

    /// <summary>
    /// Enough players for many requests of 60 rows. Scores drop by 46 a rank and stop at 1: rank 28
    /// has 1330 - 1288 = 42, and from rank 29 on each row shows 1.
    /// </summary>
    [Exhibit("boards/top-players", After = 2, Of = typeof(TopPlayersLeaderboardPanel))]
    private static void TopPlayers(Node page) => Open(players: 100_000).SetRootPanelGeneric<TopPlayersLeaderboardPanel>(animate: false);

    [Exhibit("boards/top-players-few", After = 2)]
    private static void FewTopPlayers(Node page) => Open(players: 3).SetRootPanelGeneric<TopPlayersLeaderboardPanel>(animate: false);

    /// <summary>
    /// With three players the one at rank 3, the player, is also the last.
    /// </summary>
    [Exhibit("leagues/standings-few", After = 2)]
    private static void FewStandings(Node page) => Open(players: 3).SetRootPanelGeneric<LeaguesMainPanel>(animate: false);

    [Exhibit("boards/game", After = 2, Of = typeof(MinigameLeaderboardPanel))]
    private static void Game(Node page) => OfGame().SetRootPanelGeneric<MinigameLeaderboardPanel>(animate: false).Setup("counting");

    [Exhibit("boards/best-score", After = 2, Of = typeof(MinigameBestScorePopup))]
    private static void BestScore(Node page)
    {
        var screens = OfGame();
        screens.SetRootPanelGeneric<MinigameLeaderboardPanel>(animate: false).Setup("counting");
        screens.OpenPopup<MinigameBestScorePopup>().Setup(StockGames.Get("counting"));
    }

    /// <summary>
    /// The replies are added after Open, which creates the stage, and before the caller opens the
    /// panel that asks for them.
    /// </summary>
    private static DisplayManager OfGame()
    {
        var screens = Open();
        // Forty rows without the player, who stands further down at 42. Places 1 and 2 use ranks 1
        // and 2, and later places use the next rank up to skip rank 3, which Entry would turn into
        // the player. Place 3 is thus made from rank 4 but still shows 3.
        ScreenStage.Server.On<LogEventRequest_MinigameRequest>(
            Reply.With(
                new
                {
                    leaderboard = new
                    {
                        records = Enumerable.Range(1, 40).Select(place => Entry(place < 3 ? place : place + 1, 0, "score", place)),
                    },
                }
            )
        );
        // Written by hand because Entry makes the player only from rank 3. The field names must
        // match those of Entry's rows.
        var own = new
        {
            rank = 42,
            userId = StandIns.PlayerId,
            userName = "Mei",
            score = 310,
        };
        // Applies to "counting" alone, the game that both exhibits ask for. The weekly list holds
        // the top three and then the player's own row. Writing and reading JSON turns the loose
        // objects into the real type.
        ScreenStage
            .Player.GetPlayerMinigameInfo("counting")
            .Returns(
                Json.Read<PlayerMinigameInfo>(
                    Json.Write(
                        new
                        {
                            minigame = "counting",
                            allTime = 1870,
                            weekly = new[] { Entry(1, 0, "score"), Entry(2, 0, "score"), Entry(4, 0, "score", place: 3), own },
                        }
                    )
                )
            );
        return screens;
    }
}
