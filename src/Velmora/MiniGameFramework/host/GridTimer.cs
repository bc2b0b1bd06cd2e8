namespace Velmora;

/// <summary>
/// The stopwatch of a round. It also counts frames that hang. Time in the background counts even while the stopwatch is paused.
/// Nothing counts after it was stopped.
/// </summary>
public sealed class GridTimer : Component
{
    private double _appPauseTime;
    private bool _started;

    public float CurrentTime { get; private set; }
    public bool IsRunning => _started && !Held;

    /// <summary>The time is final: nothing more counts until the next reset.</summary>
    public bool IsStopped { get; private set; }

    /// <summary>The host pauses the stopwatch. The game cannot override this.</summary>
    public bool Held { get; set; }

    public void StartTimer() => _started = true;

    public void ResumeTimer() => _started = true;

    public void PauseTimer() => _started = false;

    public void StopTimer() => (_started, IsStopped) = (false, true);

    /// <summary>Resets the time to 0. A running stopwatch continues from there.</summary>
    public void ResetTimer() => (CurrentTime, IsStopped) = (0, false);

    protected override void OnFrame()
    {
        if (IsRunning && !IsStopped)
            CurrentTime += App.Clock.Delta + App.Clock.Stalled;
    }

    protected override void OnPause(bool paused)
    {
        if (paused)
        {
            _appPauseTime = App.Clock.RawTime;
            return;
        }
        if (IsStopped)
            return;
        var away = (float)(App.Clock.RawTime - _appPauseTime);
        CurrentTime += away;
        Log.Info($"Seconds passed while paused added to timer: {away}");
    }
}
