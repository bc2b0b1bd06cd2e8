/*
 * Prompts the player after exactly two rounds to choose the next game on the duel summary. On
 * hands over the summary and its action button, then OnFrame polls the summary until it can speak.
 * HasSpoken stops the polling until Reset hides the guide again.
 */
namespace Velmora;

/// <summary>After the first duel game: asks the player to pick the next game.</summary>
public sealed class FTUE_GameCompleted2 : GuidedStep
{
    private PingPongPvpSummaryPanel _summary = null!;
    private RaisedButton _actionButton = null!;

    public FTUE_GameCompleted2() => overlayType = OverlayTypes.FTUE_GameCompleted2;

    public override bool shouldShow => base.shouldShow && Rounds == 2;

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += HidePanel;
    }

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        ClientAnalytics.SendFtueEvent("Game Completed 2", _summary.CurrentPingPongRelationship?.PendingRewardsGame?.Minigame);
    }

    // Wait until the screen has shown who won.
    protected override void OnFrame()
    {
        if (HasSpoken || !IsFree || _summary.IsInitializing || !_actionButton.Node.OnInTree)
            return;
        // Marks nothing as done, so the check repeats on the next frame until the state fits and
        // the opponent is known.
        if (_summary.CurrentPingPongRelationship is not { CurrentState: PingPongRelationship.State.PlayerChoice, Opponent: { } opponent })
            return;
        Say("Now you choose!", $"{opponent.shortenedName} plays whatever you pick.", other: "Later");
        PointAt(_actionButton, 220, -20);
    }

    public static void On(Node page, PingPongPvpSummaryPanel summary, RaisedButton actionButton)
    {
        var step = On<FTUE_GameCompleted2>(page);
        (step._summary, step._actionButton) = (summary, actionButton);
    }
}
