namespace Velmora;

/// <summary>The first tutorials: a hand taps on whatever leads on.</summary>
public sealed class FTUE_TutorialSwipePopup : GuidedStep
{
    private TutorialSwipePopup _tutorial = null!;

    // Ranks below the popup that it lies in: a popup asks nobody from its own rank on.
    public FTUE_TutorialSwipePopup() => overlayType = OverlayTypes.none;

    public override bool shouldShow => base.shouldShow && Rounds < 2;

    protected override void OnFrame()
    {
        if (_tutorial.WayOn is { } button) ShowHand(button, 170, -26);
        else HideHand();
    }

    public static void On(TutorialSwipePopup popup) => On<FTUE_TutorialSwipePopup>(popup.Node, MainScene.PopupOrder + 1)._tutorial = popup;
}
