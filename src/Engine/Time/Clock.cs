namespace Engine;

/// <summary>All times of the app. The host advances it once a frame. Tests step and set it.</summary>
public sealed class Clock
{
    public const double FixedStep = 0.02;
    private const double MaxFrame = 0.1;

    private DateTimeOffset? _utcNow;
    private TimeZoneInfo _zone = TimeZoneInfo.Local;

    /// <summary>Scaled seconds of this frame. At most 0.1 before scaling, also after a stall.</summary>
    public float Delta { get; private set; }

    /// <summary>Sum of <see cref="Delta"/>.</summary>
    public double Time { get; private set; }

    /// <summary>Seconds of this frame without scaling, at most 0.1.</summary>
    public float RawDelta { get; private set; }

    /// <summary>Real seconds of this frame beyond 0.1. 0 unless the program was stalled.</summary>
    public float Stalled { get; private set; }

    /// <summary>Real seconds since the start, including time in the background.</summary>
    public double RawTime { get; private set; }

    /// <summary>
    /// Sum of <see cref="RawDelta"/>. Use it to compare the times of inputs: a stall between two of them counts only 0.1 s.
    /// </summary>
    public double SteadyTime { get; private set; }
    public float StepDelta => (float)FixedStep;

    /// <summary>Sum of the fixed steps.</summary>
    public double StepTime { get; internal set; }
    public long Frame { get; private set; }
    public float TimeScale { get; set; } = 1;

    public DateTimeOffset UtcNow => _utcNow ?? DateTimeOffset.UtcNow;
    public DateTime LocalNow => TimeZoneInfo.ConvertTime(UtcNow, _zone).DateTime;

    /// <summary>Sets the calendar for tests. From then on it only advances with the frames.</summary>
    public void SetCalendar(DateTimeOffset now, TimeZoneInfo? zone = null)
    {
        _utcNow = now;
        _zone = zone ?? TimeZoneInfo.Utc;
    }

    internal void Advance(double seconds)
    {
        Frame++;
        RawTime += seconds;
        RawDelta = (float)Math.Min(seconds, MaxFrame);
        Stalled = (float)Math.Max(0, seconds - MaxFrame);
        SteadyTime += RawDelta;
        Delta = RawDelta * TimeScale;
        Time += Delta;
        _utcNow += TimeSpan.FromSeconds(seconds);
    }

    /// <summary>Adds real time that has passed without frames.</summary>
    internal void Skip(double seconds)
    {
        RawTime += seconds;
        _utcNow += TimeSpan.FromSeconds(seconds);
    }
}
