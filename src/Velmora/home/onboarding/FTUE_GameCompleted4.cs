/*
 * Confirms the player's turn in a duel begun with startNewMatch, from the fourth round on.
 * GuidedDuelStep calls Speak when the page is free and hides the step if Suits fails.
 */
using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>After the player's turn in the first duel that they started.</summary>
public sealed class FTUE_GameCompleted4 : GuidedDuelStep
{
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
        // Uses up the flag, so shouldShow stays false until the flag is set again.
        _localUser.startNewMatch = false;
    }

    /// <summary>
    /// InvitePending fits too, unlike in FTUE_GameCompleted3, so an open invitation does not hide
    /// the step.
    /// </summary>
    protected override bool Suits(State state) => state is State.OpponentTurn or State.InvitePending;

    protected override void Speak(PingPongRelationship duel, IPlayer opponent)
    {
        Say("Your own duel!", $"{opponent.shortenedName} has to beat that now.", "Got it");
        ClientAnalytics.SendFtueEvent("Opponent Choice", opponent.velmoraID);
        ClientAnalytics.SendFtueEvent("Game Completed 4", duel.ActivePingPongGame?.Minigame);
    }

    public static void On(Node page, PingPongPvpSummaryPanel summary) => On<FTUE_GameCompleted4>(page, summary);
}
