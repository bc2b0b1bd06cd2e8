/*
 * Shows one invite-friends achievement as a row. On builds the nodes and fills the private fields,
 * so rows are made through it and not by adding the component alone. Assigning Achievement then
 * passes the rewards to the reward widget and calls Refresh, which reads the progress and shows
 * either the reward or a check mark. OnClick uses the same achievement to word its alert.
 */
using System.Globalization;
using Material.Icons;

namespace Velmora;

/// <summary>The reward for a number of invited friends. A tap explains how to get it.</summary>
public sealed class ReferralAchievementWidget : Component
{
    public const float Width = 554,
        Height = 130;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private RewardDisplayWidget _rewardWidget = null!;
    private Node _completedGroup = null!;
    private Label _requirement = null!;
    private Glyph _friend = null!;
    private AchievementManager.AchievementConfig? _achievement;

    public AchievementManager.AchievementConfig? Achievement
    {
        get => _achievement;
        set
        {
            _achievement = value;
            _rewardWidget.reward = value?.details.rewards;
            Refresh();
        }
    }

    /// <summary>
    /// Looked up at each read and not stored, so Refresh in OnShow picks up progress made while the
    /// row was hidden.
    /// </summary>
    public AchievementManager.AchievementProgress? progress =>
        _achievement == null ? null : _achievementManager.getAchievementProgress(_achievement.key);

    protected override void OnShow() => Refresh();

    private void Refresh()
    {
        // Without an achievement there is nothing to draw, so OnShow may run before one is
        // assigned.
        if (_achievement is not { } shown)
            return;
        // Missing progress (null) counts as not completed.
        var completed = progress is { isCompleted: true };
        _requirement.Text = shown.details.count.ToString(CultureInfo.InvariantCulture);
        _completedGroup.On = completed;
        _rewardWidget.Node.On = !completed;
        _friend.Color = completed ? Look.MintLip : Look.Hint;
    }

    private void OnClick()
    {
        if (_achievement is { details.count: var count })
        {
            _signalBus.Fire(
                new AlertSignal($"Invite {count} friend{(count < 2 ? "" : "s")} to get this reward") { Mood = Mood.Calm }.SetTimer(2)
            );
        }
    }

    public static ReferralAchievementWidget On(Node node)
    {
        var row = node.Add<ReferralAchievementWidget>();
        node.Add<Ticket>().TearAt = 236;
        node.Add<ClickReaction>().Clicked += row.OnClick;
        row._friend = node.Sign(MaterialIconKind.AccountMultiple, Look.Hint, 44, 35, 60);
        row._requirement = node.Text("", TextStyle.BigNumber.At(64), 116, 25, 100, 80, Align.Middle).Tone(Look.Ink);
        row._rewardWidget = RewardDisplayWidget.InRow(node.Put("Reward", 266, 15, 256, 100));
        // Shares its centre with the reward, x = 266 + 256 / 2 = 352 + 84 / 2 = 394, so Refresh
        // turns on just one of them.
        row._completedGroup = node.Put("Completed", 352, 23, 84, 84);
        row._completedGroup.AddBox(new BoxStyle { Fill = Look.Mint, Corner = 42 });
        row._completedGroup.Sign(MaterialIconKind.CheckBold, Look.Ink, 18, 18, 48);
        return row;
    }
}
