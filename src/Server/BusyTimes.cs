namespace Velmora.Server;

/// <summary>How long somebody has kept the machine busy lately, and when it was his turn.</summary>
internal sealed class BusyTime
{
    public double Seconds { get; set; }

    /// <summary>By the machine's clock.</summary>
    public long LastTurn { get; set; }

    public DateTimeOffset Asked { get; set; }
}

/// <summary>Remembers how long each has kept the machine busy. What was longer ago counts less and less.</summary>
internal sealed class BusyTimes(TimeSpan memory, TimeProvider clock)
{
    private static readonly TimeSpan Moment = TimeSpan.FromSeconds(1);

    private readonly Dictionary<string, BusyTime> _known = [];
    private DateTimeOffset _last;

    public BusyTime Of(string whose)
    {
        lock (_known)
        {
            var now = clock.GetUtcNow();
            if (now - _last is var passed && (passed >= Moment || passed < TimeSpan.Zero))
                Forget(now, passed);
            if (!_known.TryGetValue(whose, out var known))
                _known[whose] = known = new();
            known.Asked = now;
            return known;
        }
    }

    private void Forget(DateTimeOffset now, TimeSpan passed)
    {
        _last = now;
        // The clock was set back.
        if (passed < TimeSpan.Zero)
            _known.Clear();
        var left = Math.Exp(-passed / memory);
        foreach (var (whose, known) in _known)
        {
            known.Seconds *= left;
            // By then next to nothing is left, and nobody waits for so long.
            if (now - known.Asked > 5 * memory)
                _known.Remove(whose);
        }
    }
}
