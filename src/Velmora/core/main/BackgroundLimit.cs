namespace Velmora;

/// <summary>Starts the whole app again when the player comes back after too long; tells the app of shorter pauses.</summary>
public sealed class BackgroundLimit : Component
{
    private const int DefaultSeconds = 900;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly IService _service = null!;

    // Without a recorded pause a return counts as a short one.
    private DateTime _sleepTime = DateTime.MaxValue;

    protected override void OnPause(bool paused)
    {
        var now = App.Clock.LocalNow;
        if (paused)
        {
            _sleepTime = now;
        }
        else
        {
            var away = now - _sleepTime;
            var tooLong = away.TotalSeconds > VelmoraPrefs.Store.GetInt("maxBackgroundSeconds", DefaultSeconds);
            Quill.Log($"Waking up after {away} seconds. => {(tooLong ? "Relaunch" : "continue same session.")}");
            if (tooLong)
            {
                _signalBus.Fire<ZingwellReloadSignal>();
                _service.Disconnect();
                return;
            }
        }
        _signalBus.Fire(new ZingwellPauseSignal { paused = paused });
    }
}
