namespace Velmora;

/// <summary>A step on a duel's screen while the other one has to move.</summary>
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
        // The answer has come meanwhile: what it brings is what counts now.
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
