/*
 * Before the first round is played, focuses the play button and puts the hand on it. Say is not
 * called, so the robot and its dimmer stay hidden; pressing the button ends the step.
 */
namespace Velmora;

/// <summary>Points to the play button of the first game, without dimming the page.</summary>
public sealed class FTUE_GameSelected1 : GuidedStep
{
    private RaisedButton _playButton = null!;

    public FTUE_GameSelected1() => overlayType = OverlayTypes.FTUE_GameSelected1;

    public override bool shouldShow => base.shouldShow && Rounds < 1;

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        PointAt(_playButton, 130, -20);
        ClientAnalytics.SendFtueEvent("Game Selected 1", (rootPanel as GameDetailsPanel)?.MinigameKey);
    }

    public static void On(Node page, RaisedButton playButton) => On<FTUE_GameSelected1>(page)._playButton = playButton;
}
