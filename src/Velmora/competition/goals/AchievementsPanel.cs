/*
 * Shows a page with tabs for daily and ongoing goals, a badge for both and a dimmer on top. Build
 * makes the nodes and fills the fields that the other methods rely on. On showing, the panel
 * subscribes to the achievement and currency signals, checks that there is any progress and opens
 * a tab with something to collect. The two lists supply the badge numbers, and the daily toggle
 * decides which list is visible.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The player's daily and permanent goals.</summary>
[Screen("Other")]
public sealed class AchievementsPanel : AppPanel
{
    private const float DimTime = 0.25f,
        DimFor = 2,
        SheetTop = Kit.AreaHead;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    private Node _achievementContentGroup = null!;
    private OpacityGroup _currencyDimmer = null!;
    private Label _dailyGoalsAlertCountText = null!,
        _ongoingGoalsAlertCountText = null!;
    private Toggle _dailyGoalsToggle = null!,
        _ongoingGoalsToggle = null!;
    private DailyGoalsList _dailyGoalsList = null!;
    private OngoingGoalsList _ongoingGoalsList = null!;

    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnShow()
    {
        _signalBus.Subscribe<AchievementUpdateSignal>(UpdateAlertBadges).In(UntilHidden);
        _signalBus.Subscribe<AchievementClaimedSignal>(UpdateAlertBadges).In(UntilHidden);
        _signalBus.Subscribe<AnimateCurrencySignal>(OnCurrencyUpdated).In(UntilHidden);
        // An earlier visit may have ended in the middle of a fade, so the dimmer is switched off
        // first.
        _currencyDimmer.Node.On = false;
        Refresh();
        ShowLatestTab();
    }

    public void Refresh()
    {
        // Without progress the content is off, tabs and badges included, and a message appears
        // instead.
        _achievementContentGroup.On = _achievementManager.playerProgress.Count > 0;
        if (_achievementContentGroup.On)
            UpdateAlertBadges();
        else
            _signalBus.Fire(new AlertSignal("Mission list not available yet.\nPlease try again later").SetTimer(2));
    }

    /// <summary>Opens the tab that has a reward to collect.</summary>
    public void ShowLatestTab()
    {
        // Daily rewards come first when both lists have some. With none in either, the current tab
        // stays.
        if (_dailyGoalsList.WaitingCount > 0)
            _dailyGoalsToggle.IsOn = true;
        else if (_ongoingGoalsList.ClaimableAchievementCount > 0)
            _ongoingGoalsToggle.IsOn = true;
    }

    public void UpdateAlertBadges()
    {
        _dailyGoalsAlertCountText.Count(_dailyGoalsList.WaitingCount);
        _ongoingGoalsAlertCountText.Count(_ongoingGoalsList.ClaimableAchievementCount);
    }

    // Darkens the page while an award flies.
    public void OnCurrencyUpdated()
    {
        var dimmer = _currencyDimmer.Node;
        // A second award restarts the fade. The old sequence would otherwise switch the dimmer off
        // in the middle of the new one.
        Tweens.Kill(dimmer);
        _currencyDimmer.Alpha = 0;
        dimmer.On = true;
        // Takes 2.5 seconds: 0.25 to darken, 2 of waiting and 0.25 to clear.
        new Sequence(dimmer)
            .Append(_currencyDimmer.FadeTo(1, DimTime))
            .Append(_currencyDimmer.FadeTo(0, DimTime).Delay(DimFor))
            .Then(() => dimmer.On = false);
    }

    private void ShowTab()
    {
        // One toggle decides for both lists, so exactly one of them is on.
        _dailyGoalsList.Node.On = _dailyGoalsToggle.IsOn;
        _ongoingGoalsList.Node.On = !_dailyGoalsToggle.IsOn;
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("AchievementsPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<AchievementsPanel>();
        page.AddAreaHead("Goals", Pair.Goals, "badges/daily-goals").Clicked += () => panel._displayManager.Pop();

        var sheet = page.PutSheet(SheetTop);
        // The daily list starts at SheetTop + 104 on the page, so subtracting both from 126 turns
        // a height on the page into one within the list.
        var content = panel._achievementContentGroup = sheet.Fill("Content");
        // The countdown is in the page's header but belongs to the list of daily goals.
        panel._dailyGoalsList = DailyGoalsList.On(
            content.Put("Daily", 0, 104, Look.Width, sheet.Box.Size.Y - 104),
            122,
            126 - SheetTop - 104
        );
        panel._ongoingGoalsList = OngoingGoalsList.On(content.Put("Ongoing", 0, 104, Look.Width, sheet.Box.Size.Y - 104));
        var tabs = sheet.AddTabs(32, 28, 686, ("Daily", null), ("Ongoing", null));
        // Inside the content, the tabs are hidden along with the lists when Refresh finds no
        // progress.
        tabs.Node.SetParent(content, Keep.Local);
        (panel._dailyGoalsToggle, panel._ongoingGoalsToggle) = (tabs.Members[0], tabs.Members[1]);
        panel._dailyGoalsToggle.Changed += _ => panel.ShowTab();
        // The handler reacts to changes alone, so the first state is set by hand.
        panel.ShowTab();
        panel._dailyGoalsAlertCountText = content.AddBadge("0", 326, 16);
        panel._ongoingGoalsAlertCountText = content.AddBadge("0", 676, 16);

        var dimmer = page.Fill("Dimmer");
        dimmer.AddBox(new BoxStyle { Fill = Look.Dimmer.WithAlpha(0.4f) });
        panel._currencyDimmer = dimmer.Add<OpacityGroup>();
        // Clicks still reach the page while it is dark.
        panel._currencyDimmer.BlocksHits = false;
        return page;
    }
}
