/*
 * Shows the player's current division with a countdown and either the group's standings or an
 * invitation to play. While the panel is visible, Refresh runs on each league data update and
 * InvalidateTimer once a second. A LeagueWeekComplete signal opens the popup for the finished week
 * on top. SetLocalUserLeagueData fires that signal before the data update, so the popup is
 * requested first and the panel then refreshes. The header buttons lead to the top players, the
 * division list and the explanation.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The player's league: the leaderboard of the group and the time left in the week.</summary>
[Screen("Leagues")]
public sealed class LeaguesMainPanel : AppPanel
{
    private const float HeadHeight = 525;

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    private Label _leagueTimerLBL = null!,
        _titleLBL = null!;
    private LeagueLampWidget _leagueLampWidget = null!;
    private LeagueHead _head = null!;
    private LeagueLeaderboard _leaderBoard = null!;
    private Node _newWeekDisplay = null!,
        _standings = null!;
    private FTUE_LeaguesExplanation _ftue = null!;

    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<LeagueWeekComplete>(() =>
            {
                // The signal may be repeated while the player claims the reward.
                if (_displayManager.CurrentPopup is not (LeaguesCompletePopup or LeaguesResultRewardPopup))
                    _displayManager.OpenPopup<LeaguesCompletePopup>();
            })
            .In(UntilHidden);
        _signalBus.Subscribe<LocalLeaguesDataUpdated>(Refresh).In(UntilHidden);
        App.Timers.Every(1, InvalidateTimer).In(UntilHidden);
        _currencyBar.Value.RequestDisplayCurrencyBar(Node, false);
        Refresh();
    }

    private void Refresh()
    {
        InvalidateTimer();
        var own = _leagues.LocalLeagueData;
        // Null without user data or while the divisions are still missing. The title then reads
        // "Unknown" and the lamp is hidden; a later data update fills both in.
        var division = own == null ? null : _leagues.getLeagueDivisionInfo(own.division);
        _titleLBL.Text = division?.name ?? "Unknown";
        _leagueLampWidget.Node.On = division != null;
        if (division != null)
        {
            _titleLBL.Color = division.fontColor;
            _leagueLampWidget.division = division;
            _head.Show(division);
        }
        // No status means that the player has no standing in this week yet, and missing user data
        // counts the same. Exactly one of the two nodes is on.
        _newWeekDisplay.On = own?.status == null;
        _standings.On = !_newWeekDisplay.On;
        // The board is requested only when it is visible. In Leagues, a null short code stands for
        // the player's own group.
        if (_standings.On)
            _leaderBoard.KickLeaderboard(null);
    }

    private void InvalidateTimer()
    {
        var remaining = _leagues.LeagueRemainingTime;
        // Switches the whole capsule, not just its text. The time is negative until the server has
        // sent a reset time. After the reset it counts on into the next week: one hour past it,
        // 604800 - 3600 = 601200 seconds are left.
        _leagueTimerLBL.Node.Parent!.On = remaining > 0;
        if (remaining > 0)
            _leagueTimerLBL.Text = Countdown(TimeSpan.FromSeconds(remaining));
    }

    /// <summary>The time left. Seconds are added on the last day.</summary>
    internal static string Countdown(TimeSpan left)
    {
        // The totals decide whether a unit appears, the components give its number. 90061 seconds
        // give 1 days 1 hrs 1 mins, without the last second; 3725 seconds give 1 hrs 2 mins 5
        // secs. Exactly one day still lists 0 hrs and 0 mins.
        var parts = new List<string>();
        if (left.TotalDays >= 1)
            parts.Add($"<b>{left.Days}</b> days");
        if (left.TotalHours >= 1)
            parts.Add($"<b>{left.Hours}</b> hrs");
        if (left.TotalMinutes >= 1)
            parts.Add($"<b>{left.Minutes}</b> mins");
        if (left.TotalDays < 1)
            parts.Add($"<b>{left.Seconds}</b> secs");
        return string.Join(' ', parts);
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("LeaguesMainPanel");
        page.Ground(view: FarView.Slide);
        page.Add<OpacityGroup>();
        var panel = page.Add<LeaguesMainPanel>();
        // The head is 60 higher than the line where the sheet starts, so the two overlap.
        var head = page.Put("Head", 0, 0, Look.Width, HeadHeight + 60);
        panel._head = LeagueHead.On(head, 186, 336);
        panel._leagueLampWidget = LeagueLampWidget.On(head.Put("Lamp", 31, 203, 310, 310), tells: true);
        panel._titleLBL = head.Text("", TextStyle.Hero.At(112), 362, 240, 362, 124).Shrink(40);
        panel._titleLBL.Wrap = false;
        var timer = head.Put("Time", 362, 380, 357, 60);
        timer.AddBox(Styles.Capsule);
        panel._leagueTimerLBL = timer.Fill("Left").Write("", TextStyle.Body, Align.Middle).Shrink(20);
        // Countdown puts bold tags around its numbers, which need rich text.
        panel._leagueTimerLBL.Rich = true;

        var sheet = page.PutSheet(HeadHeight, FarView.Slide);
        panel._standings = sheet.Put("Standings", 0, 6, Look.Width, Look.Height - HeadHeight - 6);
        panel._leaderBoard = LeagueLeaderboard.On(panel._standings);
        panel._newWeekDisplay = sheet.Fill("NewWeek");
        const float room = Look.Height - HeadHeight;
        panel
            ._newWeekDisplay.Put("Words", 75, 0, 600, room * 0.84f)
            .AddEmpty(
                "icons/flame",
                "A new week begins",
                "Your first points bring you into a group. Who rises this time?",
                "Play",
                height: room
            )!
            .Clicked += () => panel._displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();

        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24).Clicked += () => panel._displayManager.Pop();
        page.AddIconButton(MaterialIconKind.Podium, ButtonKind.OnBright, 485, 24).Clicked += () =>
            panel._displayManager.PushGeneric<TopPlayersLeaderboardPanel>();
        page.AddIconButton(MaterialIconKind.Stairs, ButtonKind.OnBright, 569, 24).Clicked += () =>
            panel._displayManager.PushGeneric<LeaguesDivisionListPanel>();
        panel._ftue = FTUE_LeaguesExplanation.On(page);
        page.AddIconButton(MaterialIconKind.Help, ButtonKind.OnBright, 653, 24).Clicked += () => panel._ftue.Open();
        // The Help button was added after the explanation, so the explanation is moved back to the
        // last place among the page's children.
        panel._ftue.Node.Index = page.Children.Count - 1;
        return page;
    }
}
