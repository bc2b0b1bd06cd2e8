namespace Velmora;

/// <summary>
/// Starts the whole app again when the player comes back after too long; tells the app of shorter pauses. A computer that slept
/// with the game open, and a clock that was put right, count as an absence too: the day may be another one.
/// </summary>
public sealed class BackgroundLimit : Component
{
    private const int DefaultSeconds = 900;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    // When the player was last here.
    private DateTimeOffset? _lastHere;
    private bool _isOverdue;

    /// <summary>A tournament's entry is paid for and not over between its rounds.</summary>
    public static bool IsPlaying(DisplayManager screens) => screens.CurrentPanel is BaseGameController or TournamentUpNextPanel;

    protected override void OnFrame()
    {
        _isOverdue |= IsTooLong(ComeBack());
        if (_isOverdue && !IsPlaying(_displayManager))
            StartAnew();
    }

    protected override void OnPause(bool paused)
    {
        if (!paused)
        {
            var away = ComeBack();
            _isOverdue |= IsTooLong(away);
            // Whoever has put the window away in the middle of a round plays it to its end first.
            var isDue = _isOverdue && !IsPlaying(_displayManager);
            Quill.Log($"Waking up after {away} seconds. => {(isDue ? "Relaunch" : "continue same session.")}");
            if (isDue)
            {
                StartAnew();
                return;
            }
        }
        _signalBus.Fire(new ZingwellPauseSignal { paused = paused });
    }

    /// <summary>How long nobody was here; below 0 when the clock was set back.</summary>
    private TimeSpan ComeBack()
    {
        var now = App.Clock.UtcNow;
        var away = now - (_lastHere ?? now);
        _lastHere = now;
        return away;
    }

    private static bool IsTooLong(TimeSpan away) =>
        Math.Abs(away.TotalSeconds) > VelmoraPrefs.Store.GetInt("maxBackgroundSeconds", DefaultSeconds);

    private void StartAnew()
    {
        _isOverdue = false;
        _signalBus.Fire<ZingwellReloadSignal>();
        _service.Disconnect();
    }
}
