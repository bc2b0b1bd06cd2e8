/*
 * Fills four prebuilt rows with the daily goals and one larger row with the bonus, while a
 * countdown runs to the next set. On builds the rows once; OnShow fills them, listens for signals
 * and starts a tick per second, all of which end when the list is hidden. When the countdown
 * reaches zero, UpdateTimer asks the manager for new goals, and a later update signal refills the
 * rows if the goals have changed.
 */
namespace Velmora;

/// <summary>The daily goals, the bonus for reaching all of them, and the time until they change.</summary>
public sealed class DailyGoalsList : Component
{
    private const int Rows = 4;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly Config _config = null!;

    private readonly List<DailyAchievementWidget> _achievementWidgets = [];
    private AllDailyAchievementWidget _allGoalsAchievementWidget = null!;
    private Label _timeRemainingText = null!;
    /// <summary>
    /// Set when the countdown has run out, so that the ticks after it don't request new goals
    /// again. Only OnShow clears it.
    /// </summary>
    private bool _pendingRefresh;

    private IEnumerable<AchievementManager.AchievementProgress> dailyAchievements =>
        _achievementManager.playerProgress.Where(goal =>
            _achievementManager.getAchievementConfig(goal.key) is { details.isDailyAchievement: true }
        );

    /// <summary>
    /// The bonus has the daily category but lacks the daily flag; that tells it apart from the
    /// goals it rewards.
    /// </summary>
    private AchievementManager.AchievementProgress? Bonus =>
        _achievementManager.playerProgress.Find(goal =>
            _achievementManager.getAchievementConfig(goal.key)?.details
                is { isDailyAchievement: false, category: AchievementManager.AchievementCategory.daily }
        );

    /// <summary>Number of rewards on this list that can be collected.</summary>
    public int WaitingCount => ClaimableAchievementCount + (Bonus is { canCollect: true } ? 1 : 0);

    public int ClaimableAchievementCount => dailyAchievements.Count(goal => goal.canCollect);

    protected override void OnShow()
    {
        _pendingRefresh = false;
        _signalBus.Subscribe<AchievementClaimedSignal>(UpdateUI).In(UntilHidden);
        // Show the next day's goals when they arrive.
        _signalBus
            .Subscribe<AchievementUpdateSignal>(() =>
            {
                // Keys are compared as sets, so new progress or another order leaves the rows
                // alone. If goal e takes the place of a, the sets differ and the rows are filled
                // again.
                var shown = _achievementWidgets.Where(row => row.Node.On).Select(row => row.Key).ToHashSet();
                if (!shown.SetEquals(dailyAchievements.Take(Rows).Select(goal => goal.key)))
                    UpdateUI();
            })
            .In(UntilHidden);
        UpdateUI();
        UpdateTimer();
        App.Timers.Every(1, UpdateTimer).In(UntilHidden);
    }

    public void UpdateUI()
    {
        var bonus = Bonus;
        _allGoalsAchievementWidget.Init(bonus?.key ?? "");
        // Zip stops at the shorter side: with three goals the fourth row is left untouched, and a
        // fifth goal gets no row.
        foreach (var (row, goal) in _achievementWidgets.Zip(dailyAchievements))
            row.Init(goal.key);
        if (bonus is { isCompleted: false } or { canCollect: true })
            VelmoraPrefs.SaveDate("RevealDailyGoals", VelmoraPrefs.ConvertDateFromEpochToSys(_config.serverTime));
    }

    public void UpdateTimer()
    {
        var remaining = _achievementManager.remainingTime;
        // The manager counts in milliseconds. A value below zero, such as -2500, is shown as 0
        // seconds.
        _timeRemainingText.Text = _achievementManager.HasDailyGoals
            ? "Resets in: " + VelmoraPrefs.FormattedSeconds(Math.Max(0, remaining / 1000))
            : "";
        if (remaining >= 1 || _pendingRefresh)
            return;
        _pendingRefresh = true;
        // Rows go off before the refill because UpdateUI doesn't touch rows without a goal; they
        // would go on showing the old one.
        _allGoalsAchievementWidget.Node.On = false;
        foreach (var row in _achievementWidgets)
            row.Node.On = false;
        _achievementManager.RefreshDailyAchievements();
        UpdateUI();
    }

    public static DailyGoalsList On(Node node, float timeX, float timeY)
    {
        var list = node.Add<DailyGoalsList>();
        list._timeRemainingText = node.Text("", TextStyle.Name.At(29), timeX, timeY, 360, 44).Tone(Look.Ink);
        list._allGoalsAchievementWidget = AllDailyAchievementWidget.On(node.Put("All", 32, 12, 686, 204));
        for (var i = 0; i < Rows; i++)
        {
            var row = node.AddRow("Goal", 32, 232 + i * 228, 686, AchievementWidget.Height);
            row.On = false;
            list._achievementWidgets.Add(DailyAchievementWidget.On(row));
        }
        return list;
    }
}
