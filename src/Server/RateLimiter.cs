namespace Velmora.Server;

/// <summary>Limits how often something may be done in a period, which begins with the first time. The counts are lost at a restart.</summary>
internal sealed class RateLimiter(int max, TimeSpan period, TimeProvider clock)
{
    private readonly Dictionary<string, (int Count, DateTimeOffset Ends)> _counts = [];
    private int _tidyAt = 1000;

    /// <summary>Counts one, unless the limit is reached.</summary>
    /// <param name="key">Each key has its own count: a player, for example, or a network address.</param>
    /// <returns>False when the limit is reached.</returns>
    public bool Take(string key)
    {
        lock (_counts)
        {
            Tidy();
            var (count, ends) = Running(key);
            if (count >= max)
                return false;
            _counts[key] = (count + 1, ends);
            return true;
        }
    }

    /// <summary>The same, but counts only when the work is committed: a call that is refused for another reason does not count.</summary>
    public bool Take(Work work, string key)
    {
        if (Taken(key) >= max)
            return false;
        work.Afterwards(() => Take(key));
        return true;
    }

    /// <summary>The count of the running period.</summary>
    public int Taken(string key)
    {
        lock (_counts)
            return Running(key).Count;
    }

    /// <summary>Takes one back, such as a password that was right.</summary>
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
