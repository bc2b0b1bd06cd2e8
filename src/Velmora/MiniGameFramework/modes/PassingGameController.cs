namespace Velmora;

/// <summary>
/// Base class of rounds that do not count: no score is sent and nothing is earned. At the end, they close their screen and call
/// the callback of <c>Run</c>.
/// </summary>
public abstract class PassingGameController : AppGameController
{
    /// <summary>Closes the screen. Does nothing if the round runs inside another screen.</summary>
    protected void Leave(bool animate)
    {
        if (_displayManager.CurrentPanel == this)
            _displayManager.Pop(animate);
    }

    /// <summary>The round ended without giving up or running out of time.</summary>
    protected bool CameToItsEnd => MgController?.currentRound is { isSurrender: false, timerExpired: not true };

    protected override void ConcludeFailure()
    {
        Leave(animate: false);
        InvokeCompletion();
    }

    protected override void OnClick_Back()
    {
        if (MgController != null)
            base.OnClick_Back();
        else
            ConcludeFailure();
    }

    protected override void OnSurrenderSuccess()
    {
        if (RoundHasEnded)
            return;
        base.OnSurrenderSuccess();
        ConcludeMiniGame();
    }
}
