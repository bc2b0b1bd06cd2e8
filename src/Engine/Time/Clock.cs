namespace Engine;

/// <summary>All times of the app. The host moves it on once a frame; tests step and set it.</summary>
public sealed class Clock
{
    public const double FixedStep = 0.02;
    private const double LongestFrame = 0.1;

    private DateTimeOffset? _utcNow;
    private TimeZoneInfo _zone = TimeZoneInfo.Local;

    /// <summary>Seconds of this frame, scaled; a stalled frame counts as 0.1 s at most.</summary>
    public float Delta { get; private set; }

    /// <summary>Sum of <see cref="Delta"/>.</summary>
    public double Time { get; private set; }

    /// <summary>This frame, unscaled.</summary>
    public float RawDelta { get; private set; }

    /// <summary>Real seconds of this frame beyond the longest that counts; 0 unless the program was stalled.</summary>
    public float Stalled { get; private set; }

    /// <summary>Real seconds since start-up, background included.</summary>
    public double RawTime { get; private set; }

    /// <summary>The same, but a long frame counts like a short one: what the player did during it followed at once.</summary>
    public double SteadyTime { get; private set; }
    public float StepDelta => (float)FixedStep;

    /// <summary>Sum of the fixed steps.</summary>
    public double StepTime { get; internal set; }
    public long Frame { get; private set; }
    public float TimeScale { get; set; } = 1;

    public DateTimeOffset UtcNow => _utcNow ?? DateTimeOffset.UtcNow;
    public DateTime LocalNow => TimeZoneInfo.ConvertTime(UtcNow, _zone).DateTime;

    /// <summary>From now on the calendar stands still and moves with the frames only.</summary>
    public void SetCalendar(DateTimeOffset now, TimeZoneInfo? zone = null)
    {
        _utcNow = now;
        _zone = zone ?? TimeZoneInfo.Utc;
    }

    internal void Advance(double seconds)
    {
        Frame++;
        RawTime += seconds;
        RawDelta = (float)Math.Min(seconds, LongestFrame);
        Stalled = (float)Math.Max(0, seconds - LongestFrame);
        SteadyTime += RawDelta;
        Delta = RawDelta * TimeScale;
        Time += Delta;
        _utcNow += TimeSpan.FromSeconds(seconds);
    }

    /// <summary>Real time that passed without frames.</summary>
    internal void Skip(double seconds)
    {
        RawTime += seconds;
        _utcNow += TimeSpan.FromSeconds(seconds);
    }
}
