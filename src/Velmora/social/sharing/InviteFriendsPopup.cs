/*
 * Shows how many invited friends have counted so far, the rewards ahead and a button to invite
 * more. Build creates a fixed number of reward rows, and OnShow gives each a step of the referral
 * achievement. From the rows it then works out one count and one total, which feed both the text
 * and the chain of bulbs. This happens once per show, so progress made while the popup is open
 * appears the next time.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Invites friends and shows the rewards for the next ones.</summary>
[Screen("Social")]
public sealed class InviteFriendsPopup : Popup
{
    private const string ReferralAchievement = "Referral_Installs";
    /// <summary>
    /// Number of rows built. Steps beyond it are not shown.
    /// </summary>
    private const int Steps = 3;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    private readonly List<ReferralAchievementWidget> _rows = [];
    private PlayerDisplayWidget _player = null!;
    private BulbWire _progressBalls = null!;
    private Label _progressText = null!;

    protected override void OnShow()
    {
        _player.RepresentedPlayer = _localUser;
        var steps = _achievementManager.getAchievementConfigGroup(ReferralAchievement);
        // Zip stops at the shorter list, so with fewer steps than rows the last rows keep what
        // they had.
        foreach (var (row, step) in _rows.Zip(steps))
            row.Achievement = step;
        int total = 0,
            count = 0;
        foreach (var row in _rows)
        {
            // The total is the largest goal, not the sum, and a row without an achievement adds 0.
            total = Math.Max(total, row.Achievement?.details.count ?? 0);
            if (row.progress is { } progress)
                count = Math.Max(count, progress.isCompleted ? total : progress.progress);
        }
        _progressText.Text = $"{count}/{total}";
        if (_progressBalls.Count != total)
            _progressBalls.Count = total;
        // Runs after the number of bulbs is set, because it goes through the bulbs that exist.
        updateProgressBalls(count);
    }

    public void updateProgressBalls(int count)
    {
        // Lights the first bulbs: a count of 2 out of 5 lights indexes 0 and 1, and a count of 0
        // none.
        for (var i = 0; i < _progressBalls.Count; i++)
            _progressBalls[i] = i < count ? Shapes.Bulb.Warm : Shapes.Bulb.Unlit;
    }

    private void ShareMore_OnClick()
    {
        Log.Info("Invites friends");
        _social.SendInviteExternal(null);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<InviteFriendsPopup>(1036, out var card, Look.Sky);
        card.Put("Light", -75, -360, 800, 800).Add<Lamp>().Tone = Look.Sky;
        popup._player = PlayerDisplayWidget.On(card.Put("Player", 225, -136, 200, 200));
        card.Text("Invite friends", TextStyle.Title, 40, 116, 570, 70, Align.Middle);
        popup._progressBalls = card.Put("Progress", 90, 218, 470, 60).Add<BulbWire>();
        popup._progressBalls.Radius = 22;
        popup._progressText = card.Text("", TextStyle.BigNumber.At(60), 40, 324, 570, 76, Align.Middle).Tone(Look.Gold);
        for (var i = 0; i < Steps; i++)
        {
            const float width = ReferralAchievementWidget.Width,
                height = ReferralAchievementWidget.Height;
            popup._rows.Add(ReferralAchievementWidget.On(card.Put("Step", 48, 420 + i * (height + 20), width, height)));
        }
        card.AddButton("Invite", ButtonKind.Primary, 48, 892, 554, 96, MaterialIconKind.Share).Clicked += popup.ShareMore_OnClick;
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
