/*
 * Shows the bonus goal as a card with two ways to collect: the plain button of the base class, and
 * a second one that collects and then runs a video. On builds the card from the base's smaller
 * Build methods and leaves it off until Init finds a goal. SetGroupState then switches between
 * progress, buttons and a check mark.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The bonus for reaching all goals of a day. A video adds to it.</summary>
public sealed class AllDailyAchievementWidget : AchievementWidget
{
    [Inject]
    private readonly AdManager _ads = null!;

    private RaisedButton _watchVideoClaimButton = null!;
    private Node _claimedGroup = null!,
        _openGroup = null!;

    protected override Node CurrencyAnimationSource => _claimedGroup;

    /// <summary>
    /// The card has a single label from BuildTitle, so the name is shown whole and the base's split
    /// is skipped.
    /// </summary>
    protected override void RefreshDescription() => _descriptionText.Text = _achievement!.name;

    protected override void RefreshRewardDisplay()
    {
        base.RefreshRewardDisplay();
        _watchVideoClaimButton.Text = _achievement!.details.rewards?.Times(2).Words ?? "";
    }

    /// <summary>
    /// The progress and the reward text sit in _openGroup, so both vanish once the goal is
    /// completed, even where the base leaves _progressGroup on.
    /// </summary>
    protected override void SetGroupState(bool isCompleted, bool canClaim)
    {
        base.SetGroupState(isCompleted, canClaim);
        _claimedGroup.On = isCompleted && !canClaim;
        // Hide the progress bar to make room for the two buttons.
        _openGroup.On = !isCompleted;
    }

    /// <summary>
    /// The goal is collected before the video starts, so its reward is shown even when watched is
    /// 0; the gem alone depends on the video.
    /// </summary>
    private void OnClick_WatchVideoClaim() =>
        CollectAchievement(collected =>
            _ads.RunRewardedVideoAd(
                "DailyGoal2X",
                "dailyAchievement_watchVideos",
                watched =>
                {
                    if (!this.Exists())
                        return;
                    // The server has granted one gem for the video.
                    if (watched > 0)
                        Wallet.Gems.Credit(1);
                    AnimateReward(collected.details.rewards);
                    FinishCollect(collected);
                }
            )
        );

    public static AllDailyAchievementWidget On(Node place)
    {
        var card = place.AddCard("Card", 0, 0, place.Box.Size.X, place.Box.Size.Y);
        var goal = place.Add<AllDailyAchievementWidget>();
        card.Put("Light", -20, -20, 230, 230).Add<Lamp>().Strength = 0.22f;
        card.Sprite("icons/gift-box", 14, 14, 170, 170);
        goal.BuildTitle(card, 204, 26, 440);
        goal._openGroup = card.Fill("Open");
        goal.BuildProgress(goal._openGroup, 204, 118, 250, 34, Look.Gold);
        goal.BuildReward(goal._openGroup, 500, 106, 160, 46);
        var complete = card.Put("Complete", 204, 106, 210, 72);
        // There is no button to do this goal, but the base switches _incompleteGroup on and off,
        // so an empty node has to exist.
        goal.BuildGroups(card.Put("Incomplete", 0, 0, 1, 1), complete);
        goal.BuildClaim(complete);
        // The claim button fills the group's width of 210, so 226 leaves a gap of 16.
        goal._watchVideoClaimButton = complete.AddButton("Double", ButtonKind.Positive, 226, 0, 230, 72, MaterialIconKind.PlayBox);
        goal._watchVideoClaimButton.Label!.Rich = true;
        goal._watchVideoClaimButton.Clicked += goal.OnClick_WatchVideoClaim;
        goal._claimedGroup = card.Put("Claimed", 204, 102, 80, 80);
        goal._claimedGroup.AddBox(new BoxStyle { Fill = Look.Mint, Corner = 40 });
        goal._claimedGroup.Sign(MaterialIconKind.CheckBold, Look.Ink, 15, 15, 50);
        place.On = false;
        return goal;
    }
}
