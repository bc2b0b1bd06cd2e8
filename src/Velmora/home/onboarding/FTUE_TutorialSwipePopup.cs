namespace Velmora;

/// <summary>
/// In the first tutorials: points to the next button when the player has not tapped for a few seconds. The delay leaves time to read.
/// </summary>
public sealed class FTUE_TutorialSwipePopup : GuidedStep
{
    private const double ReadingTime = 4;

    private TutorialSwipePopup _tutorial = null!;
    private Node? _wayOn;
    private double _readFrom;

    // Must rank before the popup that contains it: a popup only shows overlays of a lower rank.
    public FTUE_TutorialSwipePopup() => overlayType = OverlayTypes.none;

    public override bool shouldShow => base.shouldShow && Rounds < 2;

    protected override void OnFrame()
    {
        if (_tutorial.WayOn != _wayOn)
            (_wayOn, _readFrom) = (_tutorial.WayOn, App.Clock.Time);
        if (_wayOn is { } button && App.Clock.Time - _readFrom > ReadingTime)
            ShowHand(button, 170, -26);
        else
            HideHand();
    }

    public static void On(TutorialSwipePopup popup) => On<FTUE_TutorialSwipePopup>(popup.Node, MainScene.PopupOrder + 1)._tutorial = popup;
}
