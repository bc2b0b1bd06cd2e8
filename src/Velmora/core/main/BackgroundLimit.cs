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
    private bool _isOverdue,
        _hasPlayed;

    // The page with the result of the round to which the player came back too late; null until it opens.
    private IAppPanel? _result;

    /// <summary>A tournament's entry is paid for and not over between its rounds.</summary>
    public static bool IsPlaying(DisplayManager screens) => screens.CurrentPanel is BaseGameController or TournamentUpNextPanel;

    protected override void OnFrame()
    {
        if (IsDue(ComeBack()))
            StartAnew();
    }

    protected override void OnPause(bool paused)
    {
        if (!paused)
        {
            var away = ComeBack();
            var isDue = IsDue(away);
            Quill.Log($"Waking up after {away} seconds. => {(isDue ? "Relaunch" : "continue same session.")}");
            if (isDue)
            {
                StartAnew();
                return;
            }
        }
        _signalBus.Fire(new ZingwellPauseSignal { paused = paused });
    }

    /// <summary>Whether the app restarts now. A round is played to its end first, and the player leaves its result.</summary>
    private bool IsDue(TimeSpan away)
    {
        _isOverdue |= IsTooLong(away);
        if (!_isOverdue)
            return false;
        if (IsPlaying(_displayManager))
        {
            (_hasPlayed, _result) = (true, null);
            return false;
        }
        _result ??= _displayManager.CurrentPanel;
        return !_hasPlayed || _displayManager.CurrentPanel != _result;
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
        _isOverdue = _hasPlayed = false;
        _signalBus.Fire<ZingwellReloadSignal>();
        _service.Disconnect();
    }
}
