/*
 * Shows the player's avatar beside a gift and opens the invitation popup, for as long as an
 * invitation reward is still open.
 */
namespace Velmora;

/// <summary>Invites friends. Hidden when all rewards for invitations are collected.</summary>
public sealed class InviteCarouselCard : ActivityCarouselCard
{
    private const string ReferralAchievement = "Referral_Installs";

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    private Avatar _playerWidget = null!;

    /// <summary>Without any such rewards on the server the card is always shown.</summary>
    public override bool shouldShow
    {
        get
        {
            var steps = _achievementManager.playerProgress.FindAll(step =>
                step.key.StartsWith(ReferralAchievement, StringComparison.Ordinal)
            );
            // One step that is unfinished, or finished with its reward waiting, keeps the card.
            // With two finished steps, one collected and one not, it stays; once both are
            // collected it goes.
            return steps.Count == 0 || steps.Exists(step => !step.isCompleted || step.canCollect);
        }
    }

    /// <summary>
    /// Build sets a default picture, so the player is filled in here, on every show.
    /// </summary>
    protected override void OnShow() => _playerWidget.Show(_localUser);

    protected override void Act() => _displayManager.OpenPopup<InviteFriendsPopup>();

    public static InviteCarouselCard On(Node parent)
    {
        var card = Build<InviteCarouselCard>(parent, Pair.Friends, "#235CA8", "Invite\nfriends", "", "Invite");
        card._playerWidget = Avatar.On(card.Face.Put("Player", 236, 34, 164, 164), "avatars/default-player");
        Sway(card.Face.Sprite("icons/gift-box", 312, 146, 118, 118).Node, -8);
        return card;
    }
}
