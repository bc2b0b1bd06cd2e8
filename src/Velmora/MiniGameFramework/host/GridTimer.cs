namespace Velmora;

/// <summary>The round's stopwatch. All time counts: that of a stalled frame, and whether it runs or not that in the background.</summary>
public sealed class GridTimer : Component
{
    private double _appPauseTime;

    public float CurrentTime { get; private set; }
    public bool IsRunning { get; private set; }

    public void StartTimer() => IsRunning = true;

    public void ResumeTimer() => IsRunning = true;

    public void PauseTimer() => IsRunning = false;

    public void StopTimer() => IsRunning = false;

    /// <summary>Back to 0; a running timer goes on from there.</summary>
    public void ResetTimer() => CurrentTime = 0;

    protected override void OnFrame()
    {
        if (IsRunning)
            CurrentTime += App.Clock.Delta + App.Clock.Stalled;
    }

    protected override void OnPause(bool paused)
    {
        if (paused)
        {
            _appPauseTime = App.Clock.RawTime;
            return;
        }
        var away = (float)(App.Clock.RawTime - _appPauseTime);
        CurrentTime += away;
        Log.Info($"Seconds passed while paused added to timer: {away}");
    }
}
