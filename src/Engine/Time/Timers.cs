/*
 * Fires timers on the clock's scaled time, once for each pass of Run that finds them due. After
 * and Every create timers from an action, and CreateTimer does so for callers that know only
 * TimeProvider. Access to the list is locked, while actions run outside the lock, so an action can
 * add timers itself. Dispose only sets a flag, and the end of Run removes the flagged timers.
 */
namespace Engine;

/// <summary>
/// Timers that run with the frames, on scaled time. As a <see cref="TimeProvider"/> it also drives <c>Task.Delay</c> and
/// reactive streams, so that a test can step them.
/// </summary>
public sealed class Timers(Clock clock) : TimeProvider
{
    private const double Tolerance = 1e-6;
    private readonly List<Timer> _timers = [];
    private readonly Lock _lock = new();

    /// <summary>
    /// Calls the action after some seconds. With <paramref name="repeatEvery"/> above 0, repeats it until disposed.
    /// </summary>
    public IDisposable After(double seconds, Action action, double repeatEvery = 0) =>
        Add(new Timer(this, action) { Due = clock.Time + seconds, Period = repeatEvery > 0 ? repeatEvery : double.PositiveInfinity });

    public IDisposable Every(double seconds, Action action) => After(seconds, action, seconds);

    public override DateTimeOffset GetUtcNow() => clock.UtcNow;

    /// <summary>
    /// Timestamps are scaled time in ticks: a clock time of 1.5 gives 15,000,000. Durations
    /// measured with them follow the scaled clock.
    /// </summary>
    public override long GetTimestamp() => (long)(clock.Time * TimestampFrequency);

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = new Timer(this, () => callback(state));
        // Must come before Add, so that Run does not meet a timer without its times.
        timer.Change(dueTime, period);
        return Add(timer);
    }

    private Timer Add(Timer timer)
    {
        lock (_lock)
            _timers.Add(timer);
        return timer;
    }

    internal void Run()
    {
        int count;
        // Timers added by an action lie beyond this count and wait for the next pass. Removal
        // comes after the loop, so indexes stay valid.
        lock (_lock)
            count = _timers.Count;
        for (var i = 0; i < count; i++)
        {
            Timer timer;
            lock (_lock)
                timer = _timers[i];
            if (timer.Ended || clock.Time + Tolerance < timer.Due)
                continue;
            // Set before the action, so that a Change inside the action wins. With Due 5 and
            // Period 1, a run at 5.2 gives 6, but a run at 8 gives 8, not a backlog of 6, 7 and 8.
            if (double.IsInfinity(timer.Period))
                timer.Due = double.PositiveInfinity;
            else
                timer.Due = Math.Max(timer.Due + timer.Period, clock.Time);
            try
            {
                timer.Action();
            }
            catch (Exception e)
            {
                Log.Error("A timer's action failed", e);
            }
            // A single timer has ended, unless its action started it again.
            if (double.IsInfinity(timer.Due) && timer.Once)
                timer.Dispose();
        }
        lock (_lock)
            _timers.RemoveAll(static t => t.Ended);
    }

    internal sealed class Timer(Timers owner, Action action) : ITimer
    {
        public readonly Action Action = action;
        public double Due = double.PositiveInfinity,
            Period = double.PositiveInfinity;
        public volatile bool Ended;
        /// <summary>
        /// Cleared by Change, so a timer from CreateTimer stays listed after it fires and can be
        /// started again until disposed.
        /// </summary>
        public bool Once = true;

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            Once = false;
            // A negative due time, such as Timeout.InfiniteTimeSpan, switches the timer off. Zero
            // makes it due in the next pass.
            Due = dueTime < TimeSpan.Zero ? double.PositiveInfinity : owner.Now + dueTime.TotalSeconds;
            Period = period <= TimeSpan.Zero ? double.PositiveInfinity : period.TotalSeconds;
            return !Ended;
        }

        public void Dispose() => Ended = true;

        public ValueTask DisposeAsync()
        {
            Dispose();
            return ValueTask.CompletedTask;
        }
    }

    private double Now => clock.Time;
}
