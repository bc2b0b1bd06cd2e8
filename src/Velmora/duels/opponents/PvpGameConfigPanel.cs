/*
 * Offers opponents for the game in MiniGameKey, in four grids: best matches from the server,
 * favorites, recent opponents and recently viewed players. OnShow fills the last three and calls
 * ShowGame, which paints the game and asks for the best matches; a new key on a visible page calls
 * ShowGame again. Taps, "Surprise me" and the search popup all end in Player_OnClick, which opens
 * either the start popup or the notice about a running duel. The arrays of players are kept beside
 * the grids so that the random choice can draw from them.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Asks for an opponent after the player has picked a game.</summary>
[Screen("PVP")]
public sealed class PvpGameConfigPanel : AppPanel
{
    /// <summary>
    /// Eight players fill two rows of four, or three rows of three with the last one short.
    /// </summary>
    private const int BestMatches = 8,
        MaxViewed = 8;
    private const float SkyHeight = 330;

    [Inject]
    private readonly SmartMatchService _smartMatchService = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    private readonly Latest _latest;
    private Scenery _sky = null!;
    private GamePicture _icon = null!;
    private Label _title = null!,
        _bestScore = null!;
    private PlayerGrid playersGrid = null!,
        _favoritesGrid = null!,
        _recentOpponentGrid = null!,
        _recentlyViewedGrid = null!;
    private ScrollView scrollV = null!;
    /// <summary>
    /// The pool for "Surprise me". Recently viewed players are shown in their grid but not drawn
    /// from.
    /// </summary>
    private IPlayer[] _bestMatches = [],
        _favorites = [],
        _recentOpponents = [];
    /// <summary>
    /// The latest tap. Player_OnClick compares it after its await to see whether the answer is
    /// still wanted.
    /// </summary>
    private IPlayer? _processingClickedPlayer;
    private string? _minigameKey;

    public PvpGameConfigPanel() => _latest = new(this);

    public override string AnalyticsName => "PvpGameConfigPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    /// <summary>Set by the opener right after opening the page.</summary>
    public string? MiniGameKey
    {
        get => _minigameKey;
        set
        {
            // Setting the same game again keeps the loaded matches instead of asking the server
            // once more.
            if (_minigameKey == value)
                return;
            _minigameKey = value;
            // A hidden page just stores the key, and OnShow paints it later. If the page was shown
            // before the key arrived, ShowGame had returned early, and this call makes up for it.
            if (ActiveAndEnabled)
                ShowGame();
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        // Subscribed for the page's whole life. The handlers return while it is hidden, and OnShow
        // reads both lists afresh, so changes missed meanwhile still appear.
        _social.OnFavoritesUpdated += ShowFavorites;
        _social.OnRecentlyViewedUpdated += ShowRecentlyViewed;
    }

    protected override void OnDestroy()
    {
        _social.OnFavoritesUpdated -= ShowFavorites;
        _social.OnRecentlyViewedUpdated -= ShowRecentlyViewed;
        base.OnDestroy();
    }

    private void ShowFavorites()
    {
        if (!ActiveAndEnabled)
            return;
        _favorites = [.. _playerManager.Get(_social.playerFavorites)];
        _favoritesGrid.RefreshPlayerGrid(_favorites, Player_OnClick);
    }

    private void ShowRecentlyViewed()
    {
        if (!ActiveAndEnabled)
            return;
        // The list is cut before the lookup, so at most 8 ids are resolved.
        var players = _playerManager.Get(_social.playerRecentlyViewed.Take(MaxViewed));
        _recentlyViewedGrid.RefreshPlayerGrid([.. players], Player_OnClick);
    }

    protected override void OnShow()
    {
        _recentOpponents = [.. _playerManager.Get(_pingPongManager.RecentOpponentIds)];
        ShowFavorites();
        ShowRecentlyViewed();
        _recentOpponentGrid.RefreshPlayerGrid(_recentOpponents, Player_OnClick);
        scrollV.Offset = default;
        ShowGame();
    }

    public override void OnClose()
    {
        // A duel request may still be pending; clearing the tap keeps its answer from opening a
        // popup after the page was closed.
        _processingClickedPlayer = null;
        base.OnClose();
    }

    private async void ShowGame()
    {
        if (_minigameKey is not { } key)
            return;
        // A later ShowGame makes this token stale, so slow details of the previous game can't
        // replace the title and picture of the new one.
        var token = _latest.Begin();
        var best = _localUser.GetPlayerMinigameInfo(key)?.bestScore ?? 0;
        // Hides the whole plate, trophy included, when there is no score or it is 0. The label
        // therefore has to stay a direct child of the plate.
        _bestScore.Node.Parent!.On = best > 0;
        _bestScore.Text = "Best " + VelmoraPrefs.FormatScoreForDisplay(best);
        // During the guided start smaller faces leave room for the text below them.
        playersGrid.ColumnsAlone = _localUser.startNewMatch ? 4 : 3;
        // ColumnsAlone must be set before this call, because Ask lays out the grid with it. The
        // result isn't awaited, so players and game details load side by side.
        playersGrid.Ask(() => FindBestMatches(key), Player_OnClick);
        if (await _miniGameManager.GetMinigameDetails(key) is not { } details || token.Stale)
            return;
        _title.Text = details.ShownTitle;
        _sky.Tone = details.background;
        _icon.Art = MinigameArt.Icon(details, _config);
        Node.ApplyContext(MiniGameContext.SelectOpponent, details);
    }

    private async Task<IPlayer[]?> FindBestMatches(string key)
    {
        var players = await _smartMatchService.FindOpponents(key, BestMatches);
        // The key may have changed during the request, and matches for the old game must not enter
        // the random pool. A failed request leaves the pool without best matches, while null still
        // goes back to the grid as its sign of failure.
        if (key == _minigameKey)
            _bestMatches = players ?? [];
        return players;
    }

    public async void Player_OnClick(IPlayer player)
    {
        if (!ActiveAndEnabled || _minigameKey is not { } key)
            return;
        _processingClickedPlayer = player;
        var source = PingPongCreateRelationshipPlacement.GameFirstSuggestions;
        // The first check uses what is known now. When it fails, the duel is requested and the
        // check repeated below: if no duel comes back, or the player can be challenged by then,
        // the start popup opens as usual, but with the BrowsePlayersPlay source.
        if (!_pingPongManager.CanChallenge(player))
        {
            source = PingPongCreateRelationshipPlacement.BrowsePlayersPlay;
            var duel = await _pingPongManager.RequestPlayerRelationship(player);
            // The player has tapped another face or left the page.
            if (_processingClickedPlayer != player)
                return;
            if (duel != null && !_pingPongManager.CanChallenge(player))
            {
                _displayManager.OpenPopup<ExistingRelationshipPopup>().Show(duel);
                return;
            }
        }
        _signalBus.Fire<LocalPlayerClickedPvpRandomPlaySignal>();
        _signalBus.Fire(new PingPongUpdateSourceSignal { PlacementId = source });
        _displayManager.OpenPopup<PvpStartGameToastPopup>().SetOpponentAndGame(player, key);
    }

    private void OnClick_RandomOpponent()
    {
        // A player in several lists counts once and so has the same chance as the others: 8
        // matches and 3 favorites, one of them shared, give 10 candidates. With no candidates the
        // button does nothing.
        var all = _bestMatches.Concat(_favorites).Concat(_recentOpponents).Distinct().ToArray();
        if (all.Length > 0)
            Player_OnClick(all[Random.Shared.Next(all.Length)]);
    }

    private void OnClick_SearchForPlayer() => _displayManager.OpenPopup<FindPlayerByIdPopup>().NotifyOnPlayerFound(Player_OnClick);

    [Template]
    private static Node Build()
    {
        var page = new Node("PvpGameConfigPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<PvpGameConfigPanel>();
        const float top = 400;
        // The list starts below the two large buttons, which end at 300 + 88 = 388.
        var window = page.Put("Window", 0, top, Look.Width, Look.Height - top);
        var column = PlayerGrid.Page(window);
        panel.scrollV = window.Get<ScrollView>()!;
        // Must be added before the other grids: PlayerGrid enlarges the first grid of the page
        // when the rest are empty.
        panel.playersGrid = PlayerGrid.On(column, "Best matches", asks: true);
        panel._favoritesGrid = PlayerGrid.On(column, "Favorites");
        panel._recentOpponentGrid = PlayerGrid.On(column, "Recent opponents");
        panel._recentlyViewedGrid = PlayerGrid.On(column, "Recently viewed");

        var sky = page.Put("Sky", 0, 0, Look.Width, SkyHeight);
        sky.Add<Mask>();
        panel._sky = (Scenery)sky.Fill("Evening").Add(new Scenery { Raised = 0.04f });
        // Darken the background, as the title would be unreadable on bright games.
        sky.Fill("Veil").AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.2f) }).Hits = false;
        var tile = page.Put("Game", 500, 50, 210, 210);
        tile.Angle = -4;
        panel._icon = GamePicture.On(tile, "");
        panel._title = page.Text("", TextStyle.Hero, 32, 112, 456, 88).Shrink(40);
        var best = page.Put("Best", 32, 208, 236, 48);
        best.AddBox(Styles.Capsule);
        best.Sign(MaterialIconKind.Trophy, Look.Gold, 14, 9, 30);
        panel._bestScore = best.Text("", TextStyle.Strong.At(22), 54, 0, 178, 48).OneLine();
        var surprise = page.AddButton("Surprise me", ButtonKind.Primary, 25, 300, 436, 88, MaterialIconKind.ShuffleVariant);
        surprise.Clicked += panel.OnClick_RandomOpponent;
        page.AddButton("Search", ButtonKind.Secondary, 477, 300, 248, 88, MaterialIconKind.Magnify).Clicked +=
            panel.OnClick_SearchForPlayer;
        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24).Clicked += () => panel._displayManager.Pop();
        FTUE_OpponentChoice.On(page, surprise, panel.playersGrid.Node);
        return page;
    }
}
