namespace Velmora;

/// <summary>Something that a player gives up by closing the window. The first time it stays open, and he hears of it.</summary>
public sealed class UnfinishedPlay : IDisposable
{
    private const float WarningSeconds = 4;

    /// <summary>Who clicks twice means one thing.</summary>
    private const double DoubleClick = 1;

    private readonly Func<bool> _mayClose;
    private double? _warned;

    /// <param name="what">As in "gives up".</param>
    public UnfinishedPlay(string what, SignalBus signals)
    {
        _mayClose = () =>
        {
            if (_warned is { } warned)
                return App.Clock.RawTime > warned + DoubleClick;
            _warned = App.Clock.RawTime;
            var warning = $"Closing the game gives up {what}.\nClose it again if you want to.";
            // The round goes on below.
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
