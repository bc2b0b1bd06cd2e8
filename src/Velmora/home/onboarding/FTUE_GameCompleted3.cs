/*
 * Offers a new duel or the home screen after exactly three rounds, while the duel is in
 * OpponentTurn. GuidedDuelStep runs it: OnFrame hides the step as soon as Suits fails, and
 * otherwise calls Speak once the page is free.
 */
using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>While the opponent plays: suggests a second duel or a look around.</summary>
public sealed class FTUE_GameCompleted3 : GuidedDuelStep
{
    public FTUE_GameCompleted3() => overlayType = OverlayTypes.FTUE_GameCompleted3;

    public override bool shouldShow =>
        base.shouldShow && Rounds == 3 && Summary.CurrentPingPongRelationship is { } duel && Suits(duel.CurrentState);

    protected override void OnCreate()
    {
        base.OnCreate();
        Continue.Clicked += StartNewMatch;
        Other.Clicked += ExploreApp;
    }

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        ClientAnalytics.SendFtueEvent("Game Completed 3", Summary.CurrentPingPongRelationship?.PendingRewardsGame?.Minigame);
    }

    protected override bool Suits(State state) => state == State.OpponentTurn;

    protected override void Speak(PingPongRelationship duel, IPlayer opponent) =>
        Say($"{opponent.shortenedName} plays now", "You can have as many duels as you like.", "New duel", "Look around");

    public void StartNewMatch()
    {
        // Must be set before the selector opens, because FTUE_PongSelectGame reads the flag there
        // to decide whether to show. FTUE_GameCompleted4 clears it.
        _localUser.startNewMatch = true;
        _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();
    }

    public void ExploreApp() => _displayManager.GoHome();

    public static void On(Node page, PingPongPvpSummaryPanel summary) => On<FTUE_GameCompleted3>(page, summary);
}
