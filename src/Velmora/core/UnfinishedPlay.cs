namespace Velmora;

/// <summary>Warns the player once before closing the window would end a game in progress.</summary>
public sealed class UnfinishedPlay : IDisposable
{
    private const float WarningSeconds = 4;

    /// <summary>Seconds in which a second click counts as part of a double-click.</summary>
    private const double DoubleClick = 1;

    private readonly Func<bool> _mayClose;
    private double? _warned;

    /// <param name="what">Completes the sentence "Closing the game gives up …".</param>
    public UnfinishedPlay(string what, SignalBus signals)
    {
        _mayClose = () =>
        {
            if (_warned is { } warned)
                return App.Clock.RawTime > warned + DoubleClick;
            _warned = App.Clock.RawTime;
            var warning = $"Closing the game gives up {what}.\nClose it again if you want to.";
            // The alert must not stop the round.
            signals.Fire(new AlertSignal(warning, null, alert => alert.SetDismissable()).SetTimer(WarningSeconds));
            return false;
        };
        AppControl.MayClose = _mayClose;
    }

    public void Dispose()
    {
        if (AppControl.MayClose == _mayClose)
            AppControl.MayClose = AppControl.Anytime;
    }
}
