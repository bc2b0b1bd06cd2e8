/*
 * Lists games that the player can take as a start for an own one. ShowRemixableList turns a
 * template, or none, into a list description and hands it to the widget that shows the games. The
 * description is kept, so that OnShow can fill the widget again when the player comes back from a
 * game's page.
 */
namespace Velmora;

/// <summary>Games of other players that the player may remix.</summary>
[Screen("GameLab")]
public sealed class RemixableGamesListPanel : AppPanel
{
    /// <summary>
    /// Space for the page head. The games take the rest, so the widget's height is Look.Height less
    /// this.
    /// </summary>
    private const float Top = 118;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly ILeagues _leagues = null!;

    private MinigameSeeAllWidget _seeAllWidget = null!;
    private SurfacingListData? _currentListData;

    public override string AnalyticsName => "RemixableGamesListPanel";
    public override bool wantsTopBar => false;
    public override bool wantsNavBar => false;

    /// <param name="template">Null for games of all templates.</param>
    public static SurfacingListData ListOf(GameLabTemplate? template) =>
        new()
        {
            key = "Remix",
            displayName = template == null ? "Made by players" : template.name,
            listType = MinigameSurfacingListType.Remix,
            subType = template?.assetId ?? "",
        };

    public void ShowRemixableList(GameLabTemplate? selectedTemplate)
    {
        // Has to be stored before the player leaves the panel, since OnShow restores the list from
        // it.
        _currentListData = ListOf(selectedTemplate);
        _seeAllWidget.Setup(_currentListData, MinigameSelected);
    }

    protected override void OnShow()
    {
        // Handles returning alone. On a first opening ShowRemixableList fills the widget, and
        // doing it here too would set it up twice. The filter is kept so that the player finds the
        // same games again.
        if (isOpenedFromBack && _currentListData != null)
            _seeAllWidget.Setup(_currentListData, MinigameSelected, keepLastFilter: true);
    }

    private void MinigameSelected(MinigameDetails game, SurfacingListData list)
    {
        // A locked game does not open its page. The player gets the offer of the leagues instead.
        if (_miniGameManager.IsLocked(game.key))
            _displayManager.OfferLeagues(_leagues, _signalBus);
        else
            _displayManager.PushGeneric<GameDetailsPanel>().Setup(game.key, MiniGameContext.Lab);
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("RemixableGames");
        var panel = page.Add<RemixableGamesListPanel>();
        panel._chrome = page.Add<OpacityGroup>();
        page.Ground(view: FarView.Slide);
        panel._seeAllWidget = MinigameSeeAllWidget.On(page.Put("Games", 0, Top, Look.Width, Look.Height - Top));
        page.AddPageHead("Get inspired", "Pick a game and make it yours").Leads(InjectedNavigationButton.ActionType.Pop);
        return page;
    }
}
