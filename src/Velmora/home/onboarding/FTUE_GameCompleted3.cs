namespace Velmora;

/// <summary>The other one is playing now: time for a second duel, or a look around.</summary>
public sealed class FTUE_GameCompleted3 : GuidedStep
{
    private PingPongPvpSummaryPanel _summary = null!;
    private bool _shown;

    public FTUE_GameCompleted3() => overlayType = OverlayTypes.FTUE_GameCompleted3;

    public override bool shouldShow =>
        base.shouldShow && Rounds == 3
        && _summary.CurrentPingPongRelationship is { CurrentState: PingPongRelationship.State.OpponentTurn };

    protected override void OnCreate()
    {
        base.OnCreate();
        Continue.Clicked += StartNewMatch;
        Other.Clicked += ExploreApp;
    }

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        _shown = false;
        ClientAnalytics.SendFtueEvent("Game Completed 3", _summary.CurrentPingPongRelationship?.PendingRewardsGame?.Minigame);
    }

    protected override void OnFrame()
    {
        // The answer has come meanwhile: what it brings is what counts now.
        if (_summary.CurrentPingPongRelationship is not { CurrentState: PingPongRelationship.State.OpponentTurn })
        {
            HidePanel();
            return;
        }
        if (_shown || !IsFree || _summary.IsInitializing || _summary.CurrentPingPongRelationship?.Opponent is not { } opponent) return;
        _shown = true;
        Say($"{opponent.shortenedName} plays now", "You can have as many duels as you like.", "New duel", "Look around");
    }

    public void StartNewMatch()
    {
        _localUser.startNewMatch = true;
        _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();
    }

    public void ExploreApp() => _displayManager.GoHome();

    public static void On(Node page, PingPongPvpSummaryPanel summary) => On<FTUE_GameCompleted3>(page)._summary = summary;
}
