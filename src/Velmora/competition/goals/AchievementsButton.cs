namespace Velmora;

/// <summary>A button with a badge that shows a number.</summary>
public class BadgedButton : Component
{
    protected Label countLabel = null!;

    public int BadgeCount
    {
        set => countLabel.Count(value);
    }

    protected override void OnCreate() => BadgeCount = 0;
}

/// <summary>Opens the goals, and shows how many rewards can be collected.</summary>
public sealed class AchievementsButton : BadgedButton, IDynamicDisplayElement
{
    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    public bool shouldShow => _localUser.wins > 1;

    protected override void OnCreate()
    {
        base.OnCreate();
        _signalBus.Subscribe<AchievementUpdateSignal>(UpdateUI).In(UntilDestroyed);
        _signalBus.Subscribe<AchievementClaimedSignal>(UpdateUI).In(UntilDestroyed);
    }

    protected override void OnShow() => UpdateUI();

    public void UpdateUI()
    {
        if (_achievementManager.initComplete)
            BadgeCount = _achievementManager.claimableCnt;
    }

    /// <param name="node">The button that opens the goals.</param>
    public static AchievementsButton On(Node node, float x, float y)
    {
        var button = node.Add<AchievementsButton>();
        button.countLabel = node.AddBadge("0", x, y);
        return button;
    }
}
