/*
 * Lets the player choose an area and a period, and turns the choice into the code of an XP board.
 * OnShow and both tab groups lead to Refresh, which builds the code from the server's date and
 * hands it to the list. The list ignores a code it already shows, so refreshing again is cheap.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The players who earned the most XP: worldwide or in the player's country, this week, last week or this month.</summary>
[Screen("Leaderboards")]
public sealed class TopPlayersLeaderboardPanel : AppPanel
{
    private const float SheetTop = Kit.AreaHead;
    /// <summary>
    /// Indexed by the period tabs in their order: this week is 0, last week is 1, and the month has
    /// no week, so null.
    /// </summary>
    private static readonly int?[] WeeksAgo = [0, 1, null];

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    private TopPlayersList _topPlayersList = null!;
    private Label _thisMonthTabLabel = null!;
    private ToggleGroup _scope = null!,
        _period = null!;

    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var toggle in _scope.Members.Concat(_period.Members))
        {
            toggle.Changed += on =>
            {
                if (on)
                    Refresh();
            };
        }
    }

    protected override void OnShow()
    {
        // Replaces the tab's "Month" with the current month on every show, since the month may
        // have changed.
        _thisMonthTabLabel.Text = DateUtilities.MonthForIndex(Today.Month);
        Refresh();
    }

    /// <summary>Today by the server's clock, because the boards change with it.</summary>
    private DateTime Today => DateUtilities.DateTimeFromUnixTimeMilliseconds(_config.serverTime);

    private void Refresh()
    {
        // World passes null as the country. World with "Last week", for example, asks for a board
        // with country null and 1 week ago.
        var country = Chosen(_scope) == 1 ? _localUser.country ?? "" : null;
        var code = Leaderboard.XpBoard(Today, country, WeeksAgo[Chosen(_period)]);
        Log.Info("LeaderboardShortcode: " + code);
        _topPlayersList.KickLeaderboard(code);
    }

    /// <summary>
    /// Gives the position of the first toggle that is on, or -1 if none is. Refresh uses the result
    /// as an index, so the period group needs a choice.
    /// </summary>
    private static int Chosen(ToggleGroup group) => group.Members.ToList().FindIndex(toggle => toggle.IsOn);

    [Template]
    private static Node Build()
    {
        var page = new Node("TopPlayersLeaderboardPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<TopPlayersLeaderboardPanel>();
        page.AddAreaHead("Top players", new("#6272E0", "#4B46C8"), "icons/xp-7", Look.Cream).Leads(InjectedNavigationButton.ActionType.Pop);
        panel._scope = page.AddTabs(Look.Margin, 154, 420, ("World", MaterialIconKind.Earth), ("Country", MaterialIconKind.Flag));
        var sheet = page.PutSheet(SheetTop);
        panel._period = sheet.AddTabs(
            Look.SheetMargin,
            28,
            Look.Width - 2 * Look.SheetMargin,
            ("This week", null),
            ("Last week", null),
            ("Month", null)
        );
        // The label is looked up inside the third tab, so the month must stay in that place.
        panel._thisMonthTabLabel = panel._period.Members[2].Node.FindChild<Label>(true)!;
        panel._topPlayersList = TopPlayersList.On(sheet.Put("Board", 0, 104, Look.Width, Look.Height - SheetTop - 104));
        return page;
    }
}
