/*
 * Acts as the entry point to the leagues and picks the screen that a tap leads to. On attaches the
 * button to a node and builds a lamp and a crown badge in the same place. Refresh shows just one
 * of the two, when the button appears and again after league data or level changes.
 */
namespace Velmora;

/// <summary>Opens the leagues. It shows the lamp of the player's division.</summary>
public sealed class LeaguesButton : Component
{
    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private LeagueLampWidget _leagueBadge = null!;
    private Node _leagueDefaultBadge = null!,
        _lock = null!;

    protected override void OnShow()
    {
        _signalBus.Subscribe<LocalLeaguesDataUpdated>(Refresh).In(UntilHidden);
        // Unlocking depends on the user's iq, so a level up can change the badge without new
        // league data.
        _signalBus.Subscribe<LocalUserLevelUpSignal>(Refresh).In(UntilHidden);
        Refresh();
    }

    private void Refresh()
    {
        // Null while the leagues are locked or the division is not loaded; the crown then replaces
        // the lamp. Without user data, division 0 is looked up.
        var division = _leagues.areUnlocked ? _leagues.getLeagueDivisionInfo(_leagues.LocalLeagueData?.division ?? 0) : null;
        _leagueBadge.Node.On = division != null;
        _leagueDefaultBadge.On = division == null;
        _lock.On = !_leagues.areUnlocked;
        _leagueBadge.division = division;
    }

    private void OnClick()
    {
        if (!_leagues.areUnlocked)
        {
            _displayManager.OpenPopup<LeaguesSplashPopup>();
        }
        else if (!_leagues.WereVisited)
        {
            _displayManager.PushGeneric<LeaguesDivisionListPanel>().forceLeaguesPanelOnBack = true;
        }
        else if (_leagues.pendingHistory != null)
        {
            _displayManager.PushGeneric<LeaguesResultPanel>();
        }
        else
        {
            _displayManager.PushGeneric<LeaguesMainPanel>();
        }
    }

    /// <param name="node">The node that takes taps.</param>
    /// <param name="badge">A square node for the lamp; null to use the button's node.</param>
    public static LeaguesButton On(Node node, Node? badge = null)
    {
        var button = node.Add<LeaguesButton>();
        if (badge == null)
            node.Add<TapArea>();
        badge ??= node;
        button._leagueBadge = LeagueLampWidget.On(badge.Fill("Lamp"));
        button._leagueDefaultBadge = badge.Fill("Locked");
        var side = badge.Box.Size.X;
        button._leagueDefaultBadge.Sprite("icons/crown", 0, 0, side, side);
        // The lock is a child of the crown badge and can appear only together with it.
        button._lock = button._leagueDefaultBadge.Sprite("icons/lock", side * 0.54f, side * 0.5f, side * 0.46f, side * 0.46f).Node;
        node.GetOrAdd<ClickReaction>().Clicked += button.OnClick;
        return button;
    }
}
