namespace Velmora;

/// <summary>
/// The round's stopwatch. All time counts until it is stopped: that of a stalled frame, and whether it runs or not that in the
/// background.
/// </summary>
public sealed class GridTimer : Component
{
    private double _appPauseTime;
    private bool _started;

    public float CurrentTime { get; private set; }
    public bool IsRunning => _started && !Held;

    /// <summary>The time is taken: until the next reset nothing counts any more.</summary>
    public bool IsStopped { get; private set; }

    /// <summary>The host holds it, whatever the round does with it meanwhile.</summary>
    public bool Held { get; set; }

    public void StartTimer() => _started = true;

    public void ResumeTimer() => _started = true;

    public void PauseTimer() => _started = false;

    public void StopTimer() => (_started, IsStopped) = (false, true);

    /// <summary>Back to 0; a running timer goes on from there.</summary>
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
