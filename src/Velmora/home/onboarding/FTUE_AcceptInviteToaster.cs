namespace Velmora;

/// <summary>Points to the button that accepts the first invitation.</summary>
public sealed class FTUE_AcceptInviteToaster : GuidedStep
{
    private RaisedButton _playButton = null!;

    public FTUE_AcceptInviteToaster() => overlayType = OverlayTypes.FTUE_AcceptInviteToaster;

    public override bool shouldShow => base.shouldShow && Rounds < 2;

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        PointAt(_playButton, 200, -30);
        ClientAnalytics.SendFtueEvent("Game Selected 1", (rootPanel as PvpStartGameToastPopup)?.MinigameKey);
    }

    public static void On(Node popup, RaisedButton playButton) =>
        On<FTUE_AcceptInviteToaster>(popup, MainScene.PopupOrder + 1)._playButton = playButton;
}
