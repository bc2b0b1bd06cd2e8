namespace Velmora;

/// <summary>Something that a player gives up by closing the window. The first time it stays open, and he hears of it.</summary>
public sealed class UnfinishedPlay : IDisposable
{
    private const float WarningSeconds = 4;

    private readonly Func<bool> _warn;

    /// <param name="what">As in "gives up".</param>
    public UnfinishedPlay(string what, SignalBus signals)
    {
        _warn = () =>
        {
            Dispose();
            signals.Fire(new AlertSignal($"Closing the game gives up {what}.\nClose it again if you want to.").SetTimer(WarningSeconds));
            return false;
        };
        AppControl.MayClose = _warn;
    }

    public void Dispose()
    {
        if (AppControl.MayClose == _warn)
            AppControl.MayClose = AppControl.Anytime;
    }
}
