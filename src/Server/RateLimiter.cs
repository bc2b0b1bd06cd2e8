namespace Velmora.Server;

/// <summary>Limits how often something may be done in a period. The period begins with the first time. Kept in memory: a restart forgets it.</summary>
internal sealed class RateLimiter(int most, TimeSpan period, TimeProvider clock)
{
    private readonly Dictionary<string, (int Count, DateTimeOffset Ends)> _counts = [];
    private int _tidyAt = 1000;

    /// <summary>Counts one more.</summary>
    /// <param name="key">Who does it, or to what.</param>
    /// <returns>False when it was done too often.</returns>
    public bool Take(string key)
    {
        lock (_counts)
        {
            Tidy();
            var (count, ends) = Running(key);
            if (count >= most)
                return false;
            _counts[key] = (count + 1, ends);
            return true;
        }
    }

    /// <summary>As <see cref="Take(string)"/>, but counts only when the change is committed: a call that is refused for another reason is free.</summary>
    public bool Take(Work work, string key)
    {
        if (Taken(key) >= most)
            return false;
        work.Afterwards(() => Take(key));
        return true;
    }

    /// <summary>How often it was done in the running period.</summary>
    public int Taken(string key)
    {
        lock (_counts)
            return Running(key).Count;
    }

    /// <summary>Takes back one that does not count after all.</summary>
    public void GiveBack(string key)
    {
        lock (_counts)
        {
            if (_counts.TryGetValue(key, out var known) && known.Count > 0)
                _counts[key] = known with { Count = known.Count - 1 };
        }
    }

    private (int Count, DateTimeOffset Ends) Running(string key)
    {
        var now = clock.GetUtcNow();
        // A period that ends too late began while the clock was ahead.
        return _counts.TryGetValue(key, out var known) && known.Ends > now && known.Ends <= now + period ? known : (0, now + period);
    }

    private void Tidy()
    {
        if (_counts.Count < _tidyAt)
            return;
        foreach (var (key, (_, ends)) in _counts)
        {
            if (ends <= clock.GetUtcNow())
                _counts.Remove(key);
        }
        _tidyAt = 1000 + 2 * _counts.Count;
    }
}
