namespace Velmora;

/// <summary>An introduction step on a duel's screen while the opponent has to play.</summary>
public abstract class GuidedDuelStep : GuidedStep
{
    private bool _said;

    protected PingPongPvpSummaryPanel Summary { get; private set; } = null!;

    protected abstract bool Suits(PingPongRelationship.State state);
    protected abstract void Speak(PingPongRelationship duel, IPlayer opponent);

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        _said = false;
    }

    protected override void OnFrame()
    {
        // The opponent has played meanwhile, so this step no longer fits.
        if (Summary.CurrentPingPongRelationship is not { } duel || !Suits(duel.CurrentState))
        {
            HidePanel();
            return;
        }
        if (_said || !IsFree || Summary.IsInitializing || duel.Opponent is not { } opponent)
            return;
        _said = true;
        Speak(duel, opponent);
    }

    protected static void On<T>(Node page, PingPongPvpSummaryPanel summary)
        where T : GuidedDuelStep, new() => On<T>(page).Summary = summary;
}
