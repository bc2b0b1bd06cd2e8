namespace Velmora;

/// <summary>
/// The first tutorials: a hand taps on whatever leads on, for those who are still there when the page has been read. Until
/// then only the hand in its picture moves.
/// </summary>
public sealed class FTUE_TutorialSwipePopup : GuidedStep
{
    private const double ReadingTime = 4;

    private TutorialSwipePopup _tutorial = null!;
    private Node? _wayOn;
    private double _readFrom;

    // Ranks below the popup that it lies in: a popup asks nobody from its own rank on.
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
