/*
 * Lists possible opponents before a game is chosen: best matches from the server, favorites and
 * recent opponents. OnShow fills the three grids and follows changes of the favorites until
 * OnHide. A tap on a face and a hit in the search popup both go to Player_OnClick, which opens the
 * player's profile instead of starting a duel here.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Lets the player choose an opponent first, then the game.</summary>
[Screen("Other")]
public sealed class SelectOpponentPanel : AppPanel
{
    /// <summary>
    /// Alone on the page, nine players in two columns take (9 + 2 - 1) / 2 = 5 rows; in four
    /// columns they take 3.
    /// </summary>
    private const int BestMatches = 9;

    [Inject]
    private readonly SmartMatchService _smartMatchService = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    private PlayerGrid _bestMatchesGrid = null!,
        _favoritesGrid = null!,
        _recentOpponentGrid = null!;
    private RaisedButton _searchButton = null!,
        _inviteButton = null!;

    public override string AnalyticsName => "SelectOpponentPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnShow()
    {
        _bestMatchesGrid.Ask(FindBestMatches, Player_OnClick);
        ShowFavorites();
        _recentOpponentGrid.RefreshPlayerGrid([.. _playerManager.Get(_pingPongManager.RecentOpponentIds)], Player_OnClick);
        // Paired with the removal in OnHide. Without that, each new showing would add one more
        // handler, and a hidden page would keep filling its grid.
        _social.OnFavoritesUpdated += ShowFavorites;
    }

    protected override void OnHide()
    {
        _social.OnFavoritesUpdated -= ShowFavorites;
        base.OnHide();
    }

    private void ShowFavorites() => _favoritesGrid.RefreshPlayerGrid([.. _playerManager.Get(_social.playerFavorites)], Player_OnClick);

    private async Task<IPlayer[]?> FindBestMatches()
    {
        // Search and invite are hidden while the request runs. They come back for a null answer
        // too, so the player still has a way on when the request failed.
        _searchButton.Node.On = _inviteButton.Node.On = false;
        var players = await _smartMatchService.FindOpponents(BestMatches);
        _searchButton.Node.On = _inviteButton.Node.On = true;
        return players;
    }

    // Opens the profile, also of robots. Its "Play" button leads to the games.
    private void Player_OnClick(IPlayer player) => _displayManager.OpenPopup<PlayerProfilePopup>().Player = player;

    [Template]
    private static Node Build()
    {
        var page = new Node("SelectOpponentPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<SelectOpponentPanel>();
        page.AddPageHead("New duel", "Whom do you challenge?").Clicked += () => panel._displayManager.Pop();
        panel._inviteButton = page.AddIconButton(MaterialIconKind.AccountPlus, ButtonKind.Secondary, 565, 24);
        panel._inviteButton.Clicked += () => panel._displayManager.OpenPopup<InviteFriendsPopup>();
        panel._searchButton = page.AddIconButton(MaterialIconKind.Magnify, ButtonKind.Secondary, 653, 24);
        panel._searchButton.Clicked += () =>
            panel._displayManager.OpenPopup<FindPlayerByIdPopup>().NotifyOnPlayerFound(panel.Player_OnClick);
        var column = PlayerGrid.Page(page.Put("Window", 0, 116, Look.Width, Look.Height - 116));
        // Added first, since PlayerGrid enlarges the first grid of a page when the others have no
        // players; ColumnsAlone applies to that case.
        panel._bestMatchesGrid = PlayerGrid.On(column, "Best matches", asks: true);
        panel._bestMatchesGrid.ColumnsAlone = 2;
        panel._favoritesGrid = PlayerGrid.On(column, "Favorites");
        panel._recentOpponentGrid = PlayerGrid.On(column, "Recent opponents");
        return page;
    }
}
