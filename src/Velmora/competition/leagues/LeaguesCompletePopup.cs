/*
 * Announces the end of a week and leads on to its standings or its reward. OnShow fixes the
 * pending week in _week, and the later handlers work on that one even if new server data arrives
 * meanwhile. The texts are filled at once, while the player's own row is fetched behind a loading
 * indicator. Dismissing marks a week without a reward as seen; the other ways out leave that to
 * the screens they open.
 */
namespace Velmora;

/// <summary>Tells that a week has ended, and shows the player's final rank.</summary>
[Screen("Leagues")]
public sealed class LeaguesCompletePopup : ConditionalPopup
{
    private const float FadeTime = 0.25f;

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly LeagueRankWidget.Factory _rankWidgets = null!;

    private readonly Latest _latest;
    private LeagueRankWidget? _leagueRankWidget;
    private LeagueLampWidget _leagueLampWidget = null!;
    private OpacityGroup _loadingGroup = null!;
    private Node _place = null!;
    private Label _result = null!;
    private RaisedButton _mainButton = null!,
        _collectButton = null!;
    private Leagues.LeagueHistory? _week;

    public LeaguesCompletePopup()
    {
        _latest = new(this);
        overlayType = OverlayTypes.Popup_LeaguesComplete;
    }

    public override bool shouldShow => base.shouldShow && _leagues.pendingHistory != null;

    protected override void OnStart()
    {
        base.OnStart();
        // The week is not marked as seen here, because LeaguesResultPanel finds it again through
        // pendingHistory.
        _mainButton.Clicked += () => Close(completion: () => _displayManager.SetRootPanelGeneric<LeaguesResultPanel>());
        _collectButton.Clicked += Collect;
    }

    protected override async void OnShow()
    {
        base.OnShow();
        _week = _leagues.pendingHistory;
        var hasReward = _leagues.RewardOf(_week) != null;
        // Dismissing reports the week without claiming, so the close button is hidden while there
        // is a reward.
        _dismissButton!.Node.On = !hasReward;
        _collectButton.Text = hasReward ? "Collect" : "Keep playing";
        _leagueLampWidget.division = _leagues.getLeagueDivisionInfo(_leagues.LocalLeagueData?.division ?? 0);
        var name = _leagueLampWidget.division?.name;
        _result.Text = _week?.divisionChange switch
        {
            > 0 => $"You rise to {name}!",
            < 0 => $"This time it's back to {name}.",
            _ => $"You stay in {name}.",
        };
        _place.On = false;
        _loadingGroup.Node.On = true;
        // The popup may be shown again after an earlier fade has left the group at 0 and switched
        // off.
        _loadingGroup.Alpha = 1;
        if (_week == null)
            return;
        var token = _latest.Begin();
        var own = await _leagues.RetrieveMyBoard(_week.leaderboardId);
        // Another OnShow may have begun a newer request during the wait; an outdated answer must
        // not touch the widgets.
        if (token.Stale)
            return;
        _ = _loadingGroup.FadeTo(0, FadeTime).OnEnd(() => _loadingGroup.Node.On = false);
        // Covers a failed request (null) and a player who is not on the board (empty). The loading
        // indicator still fades, but no row appears.
        if (own is not [var entry, ..])
            return;
        _place.On = true;
        // The row is created on the first successful load and then reused with new data.
        if (_leagueRankWidget == null)
        {
            _leagueRankWidget = _rankWidgets.Create(_place);
            _leagueRankWidget.FitInto(_place);
        }
        _leagueRankWidget.SetData(entry);
    }

    private void Collect()
    {
        if (_week is not { } week)
            return;
        // The reward is looked up again at the tap, since league data may have changed since
        // OnShow. If it no longer belongs to this week, the button acts like dismiss.
        if (_leagues.RewardOf(week) is not { } reward)
        {
            HandleDismiss();
            return;
        }
        Close(completion: () => _displayManager.OpenPopup<LeaguesResultRewardPopup>().Init(new(week, reward)));
    }

    protected override void HandleDismiss()
    {
        if (_week is { } week)
            _leagues.See(week);
        base.HandleDismiss();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LeaguesCompletePopup>(732, out var card, Look.Gold);
        popup._leagueLampWidget = LeagueLampWidget.On(card.Put("Lamp", 175, -150, 300, 300));
        popup._leagueLampWidget.Shine();
        card.Text("The week is over", TextStyle.Title, 40, 176, 570, 70, Align.Middle).Shrink(40);
        popup._result = card.Text("", TextStyle.Body.At(28), 40, 254, 570, 48, Align.Middle).Tone(Look.Mist).Shrink(20);
        var row = card.Put("Own", 45, 336, 560, 84);
        popup._place = row.Put("Place", 0, 0, 560, 84);
        var loading = row.Fill("Loading");
        popup._loadingGroup = loading.Add<OpacityGroup>();
        loading.AddLoading();
        popup._collectButton = card.AddButton("Collect", ButtonKind.Primary, 48, 468, 554, 96);
        popup._mainButton = card.AddButton("Final standings", ButtonKind.Secondary, 48, 596, 554, 88);
        popup.AddClose();
        return popup.Node;
    }
}
