namespace Velmora;

/// <summary>Helps to choose an opponent for the first duel that the player starts.</summary>
public sealed class FTUE_OpponentChoice : GuidedStep
{
    private RaisedButton _surpriseMe = null!;

    public FTUE_OpponentChoice() => overlayType = OverlayTypes.FTUE_OpponentChoice;

    public override bool shouldShow => base.shouldShow && _localUser.startNewMatch;

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += HidePanel;
    }

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        Say("Who will it be?", "Tap a face, or be surprised.", other: "Somebody else");
        PointAt(_surpriseMe, 120, -60);
        ClientAnalytics.SendFtueEvent("Game Selected 4", (rootPanel as PvpGameConfigPanel)?.MiniGameKey);
    }

    // Hide when the player taps a face, which opens a popup.
    protected override void OnFrame()
    {
        if (!IsFree)
            HidePanel();
    }

    public static void On(Node page, RaisedButton surpriseMe, Node faces)
    {
        var step = On<FTUE_OpponentChoice>(page);
        step._surpriseMe = surpriseMe;
        step._focusElements.Add(faces);
    }
}
