/*
 * Shows the screens that list games, and the popups and widgets around them, on data written here
 * as JSON text. Stage joins the fragments into one answer, sets the player's round count and opens
 * the app with the catalogue. Open adds PvpGameSelectorPanel, and SeeAll takes that panel on to a
 * single list. The lists are cut from Games by index, so its order and length matter. Two keys
 * stand for special cases: g_memory has no games and g_numbers is refused.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The screen that lists games, with and without games.</summary>
internal static class DiscoveryExhibits
{
    /// <summary>
    /// Stage cuts its lists from this array by position, so inserting or moving a key changes what
    /// the lists contain. Each key must exist in the shipped catalogue.
    /// </summary>
    private static readonly string[] Games =
    [
        "reflex",
        "highorlow",
        "pairfinder",
        "counting",
        "whichsign",
        "jigsawpuzzle",
        "wordsearch",
        "slidingpuzzle",
        "curvemaze",
        "racing",
        "bubbleshooter",
        "skiing",
        "puzzle3x3",
        "reflex2",
    ];

    private static readonly string[] MadeByPlayers =
    [
        "brickbreaker-duck",
        "racing-night",
        "bubbleshooter-garden",
        "skiing-penguins",
        "jigsawpuzzle-treehouse",
    ];

    /// <summary>
    /// A fragment of members without outer braces and without a comma at the end, because Stage
    /// places it between others inside scriptData. The keys of the lists match those given to Page
    /// there.
    /// </summary>
    private const string Lists = """
        "enabledLists": [
            { "key": "Remix", "displayName": "Made by players", "pageSize": 10 },
            { "key": "thisWeek", "displayName": "Worth a visit", "displayType": 1, "pageSize": 10 }, { "key": "quick", "displayName": "Quick thinking", "pageSize": 5 },
            { "key": "puzzle", "displayName": "Puzzle corner", "pageSize": 5 }, { "key": "Stock", "displayName": "All games", "pageSize": 10 },
            { "key": "g_speed", "displayName": "Speed", "pageSize": 5 }],
        "enabledCategories": [
            { "key": "ForYou", "displayName": "For you", "iconUrlOn": "genre-for-you-on.png", "iconUrlOff": "genre-for-you.png" },
            { "key": "g_numbers", "displayName": "Numbers", "iconUrlOn": "genre-numbers-on.png", "iconUrlOff": "genre-numbers.png" },
            { "key": "g_memory", "displayName": "Memory", "iconUrlOn": "genre-memory-on.png", "iconUrlOff": "genre-memory.png" },
            { "key": "g_speed", "displayName": "Speed", "iconUrlOn": "genre-speed-on.png", "iconUrlOff": "genre-speed.png" }],
        "enabledGenres": [
            { "tag": "numbers", "displayName": "Numbers", "iconUrl": "genre-numbers.png" }, { "tag": "memory", "displayName": "Memory", "iconUrl": "genre-memory.png" },
            { "tag": "speed", "displayName": "Speed", "iconUrl": "genre-speed.png" }, { "tag": "logic", "displayName": "Logic", "iconUrl": "genre-logic.png" }]
        """;

    /// <summary>
    /// Builds one list of games, with a promotion for each key. The doubled dollar sign makes
    /// single braces plain text and double braces a value. An empty sequence gives two empty
    /// arrays, which is still valid JSON.
    /// </summary>
    private static string Page(string key, IEnumerable<string> games) =>
        $$"""{ "key": "{{key}}", "minigameKeys": {{Json.Write(games)}}, "minigameMetadata": [{{string.Join(",", games.Select(Promotion))}}], "more": false }""";

    /// <summary>
    /// The metadata is JSON inside a JSON string, so its quotes have to stay escaped. Only reflex
    /// gets the label for the game of the day.
    /// </summary>
    private static string Promotion(string game) =>
        $$"""{ "key": "{{game}}", "metadataJson": "{\"tagText\":\"{{(game == "reflex" ? "Game of the day" : "This week")}}\",\"tagColor\":\"FFF6E4\"}" }""";

    /// <summary>
    /// The owner ids p1, p2 and p3 return as profile ids in People, so a name or picture can be
    /// found for them. Keep the two in step.
    /// </summary>
    private const string Board = """
        "details": { "playCount": 48213 },
        "leaderboard": { "records": [
            { "ownerId": "p1", "username": "Tariq", "score": 31250 }, { "ownerId": "p2", "username": "Lena", "score": 29800 },
            { "ownerId": "b0700000000000000000beef", "username": "Mei", "score": 27450 }, { "ownerId": "p3", "username": "Zola", "score": 26100 }] }
        """;

    /// <summary>
    /// The text inserted at the end must be a constant, as this is one, and must consist of
    /// complete profile objects, because it stands inside the array after a comma.
    /// </summary>
    private const string People = $$"""
        "profiles": [{ "id": "p1", "displayName": "Tariq", "photoUrl": "avatars/tariq" }, { "id": "p2", "displayName": "Lena", "photoUrl": "avatars/lena" }, { "id": "p3", "displayName": "Zola", "photoUrl": "avatars/zola" },
            {{LabExhibits.Robots}}]
        """;

    /// <summary>Some of the games that come with the app.</summary>
    private static VersionedMiniGameList Catalogue()
    {
        // Keeps the games named above, in that order, with the games made by players last. A key
        // that is missing from the shipped list throws here, and so does a key that occurs twice
        // in it.
        var list = VersionedMiniGameList.Shipped;
        var known = list.miniGameList.ToDictionary(game => game.key);
        list.miniGameList = [.. Games.Concat(MadeByPlayers).Select(game => known[game])];
        return list;
    }

    private static PvpGameSelectorPanel Open(int rounds, int puzzles = 4) =>
        Stage(rounds, puzzles).SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);

    /// <summary>Opens the app with all lists of games, for a player with this number of rounds.</summary>
    /// <param name="records">Additional records besides the games. Null for none.</param>
    internal static DisplayManager Stage(int rounds, int puzzles = 4, StandInRecords? records = null)
    {
        VelmoraPrefs.Store = new MemoryPreferences();
        Wallet.Coins.LastServerValue = 12480;
        // The puzzles argument sets the length of one list: 4 takes indexes 4 to 7, and 1 takes
        // whichsign alone. It can go up to 10, as there are 14 games. FTUE is put together from
        // three cuts and holds reflex, counting, whichsign, puzzle3x3 and reflex2.
        var lists = string.Join(
            ",",
            Page("featured", Games[..4]),
            Page("thisWeek", Games[1..4]),
            Page("quick", Games[..8]),
            Page("puzzle", Games[4..(4 + puzzles)]),
            Page("Remix", MadeByPlayers),
            Page("FTUE", [.. Games[..1], .. Games[3..5], .. Games[12..]]),
            Page("g_speed", Games[1..7]),
            Page("g_memory", [])
        );
        return ScreenStage.Open(bindings =>
        {
            // The same answer with all lists goes to every request handled here, whatever list it
            // asks for. A request is refused if g_numbers appears anywhere in its text, so an
            // answer never has to contain that list.
            ScreenStage.Server.Answer = request =>
                request.JSON.Contains("g_numbers")
                    ? Reply.Refused("busy")
                    : $$"""{ "scriptData": { "SurfacingLists": [{{lists}}], {{Lists}}, {{Board}}, {{People}} } }""";
            // The number of rounds also decides about the shortcuts. Above 0 they are racing,
            // bubbleshooter, skiing and puzzle3x3 (indexes 9 to 12), and a player with 0 rounds
            // has none.
            var player = ScreenStage.Player.Ready();
            player.basicMinigameStats = new() { allTime = new() { roundCount = rounds } };
            player.MiniGameShortCuts.Returns(rounds > 0 ? [.. Games[9..13]] : []);
            // Load the catalogue at once, so that pictures do not wait for files.
            bindings.Instance<IConfigLoader>((records ?? new()).With(Catalogue));
        });
    }

    /// <summary>
    /// The list type is parsed from the key, so a built-in key such as Stock and a key from the
    /// server can both be passed as plain text.
    /// </summary>
    private static void SeeAll(int rounds, string key, string title) =>
        Open(rounds)
            .SetupSeeAll(
                new()
                {
                    key = key,
                    displayName = title,
                    listType = SurfacingListData.ParseListType(key),
                }
            );

    [Exhibit("discovery/rows", After = 2, Of = typeof(PvpGameSelectorPanel))]
    private static void Rows(Node page) => Open(12);

    /// <summary>The contents below the last row of games.</summary>
    [Exhibit("discovery/rows-end", After = 2)]
    private static void RowsEnd(Node page)
    {
        var games = Open(12);
        App.Timers.After(1, () => games.Node.FindChildren<ScrollView>().First(view => view.Vertical).Offset = new(0, 2000));
    }

    [Exhibit("discovery/one-puzzle", After = 2)]
    private static void OnePuzzle(Node page) => Open(12, puzzles: 1);

    [Exhibit("discovery/two-puzzles", After = 2)]
    private static void TwoPuzzles(Node page) => Open(12, puzzles: 2);

    /// <summary>For players of the experiment in which this screen is the home page.</summary>
    [Exhibit("discovery/home", After = 2, Of = typeof(PvpGameSelectorPanel))]
    private static void Home(Node page)
    {
        var screens = Stage(12);
        // The cohort is set between the two steps: Stage has to provide the scope first, and the
        // panel has to find the cohort when it opens.
        ScreenStage.Scope.Get<ExperimentManager>().SetPlayerExperimentCohorts(RLObject.FromJson("""{ "HomePageSwap": "Swap" }"""));
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
    }

    [Exhibit("discovery/friends-game", After = 2, Of = typeof(DeepLinkPopup))]
    private static void FriendsGame(Node page)
    {
        var screens = Stage(12);
        screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        screens.OpenPopup<DeepLinkPopup>().Offer("curvemaze");
    }

    [Exhibit("discovery/welcome", After = 2, Of = typeof(Welcome))]
    private static void Greet(Node page) => Stage(0).SetRootPanelGeneric<Welcome>(animate: false).CarouselWidget.Preload();

    [Exhibit("discovery/new-player", After = 2)]
    private static void NewPlayer(Node page) => SeeAll(0, "FTUE", "Made By Us");

    /// <summary>
    /// Differs from NewPlayer in the player's iq, which is set to 1 once the list has been opened.
    /// </summary>
    [Exhibit("discovery/first-list", After = 2)]
    private static void FirstList(Node page)
    {
        SeeAll(0, "FTUE", "Made By Us");
        ScreenStage.Player.iq = 1;
    }

    [Exhibit("discovery/new-player-rows", After = 2)]
    private static void NewPlayerRows(Node page) => Open(0);

    [Exhibit("discovery/see-all", After = 2)]
    private static void All(Node page) => SeeAll(12, "Stock", "All games");

    [Exhibit("discovery/even", After = 2)]
    private static void Even(Node page) => SeeAll(12, "puzzle", "Puzzle corner");

    [Exhibit("discovery/tiles", After = 3.2)]
    private static void Tiles(Node page)
    {
        Stage(12);
        // The widgets are built in a registered template and created through the scope. The name
        // has to be the same in Register and Instantiate.
        Templates.Register(
            "exhibit/tiles",
            () =>
            {
                var tiles = new Node("Tiles");
                tiles.Ground();
                // The tiles stand at x = 25 and 383. With a width of 342 this leaves a gap of 16
                // between them.
                for (var i = 0; i < 2; i++)
                    MiniGameGridWidget.On(tiles.Put("Round", 25 + i * 358, 160, 342, 212));
                // Tests scaling: this tile grows around its centre.
                MiniGameGridWidget.On(tiles.Put("Round", 204, 740, 342, 212));
                return tiles;
            }
        );
        // The code below relies on finding the tiles in the order in which they were added: index
        // 2 is the lower one, which gets the larger size and the play button.
        var rounds = ScreenStage.Scope.Instantiate("exhibit/tiles", page)!.FindChildren<MiniGameGridWidget>();
        for (var i = 0; i < 3; i++)
            rounds[i].MiniGameKey = Games[i];
        rounds[0].ShowMiniGameScore(8730);
        rounds[2].Stand(MiniGameGridWidget.NextSize);
        rounds[2].ShowPlayButton(_ => { });
    }

    [Exhibit("discovery/genre", After = 2)]
    private static void Genre(Node page)
    {
        Stage(12);
        Templates.Register(
            "exhibit/genre",
            () =>
            {
                var list = new Node("Genre");
                list.Ground();
                // Starts 24 below the top and is 24 shorter than the screen, so its lower edge
                // stays on the screen's edge.
                MinigameSeeAllWidget.On(list.Put("List", 0, 24, Look.Width, Look.Height - 24));
                return list;
            }
        );
        var genre = Json.Read<MinigameGenre>(
            """{ "tag": "quick", "displayName": "Numbers", "iconUrl": "genre-numbers.png", "filters": [{ "tag": "a", "displayName": "All" }, { "tag": "b", "displayName": "Short" }] }"""
        )!;
        // The key is that of a list in Stage's answer, the one with eight games. Title, icon and
        // the two filters come from the genre instead.
        ScreenStage
            .Scope.Instantiate("exhibit/genre", page)!
            .FindChild<MinigameSeeAllWidget>()!
            .Setup(new() { key = "quick", listType = MinigameSurfacingListType.Remote }, (_, _) => { }, genre);
    }

    /// <summary>
    /// Its list is in the answer but has no games, so this is a successful reply with nothing in
    /// it.
    /// </summary>
    [Exhibit("discovery/empty", After = 2)]
    private static void Empty(Node page) => SeeAll(12, "g_memory", "Memory");

    /// <summary>
    /// Stage refuses requests that contain this key, so the list never arrives.
    /// </summary>
    [Exhibit("discovery/failed", After = 2)]
    private static void Failed(Node page) => SeeAll(12, "g_numbers", "Numbers");
}
