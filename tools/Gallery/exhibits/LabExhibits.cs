/*
 * Opens the Game Lab's pages and popups against a scripted server and an invented player. Open
 * prepares the stage, Home puts the main page on it, and Over opens a popup above that page a
 * second later. Steps that need a page or popup to exist are chained with App.Timers, so their
 * delays must keep their order. The player's games come from Own: Games writes them as JSON for
 * the server's reply, and Game reads the same JSON back for popups that want one game.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The Game Lab outside the editors, for a player with games in every state.</summary>
internal static class LabExhibits
{
    /// <summary>The robots that made the games which new players find.</summary>
    internal const string Robots = """
        { "id": "b07000000000000000000003", "displayName": "Gizmo", "photoUrl": "profileStockPhotos/Robot_Avatar_1002" },
        { "id": "b07000000000000000000004", "displayName": "Rusty", "photoUrl": "profileStockPhotos/Robot_Avatar_1003" },
        { "id": "b07000000000000000000005", "displayName": "Tock", "photoUrl": "profileStockPhotos/Robot_Avatar_1004" },
        { "id": "b07000000000000000000006", "displayName": "Widget", "photoUrl": "profileStockPhotos/Robot_Avatar_1005" },
        { "id": "b07000000000000000000007", "displayName": "Sprocket", "photoUrl": "profileStockPhotos/Robot_Avatar_1006" },
        { "id": "b07000000000000000000009", "displayName": "Dynamo", "photoUrl": "profileStockPhotos/Robot_Avatar_1008" }
        """;

    /// <summary>
    /// Robots is a list of objects without brackets, so it can be joined with other people here.
    /// Tariq's id, p1, is the creator of the hidden game in Gone.
    /// </summary>
    private const string People = $$"""
        [{{Robots}}, { "id": "p1", "displayName": "Tariq", "photoUrl": "avatars/tariq" }]
        """;

    /// <summary>
    /// The order matters: a game's index becomes its key, as in "own2", and exhibits pick games by
    /// it. Index 0 is published, 1 is only saved, and 2 is published with a remix history. Taking
    /// the first 1 or 4 entries must also give a sensible page. History is pasted as JSON items
    /// between brackets, so its entries carry their own quotes.
    /// </summary>
    private static readonly (string Title, string Icon, string State, string History)[] Own =
    [
        ("Up, Up, Balloon!", "up-up-balloon", "Published", ""),
        ("Castle Garden", "brickbreaker-castle", "Saved", ""),
        (
            "Night Visitor 2",
            "brickbreaker-visitor",
            "Published",
            """ "brickbreaker-castle", "gone", "brickbreaker-duck", "brickbreaker-visitor" """
        ),
        ("Duck Pond", "brickbreaker-duck", "Complete", ""),
        ("Berry Wall", "brickbreaker-strawberry", "Saved", ""),
        ("Night Loop", "racing-loops", "Published", ""),
        ("Pop Garden", "bubbleshooter-garden", "Saved", ""),
        ("Turtle Run", "skiing-slalom", "Saved", ""),
    ];

    /// <summary>
    /// Writes the first games as JSON objects joined by commas, without the surrounding brackets,
    /// which each caller adds. A count of 0 therefore gives an empty list. The day of the change is
    /// 9 - i behind a fixed zero, so it falls from 09 for the first game to 02 for the eighth and
    /// each game is older than the one before. A tenth entry would get day 00, which is no valid
    /// date.
    /// </summary>
    private static string Games(int count) =>
        string.Join(
            ",",
            Own.Take(count)
                .Select(
                    (game, i) =>
                        $$"""
                        { "key": "own{{i}}", "assetId": "brickbreaker", "status": "released", "title": "{{game.Title}}", "iconUrl": "{{game.Icon}}.png", "cellColor": "9C74E8",
                          "description": "Pop the stripes, save the basket for last.", "state": "{{game.State}}", "creatorId": "{{StandIns.PlayerId}}", "isRemixable": true,
                          "modified": "2026-12-0{{9
                            - i}}T10:00:00Z", "created": "2026-12-01T10:00:00Z", "remixHistory": [{{game.History}}], "gameConfigs": { "Easy": "{}" } }
                        """
                )
        );

    /// <summary>
    /// The hidden ancestor that the history of "own2" names by the key "gone". Its creator is p1,
    /// not the player.
    /// </summary>
    private const string Gone = """
        { "key": "gone", "assetId": "brickbreaker", "status": "released", "title": "Gone", "state": "Hidden", "creatorId": "p1" }
        """;

    /// <summary>
    /// Prepares a stage on which no page is open yet. The number of games decides what the server
    /// returns as the player's own, and intro decides whether the introduction still counts as new.
    /// </summary>
    private static DisplayManager Open(int games = 8, bool intro = false)
    {
        // Starts with empty preferences, so nothing carries over from an earlier exhibit. Without
        // intro, the first-time check is then called just to use it up. Its result is dropped, and
        // the page no longer finds the introduction unseen.
        VelmoraPrefs.Store = new MemoryPreferences();
        if (!intro)
            VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        return ScreenStage.Open(bindings =>
        {
            // Tells requests apart by their text. One that mentions GameLabRequest gets the
            // player's own games. Any other gets one combined reply with the profiles, the hidden
            // game and the list of games to remix.
            ScreenStage.Server.Answer = request =>
                request.JSON.Contains("GameLabRequest")
                    ? $$"""{ "scriptData": { "miniGameList": [{{Games(games)}}] } }"""
                    : $$"""
                        { "scriptData": { "profiles": {{People}}, "miniGameList": [{{Gone}}], "SurfacingLists": [{ "key": "Remix", "more": false,
                          "minigameKeys": ["jigsawpuzzle-treehouse", "brickbreaker-duck", "racing-night", "jigsawpuzzle-lights", "skiing-forest"] }] } }
                        """;
            ScreenStage.Player.Ready().basicMinigameStats = new() { allTime = new() { roundCount = 40 } };
            bindings.Instance<IConfigLoader>(new StandInRecords().With(() => VersionedMiniGameList.Shipped).With(Templates));
        });
    }

    internal static List<GameLabTemplate> Templates() => EconomyExhibits.Shipped<List<GameLabTemplate>>("gamelab");

    /// <summary>
    /// Reads from all eight games, however many the page behind shows, so i must be from 0 to 7.
    /// </summary>
    private static MinigameDetails Game(int i) => Json.ReadWhatFits<List<MinigameDetails>>($"[{Games(8)}]")![i];

    /// <summary>Opens the popup over the Game Lab's main page, one second after the page.</summary>
    private static void Over<T>(Action<T>? setup = null, int games = 8)
        where T : Popup
    {
        var screens = Home(games);
        // The caller returns before the popup exists. Anything done to the popup therefore belongs
        // in setup, which runs right after it opens.
        App.Timers.After(
            1,
            () =>
            {
                var popup = screens.OpenPopup<T>();
                setup?.Invoke(popup);
            }
        );
    }

    /// <summary>
    /// The exhibit of the same name takes a node, so a call without arguments, or with games or
    /// intro, ends up here.
    /// </summary>
    private static DisplayManager Home(int games = 8, bool intro = false)
    {
        var screens = Open(games, intro);
        screens.SetRootPanelGeneric<GameLabCreatePanel>(animate: false);
        return screens;
    }

    [Exhibit("lab/home", After = 2, Of = typeof(GameLabCreatePanel))]
    private static void Home(Node page) => Home();

    [Exhibit("lab/home-none", After = 3)]
    private static void NoGame(Node page)
    {
        var screens = Home(games: 0);
        // A player without games is asked at once to make one. Close that popup.
        App.Timers.After(1.5, () => screens.CurrentPopup?.Close());
    }

    [Exhibit("lab/published-none", After = 4)]
    private static void NonePublished(Node page)
    {
        var screens = Home(games: 0);
        // The popup is closed at 1.5 seconds and the tab switched at 2, so the switch happens on a
        // page that is no longer covered. The question mark allows for no popup being open.
        App.Timers.After(1.5, () => screens.CurrentPopup?.Close());
        App.Timers.After(2, () => ((Component)screens.CurrentPanel!).Node.FindChildren<Toggle>()[1].IsOn = true);
    }

    [Exhibit("lab/home-first", After = 2)]
    private static void FirstGame(Node page) => Home(games: 1);

    [Exhibit("lab/home-some", After = 2)]
    private static void SomeGames(Node page) => Home(games: 4);

    [Exhibit("lab/published", After = 3)]
    private static void Published(Node page) => ShowPublished(Home());

    [Exhibit("lab/published-first", After = 3)]
    private static void FirstPublished(Node page) => ShowPublished(Home(games: 1));

    private static void ShowPublished(DisplayManager screens)
    {
        // The second toggle on the page, index 1, selects the published games. It is looked up
        // after a second, when the page has had time to build.
        App.Timers.After(1, () => ((Component)screens.CurrentPanel!).Node.FindChildren<Toggle>()[1].IsOn = true);
    }

    /// <summary>
    /// Opens no popup itself. With the first-time check left unspent, the page is to show the
    /// introduction.
    /// </summary>
    [Exhibit("lab/intro", After = 2, Of = typeof(GameLabIntroPopup))]
    private static void Intro(Node page) => Home(games: 0, intro: true);

    /// <summary>
    /// Turns the introduction's pages one at a time, half a second apart. Three pages means turns
    /// at 1, 1.5 and 2 seconds, which must all happen before the exhibit's After time. The cast
    /// throws if another popup is on top by then.
    /// </summary>
    private static void IntroPage(int pages)
    {
        var screens = Home(games: 0, intro: true);
        for (var i = 0; i < pages; i++)
            App.Timers.After(1 + i * 0.5, () => ((GameLabIntroPopup)screens.CurrentPopup!).GoToNextPage());
    }

    [Exhibit("lab/intro-color", After = 3)]
    private static void Intro2(Node page) => IntroPage(1);

    [Exhibit("lab/intro-publish", After = 3)]
    private static void Intro3(Node page) => IntroPage(2);

    [Exhibit("lab/intro-remix", After = 3.5)]
    private static void Intro4(Node page) => IntroPage(3);

    [Exhibit("lab/create", After = 3, Of = typeof(CreateGamePopup))]
    private static void Create(Node page) => Over<CreateGamePopup>();

    [Exhibit("lab/create-themes", After = 3)]
    private static void Themes(Node page) =>
        Over<CreateGamePopup>(popup =>
            App.Timers.After(
                0.5,
                () =>
                {
                    // Runs half a second after the popup opens, so 1.5 seconds after the page. The
                    // themes group is shown before its list is set up, and the callback does
                    // nothing because no theme gets picked.
                    popup.ShowThemesGroup(Templates()[0]);
                    popup.Themes.Setup("brickbreaker", "Create Game", _ => { });
                }
            )
        );

    [Exhibit("lab/apply-theme", After = 3, Of = typeof(SelectThemePopup))]
    private static void Apply(Node page) => Over<SelectThemePopup>(popup => popup.Setup("brickbreaker", "Apply Theme", _ => { }));

    /// <summary>
    /// Game 1 is only saved. The next exhibit uses game 2, which is published, to show the same
    /// popup in its other state.
    /// </summary>
    [Exhibit("lab/own-game", After = 3, Of = typeof(CustomGamePopup))]
    private static void OwnGame(Node page) => Over<CustomGamePopup>(popup => popup.Setup(Game(1)));

    [Exhibit("lab/own-published", After = 3)]
    private static void OwnPublished(Node page) => Over<CustomGamePopup>(popup => popup.Setup(Game(2)));

    [Exhibit("lab/tips", After = 3, Of = typeof(TipsAndTricksPopup))]
    private static void Tips(Node page) => Over<TipsAndTricksPopup>(popup => popup.CustomGameDetails = Game(1));

    /// <summary>
    /// Plays the introduction's own pages, so the film follows any change made to them.
    /// </summary>
    [Exhibit("lab/film", After = 3, Of = typeof(VideoPlayerPopup))]
    private static void Film(Node page) =>
        Over<VideoPlayerPopup>(popup => popup.Setup(new("", "", GameLabIntroPopup.Pages), autoPlay: true));

    [Exhibit("lab/details", After = 3, Of = typeof(UpdatePublishedGamePopup))]
    private static void Details(Node page) => Over<UpdatePublishedGamePopup>(popup => popup.Setup(Game(0)));

    [Exhibit("lab/open", After = 3, Of = typeof(PublishGameSuccessPopup))]
    private static void Success(Node page) => Over<PublishGameSuccessPopup>(popup => popup.Setup(Game(0)));

    [Exhibit("lab/remix", After = 3, Of = typeof(RemixOrDuplicateToastPopup))]
    private static void Remix(Node page) =>
        Over<RemixOrDuplicateToastPopup>(popup => popup.Setup(StockGames.Get("brickbreaker-duck"), null));

    /// <summary>
    /// Uses "own2" because it is the game in Own with a history, including one ancestor that is
    /// hidden.
    /// </summary>
    [Exhibit("lab/remix-history", After = 3, Of = typeof(RemixHistoryToastPopup))]
    private static void History(Node page) => Over<RemixHistoryToastPopup>(popup => popup.Setup("own2", null));

    /// <summary>
    /// Makes the details panel the root directly, with no main page behind it. The key belongs to
    /// the player's own game, while the next exhibit opens a stock game from the Lab.
    /// </summary>
    [Exhibit("lab/page", After = 3)]
    private static void GamePage(Node page) =>
        Open().SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup("own2", MiniGameContext.Discover);

    [Exhibit("lab/page-remixable", After = 3)]
    private static void RemixablePage(Node page) =>
        Open().SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup("brickbreaker-duck", MiniGameContext.Lab);

    [Exhibit("lab/inspired", After = 3, Of = typeof(RemixableGamesListPanel))]
    private static void Inspired(Node page) => Open().SetRootPanelGeneric<RemixableGamesListPanel>(animate: false).ShowRemixableList(null);

    [Exhibit("lab/locked", After = 3, Of = typeof(GameLabSplashPopup))]
    private static void Locked(Node page) => Over<GameLabSplashPopup>();

    [Exhibit("lab/save-changes", After = 3, Of = typeof(SaveChangesPopup))]
    private static void SaveChanges(Node page) => Over<SaveChangesPopup>();

    [Exhibit("lab/unsaved", After = 3, Of = typeof(UnsavedLevelPopup))]
    private static void Unsaved(Node page)
    {
        var screens = Home();
        // The scope belongs to the stage that Home has just opened, so Home must come first. The
        // level has to be kept before the timer fires, because the popup is then requested through
        // the panel's conditional route rather than opened outright.
        ScreenStage.Scope.Get<UnsavedLevel>().Keep(Game(1));
        App.Timers.After(1, () => ((BasePanel)screens.CurrentPanel!).ShowConditionalPopup<UnsavedLevelPopup>());
    }

    [Exhibit("lab/private", After = 3, Of = typeof(PrivateGameLabGamePopup))]
    private static void Private(Node page) => Over<PrivateGameLabGamePopup>(popup => popup.Setup(Game(1)));

    [Exhibit("lab/alert", After = 3, Of = typeof(GameLabAlertPopup))]
    private static void Alert(Node page) =>
        Over<GameLabAlertPopup>(popup =>
            popup.Init(
                "You have made changes to your game.\n\n<b>Play</b> & <b>Save</b> your game to enable Publishing.",
                "Play & Save",
                "Cancel",
                null
            )
        );
}
