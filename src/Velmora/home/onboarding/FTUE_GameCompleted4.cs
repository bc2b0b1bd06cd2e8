namespace Velmora;

/// <summary>The first duel that the player began is under way.</summary>
public sealed class FTUE_GameCompleted4 : GuidedStep
{
    private PingPongPvpSummaryPanel _summary = null!;
    private bool _shown;

    public FTUE_GameCompleted4() => overlayType = OverlayTypes.FTUE_GameCompleted4;

    public override bool shouldShow => base.shouldShow && Rounds > 3 && _localUser.startNewMatch;

    protected override void OnCreate()
    {
        base.OnCreate();
        Continue.Clicked += HidePanel;
    }

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        _shown = _localUser.startNewMatch = false;
    }

    protected override void OnFrame()
    {
        // The answer has come meanwhile: what it brings is what counts now.
        if (_summary.CurrentPingPongRelationship is not
            { CurrentState: PingPongRelationship.State.OpponentTurn or PingPongRelationship.State.InvitePending })
        {
            HidePanel();
            return;
        }
        if (_shown || !IsFree || _summary.IsInitializing || _summary.CurrentPingPongRelationship is not { Opponent: { } opponent } duel)
            return;
        _shown = true;
        Say("Your own duel!", $"{opponent.shortenedName} has to beat that now.", "Got it");
        ClientAnalytics.SendFtueEvent("Opponent Choice", opponent.velmoraID);
        ClientAnalytics.SendFtueEvent("Game Completed 4", duel.ActivePingPongGame?.Minigame);
    }

    public static void On(Node page, PingPongPvpSummaryPanel summary) => On<FTUE_GameCompleted4>(page)._summary = summary;
}
