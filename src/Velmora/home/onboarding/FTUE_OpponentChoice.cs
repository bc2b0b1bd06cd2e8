namespace Velmora;

/// <summary>The first duel that the player begins: against whom?</summary>
public sealed class FTUE_OpponentChoice : GuidedStep
{
    private Slab _surpriseMe = null!;

    public FTUE_OpponentChoice() => overlayType = OverlayTypes.FTUE_OpponentChoice;

    public override bool shouldShow => base.shouldShow && _localUser.startNewMatch;

    protected override void OnCreate()
    {
        base.OnCreate();
        Continue.Clicked += HidePanel;
    }

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        Say("Who will it be?", "Tap a face, or be surprised.", "Got it");
        PointAt(_surpriseMe.Node, 120, -60);
        ClientAnalytics.SendFtueEvent("Game Selected 4", (rootPanel as PvpGameConfigPanel)?.MiniGameKey);
    }

    public static void On(Node page, Slab surpriseMe)
    {
        On<FTUE_OpponentChoice>(page)._surpriseMe = surpriseMe;
        surpriseMe.Clicked += page.Below<FTUE_OpponentChoice>(inactiveToo: true)!.HidePanel;
    }
}
