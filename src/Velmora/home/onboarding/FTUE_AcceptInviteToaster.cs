/*
 * Points to the accept button of an invitation popup while the player has finished fewer than two
 * rounds. On attaches the step and hands over the two controls. PresentOverlay blocks the
 * opponent's button, and Reset must run to free it again.
 */
namespace Velmora;

/// <summary>Points to the button that accepts the first invitation.</summary>
public sealed class FTUE_AcceptInviteToaster : GuidedStep
{
    private RaisedButton _playButton = null!;
    private ClickReaction _opponent = null!;

    public FTUE_AcceptInviteToaster() => overlayType = OverlayTypes.FTUE_AcceptInviteToaster;

    public override bool shouldShow => base.shouldShow && Rounds < 2;

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        PointAt(_playButton, 200, -30);
        // The opponent's profile would close the invitation.
        _opponent.Interactable = false;
        ClientAnalytics.SendFtueEvent("Game Selected 1", (rootPanel as PvpStartGameToastPopup)?.MinigameKey);
    }

    protected override void Reset()
    {
        base.Reset();
        _opponent.Interactable = true;
    }

    public static void On(Node popup, RaisedButton playButton, ClickReaction opponent)
    {
        // One above the popup's order, so that the hand is drawn over the popup.
        var step = On<FTUE_AcceptInviteToaster>(popup, MainScene.PopupOrder + 1);
        (step._playButton, step._opponent) = (playButton, opponent);
    }
}
