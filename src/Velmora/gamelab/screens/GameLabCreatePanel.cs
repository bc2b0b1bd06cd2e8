/*
 * Fills the Game Lab page from two sources: games already known to the manager, and a fresh list
 * that is requested from the server after a short delay. OnShow, the list update signal and a
 * change of tab lead to SetGridContent, whose answer goes to ShowGames. ShowGames filters by the
 * chosen tab, fills the list and sets _nothingMade, which the popups and the celebration read
 * afterwards. Build creates the nodes and wires the handlers, so the fields it sets are ready
 * before the page is shown.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The main page of the Game Lab: the player's own games, a button for a new one, and examples by others.</summary>
[Screen("GameLab")]
public sealed class GameLabCreatePanel : AppPanel
{
    private const double RefreshDelay = 0.25;
    private const float TabsTop = 448,
        ListTop = 524,
        ShowcaseSide = 110;

    private const int ShowcaseGames = 5;

    /// <summary>Tag of catalogue games that are shown as examples.</summary>
    private const string Mark = "showcase";

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    /// <summary>
    /// Build fills each slot once. OnShow then changes just the keys, so both must use the same
    /// count.
    /// </summary>
    private readonly MiniGameWidget[] _miniGameDisplayWidgets = new MiniGameWidget[ShowcaseGames];
    private FromServer _answer = null!;
    private GameLabGameList _gameList = null!;
    private Toggle _togglePublished = null!;
    /// <summary>
    /// Its On state doubles as a flag: it tells whether the last ShowGames found no game of the
    /// player's own while the first tab was chosen.
    /// </summary>
    private Node _nothingMade = null!;
    /// <summary>
    /// The load that is waiting for its delay, or the last one that ran. Null until the first call
    /// of SetGridContent.
    /// </summary>
    private IDisposable? _gridTimer;

    public override string AnalyticsName => "GameLabCreatePanel";
    public override bool wantsTopBar => false;
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.GAMELAB;

    protected override void OnShow()
    {
        _signalBus.Subscribe<MinigameListUpdateSignal>(SetGridContent).In(UntilHidden);
        _gameList.ScrollRect!.Position = new(0, 1);
        var showcase = _miniGameManager
            .MinigameDetails.Where(game => game.genreTags.Contains(Mark) && _miniGameManager.IsMiniGameAvailableLocally(game.key))
            .ToList();
        // Slots without a game get a null key. With three examples, slots 3 and 4 are null, and
        // their tap handlers do nothing.
        for (var i = 0; i < ShowcaseGames; i++)
            _miniGameDisplayWidgets[i].MiniGameKey = showcase.ElementAtOrDefault(i)?.key;
        // Show the known games at once. The current ones from the server follow.
        if (_gameLabManager.initComplete)
            ShowGames(_gameLabManager.PlayerGames);
        SetGridContent();
    }

    public override void PresentOverlaysAndPopups()
    {
        base.PresentOverlaysAndPopups();
        // The page is shown for only a moment when an editor opens from elsewhere.
        if (_displayManager.CurrentPanel != this)
            return;
        // Don't ask a player who has just chosen to finish the level later. Without any other game, do ask: otherwise the player would be
        // invited to make a first one.
        if (!isOpenedFromBack || _nothingMade.On)
            ShowConditionalPopup<UnsavedLevelPopup>();
        // The popup needs its pages before it can draw, because its Refresh reads the current page
        // from them.
        ShowConditionalPopup<GameLabIntroPopup>(intro => intro.Setup(GameLabIntroPopup.Pages));
    }

    /// <summary>Loads the games after a short delay. Several calls within it load them only once.</summary>
    private void SetGridContent()
    {
        // Each call restarts the delay. Calls at 0, 0.1 and 0.2 seconds lead to one request at
        // 0.45 seconds. This stops a waiting timer, not a request that has already been sent.
        _gridTimer?.Dispose();
        _gridTimer = App
            .Timers.After(
                RefreshDelay,
                () =>
                    _answer.Ask(
                        _gameLabManager.GetPlayerGames,
                        games =>
                        {
                            // Must run before the check below, because it updates _nothingMade
                            // from the new games.
                            ShowGames(games);
                            // A player without games comes here to make one.
                            if (_nothingMade.On)
                                Celebrate(ShowCreateGamePopup);
                        }
                    )
            )
            .In(UntilHidden);
    }

    /// <summary>
    /// Used for both the known games and the server's answer. It reads the tab when it runs, so an
    /// answer that arrives after a change of tab is filtered for the tab chosen by then.
    /// </summary>
    private void ShowGames(List<MinigameDetails> all)
    {
        // Games in the Modified state are left out here, so they count neither for the list nor
        // for _nothingMade. The newest change comes first.
        var games = all.Where(game => game.state != MinigameState.Modified).OrderByDescending(game => game.modified).ToList();
        var published = _togglePublished.IsOn;
        // Set this before Init, which reads it to choose the layout.
        _gameList.ShowAddButton = !published;
        _gameList.Init(published ? games.Where(game => game.state == MinigameState.Published) : games, MinigameSelected);
        // The list of all games is never empty, because it contains the button for a new game.
        _answer.Arrived(any: !published || _gameList.Data is { Count: > 0 });
        // Counts the games before the filter for published ones. A player with two unpublished
        // games therefore gets the list's own empty message on the second tab, and no invitation
        // to make a first game.
        _nothingMade.On = games.Count == 0 && !published;
    }

    /// <summary>
    /// Called by the buttons for a new game and after the celebration. The server's answer can
    /// arrive when another panel is already in front, so the current panel is checked first.
    /// </summary>
    private void ShowCreateGamePopup()
    {
        if (_displayManager.CurrentPanel != this)
            return;
        _signalBus.Fire(new GameLabCreateSourceSignal { trackSource = GameLabCreateStartLocation.GameLabCreatePanel });
        _displayManager.OpenPopup<CreateGamePopup>();
    }

    private void ShowRemixableGames() => _displayManager.PushGeneric<RemixableGamesListPanel>().ShowRemixableList(null);

    /// <summary>
    /// A published game opens its details page, as the examples do. A game in another state opens
    /// the popup for the player's own games.
    /// </summary>
    private void MinigameSelected(MinigameDetails game)
    {
        if (game.state == MinigameState.Published)
            ShowDetails(game.key);
        else
            _displayManager.OpenPopup<CustomGamePopup>().Setup(game);
    }

    private void ShowDetails(string key)
    {
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "GameLab" });
        _displayManager.PushGeneric<GameDetailsPanel>().Setup(key, MiniGameContext.Discover);
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("GameLab");
        var panel = page.Add<GameLabCreatePanel>();
        panel._chrome = page.Add<OpacityGroup>();
        page.Ground(view: FarView.Slide);

        var tabs = page.AddTabs(
            Look.Margin,
            TabsTop,
            Look.Content,
            ("My games", MaterialIconKind.Pencil),
            ("Published", MaterialIconKind.Storefront)
        );
        // Index 1 is the second tab passed to AddTabs above. If the order of the tabs changes,
        // this index must change too.
        panel._togglePublished = tabs.Members[1];
        foreach (var tab in tabs.Members)
        {
            tab.Changed += on =>
            {
                // The tab that turns off needs no load of its own.
                if (on)
                    panel.SetGridContent();
            };
        }
        panel._answer = FromServer.On(
            page.Put("Games", 0, ListTop, Look.Width, Look.Height - Look.NavHeight - ListTop),
            "helpers/red-panda-pointing-right",
            "No stall is open yet",
            "Play your game to the end, save it and publish it.",
            rowHeight: GameLabGameListItem.Height,
            columns: 3
        );
        panel._gameList = GameLabGameList.On(panel._answer.Content, panel.ShowCreateGamePopup);
        // Below the button for a new game.
        panel._nothingMade = panel._answer.Content.Put("NothingYet", 0, 220, Look.Width, 420);
        panel._nothingMade.AddEmpty("helpers/robot-greeting", "Your first stall", "Pick a kind of game and make it yours.");
        panel._nothingMade.On = false;

        var hero = page.Put("Showcase", Look.Margin, 138, Look.Content, 282);
        hero.AddBox(Styles.Tile(Pair.GameLab, 40) with { Shadow = Styles.CardShadow });
        var light = hero.Fill("Light");
        light.Add<Mask>().Corner = 40;
        light.Fill("Rays").Add<TentRays>().Strength = 0.1f;
        hero.Text("Made by players", TextStyle.Title.At(44), 30, 24, 360, 56).Tone(Look.Ink).Shrink(30).OneLine();
        hero.AddButton("Get inspired", ButtonKind.OnBright, 418, 20, 256, 72, MaterialIconKind.ShuffleVariant).Clicked +=
            panel.ShowRemixableGames;
        for (var i = 0; i < ShowcaseGames; i++)
        {
            var tile = hero.Put("Game", 32 + i * 131, 128, ShowcaseSide, ShowcaseSide);
            tile.Add<TapArea>();
            // Declared inside the loop, so each tap handler keeps its own widget. The key is read
            // at the tap, and so follows what OnShow last assigned.
            var game = panel._miniGameDisplayWidgets[i] = MiniGameWidget.On<MiniGameWidget>(
                tile.Put("Tile", 0, 0, ShowcaseSide, ShowcaseSide),
                ShowcaseSide,
                words: false
            );
            tile.Add<ClickReaction>().Clicked += () =>
            {
                if (game.MiniGameKey is { } key)
                    panel.ShowDetails(key);
            };
        }

        var roof = page.Put("Roof", 0, 0, Look.Width, Look.RoofHeight);
        roof.Add<Roof>();
        roof.Text("Game Lab", TextStyle.Title, Look.Margin, 14, 400, 64);
        return page;
    }
}
