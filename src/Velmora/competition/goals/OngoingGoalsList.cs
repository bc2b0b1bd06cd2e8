/*
 * Lists the goals outside the daily category that are unfinished or still have a reward waiting.
 * UpdateUI throws away the spawned widgets, creates new ones in sorted order and sizes the scroll
 * content to fit. It runs when the list is shown and again half a second after a claim, when the
 * collected row has faded.
 */
namespace Velmora;

/// <summary>The permanent goals: first those with a reward to collect, then those that are nearly reached.</summary>
public sealed class OngoingGoalsList : Component
{
    /// <summary>
    /// FadeFirst has to be no shorter than FadeTime in OngoingAchievementWidget, or the row is
    /// disposed in the middle of its fade.
    /// </summary>
    private const float Gap = 10,
        FadeFirst = 0.5f;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly OngoingAchievementWidget.Factory _achievementWidgetFactory = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly List<OngoingAchievementWidget> _spawnedWidgets = [];
    private ScrollView _scrollRect = null!;

    /// <summary>
    /// Goals without a config fail the pattern and drop out here, so Share can rely on a config
    /// being there.
    /// </summary>
    private IEnumerable<AchievementManager.AchievementProgress> ongoingAchievements =>
        _achievementManager.playerProgress.Where(goal =>
            (!goal.isCompleted || goal.canCollect)
            && _achievementManager.getAchievementConfig(goal.key)?.details
                is { isDailyAchievement: false, category: not AchievementManager.AchievementCategory.daily }
        );

    /// <summary>
    /// The rating goal also counts when the manager allows the claim, even while canCollect is
    /// false.
    /// </summary>
    private bool IsClaimable(AchievementManager.AchievementProgress goal) =>
        goal.canCollect || (goal.key == AchievementWidget.RateOurApp && _achievementManager.checkCanClaim(goal.key));

    public int ClaimableAchievementCount => ongoingAchievements.Count(IsClaimable);

    protected override void OnShow()
    {
        // Wait until the collected row has faded out.
        _signalBus.Subscribe<AchievementClaimedSignal>(() => App.Timers.After(FadeFirst, UpdateUI).In(UntilHidden)).In(UntilHidden);
        UpdateUI();
    }

    public void UpdateUI()
    {
        foreach (var widget in _spawnedWidgets)
            widget.Dispose();
        _spawnedWidgets.Clear();
        // True sorts before false in descending order, so claimable goals lead; within both groups
        // the larger share comes first.
        foreach (var goal in ongoingAchievements.OrderByDescending(IsClaimable).ThenByDescending(Share))
        {
            var widget = _achievementWidgetFactory.Create(_scrollRect.Content);
            // The count is read before the widget is added, so the first row lies at 12 and the
            // second lower by Height + 10.
            widget.Node.At(32, 12 + _spawnedWidgets.Count * (AchievementWidget.Height + Gap), 686, AchievementWidget.Height);
            _spawnedWidgets.Add(widget);
            widget.Init(goal.key);
        }
        // The content hangs from the top edge, so a negative lower inset makes it grow downwards.
        _scrollRect.Content!.Box.InsetMin = new(0, -(_spawnedWidgets.Count * (AchievementWidget.Height + Gap) + 60));
        // A glide still under way would move the list off its top again after the offset is
        // cleared.
        _scrollRect.StopGlide();
        _scrollRect.Offset = default;
    }

    /// <summary>
    /// The cast keeps the fraction, so 3 of 4 gives 0.75. Max avoids a division by zero when the
    /// count is 0.
    /// </summary>
    private float Share(AchievementManager.AchievementProgress goal) =>
        (float)goal.progress / Math.Max(1, _achievementManager.getAchievementConfig(goal.key)!.details.count);

    public static OngoingGoalsList On(Node node)
    {
        var list = node.Add<OngoingGoalsList>();
        node.Add<TapArea>();
        node.Add<Mask>();
        var content = new Node("Content", node);
        (content.Box.AnchorMin, content.Box.AnchorMax, content.Box.Pivot) = (new(0, 1), new(1, 1), new(0, 1));
        (content.Box.InsetMin, content.Box.InsetMax) = (default, default);
        list._scrollRect = node.Add<ScrollView>();
        list._scrollRect.Content = content;
        return list;
    }
}
