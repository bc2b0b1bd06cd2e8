/*
 * Offers the waiting login reward and opens its popup on a tap in the middle.
 */
namespace Velmora;

/// <summary>Opens the daily rewards. Hidden when there is nothing to claim.</summary>
public sealed class DailyRewardCarouselCard : ActivityCarouselCard
{
    [Inject]
    private readonly LoginRewardManager _loginRewardManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    /// <summary>
    /// Both conditions are read anew on each call. ActivityCarouselWidget compares the result with
    /// the card's present parent after a claim, and so takes the card out of the row.
    /// </summary>
    public override bool shouldShow => _localUser.iq >= _config.iqToUnlockDailyRewards && _loginRewardManager.PendingLoginReward;

    protected override void Act() => _displayManager.OpenPopup<DailyRewardsPopup>();

    public static DailyRewardCarouselCard On(Node parent)
    {
        var card = Build<DailyRewardCarouselCard>(parent, Pair.Rewards, "#B56A10", "Daily\nreward", "", "Open");
        Sway(card.Face.Sprite("icons/chest-gold", 236, 54, 190, 190).Node, 4);
        return card;
    }
}
