/*
 * Presents the final standings of the finished week that is still pending, then leads back to the
 * current league. OnShow takes the week and its reward into _resultData, loads that week's board
 * and slides the sheet in. Continue settles the week: without a reward it is marked as seen here,
 * with one the reward popup receives it. The lamp and head show the division from the current
 * league data, not one stored with the week.
 */
namespace Velmora;

/// <summary>The final leaderboard of a finished week.</summary>
[Screen("Leagues")]
public sealed class LeaguesResultPanel : AppPanel
{
    private const float SheetTop = 462,
        SlideTime = 0.25f;

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private RaisedButton _continueButton = null!;
    private LeagueHead _head = null!;
    private Node _leaderboardGroup = null!;
    private LeagueLeaderboard _leagueLeaderboard = null!;
    private LeagueLampWidget _leagueBadgeWidget = null!;
    private LeagueResultData? _resultData;

    /// <summary>A finished week and its reward; null when the rank has none.</summary>
    public sealed record LeagueResultData(Leagues.LeagueHistory history, Leagues.LeagueReward? reward);

    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Subscribed on creation, because doing it in OnShow would add another handler each time
        // the panel is shown.
        _continueButton.Clicked += Continue;
    }

    protected override void OnShow()
    {
        // RewardOf returns a reward only if it belongs to this same week, so an unclaimed reward
        // of another week is not offered here.
        _resultData = _leagues.pendingHistory is { } history ? new(history, _leagues.RewardOf(history)) : null;
        _continueButton.Text = _resultData?.reward != null ? "Claim Rewards" : "View Current League";
        if (_leagues.getLeagueDivisionInfo(_leagues.LocalLeagueData?.division ?? 0) is { } division)
        {
            _leagueBadgeWidget.division = division;
            _head.Show(division);
        }
        // With no pending week there is no board to load, no sound and no slide; the button still
        // leads to the current league.
        if (_resultData == null)
            return;
        _leagueLeaderboard.KickLeaderboard(_resultData.history.leaderboardId);
        // Staying in the division (0) counts as won, like a promotion.
        _soundManager.PlayOneShot(_resultData.history.divisionChange < 0 ? "weekLost" : "weekWon");
        // The resting place is read before the animation moves the sheet. It starts away from
        // there by the sheet's visible height and ends exactly on it.
        var place = _leaderboardGroup.Box.Place;
        _leaderboardGroup.PlaceTo(place, SlideTime).From(place - new System.Numerics.Vector2(0, Look.Height - SheetTop));
    }

    private void Continue()
    {
        // The completion below runs later, when _resultData may already hold something else, so it
        // works on this local copy.
        var result = _resultData;
        // This runs before the switch, so the main panel opens with the week already marked as
        // viewed. A null result skips it.
        if (result is { reward: null })
            _leagues.See(result.history);
        _displayManager.SetRootPanelGeneric<LeaguesMainPanel>(completion: _ =>
        {
            if (result?.reward != null)
                _displayManager.OpenPopup<LeaguesResultRewardPopup>().Init(result);
        });
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("LeaguesResultPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<LeaguesResultPanel>();
        var head = page.Put("Head", 0, 0, Look.Width, SheetTop + 60);
        panel._head = LeagueHead.On(head, 375, 186);
        panel._leagueBadgeWidget = LeagueLampWidget.On(head.Put("Lamp", 215, 16, 320, 320), tells: true);
        head.Text("Final standings", TextStyle.Title.At(84), 40, 340, 670, 96, Align.Middle).Shrink(50);
        var sheet = panel._leaderboardGroup = page.PutSheet(SheetTop);
        panel._leagueLeaderboard = LeagueLeaderboard.On(
            sheet.Put("Standings", 0, 6, Look.Width, Kit.MainTop - SheetTop - 6),
            Kit.FooterRoom
        );
        page.AddFooter();
        panel._continueButton = page.AddButton("Claim Rewards", ButtonKind.Primary, Look.Margin, Kit.MainTop, Look.Content, 88);
        return page;
    }
}
