namespace Velmora;

/// <summary>
/// Base of the rounds that count for nobody: no score is sent and nothing is earned. They leave the screen when they end, and then
/// call whoever started them.
/// </summary>
public abstract class PassingGameController : AppGameController
{
    /// <summary>Inside another screen there is nothing to leave.</summary>
    protected void Leave(bool animate)
    {
        if (_displayManager.CurrentPanel == this)
            _displayManager.Pop(animate);
    }

    /// <summary>The player did not give up.</summary>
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
