namespace Velmora;

/// <summary>
/// Restarts the app if the player was away for too long. After a shorter time, it only sends a signal. Sleep mode and a changed
/// clock also count as time away, because the date may have changed.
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

    // Time of the last frame with the player present.
    private DateTimeOffset? _lastHere;
    private bool _isOverdue,
        _hasPlayed;

    // The result screen of the round that was open when the restart became due. Null until it opens.
    private IAppPanel? _result;

    /// <summary>A round or tournament is running. A tournament counts between its rounds too, because the player has paid for it.</summary>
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

    /// <summary>The app must restart now. It waits until the player has finished the round and left the result screen.</summary>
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

    /// <summary>The time since the last check. Negative if the clock was set back.</summary>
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
