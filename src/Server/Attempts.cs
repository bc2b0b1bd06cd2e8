namespace Velmora.Server;

/// <summary>How often something may be tried in a while. Kept in memory: strangers write nothing to the disk.</summary>
internal sealed class Attempts(int most, TimeSpan within, TimeProvider clock)
{
    private const int MostKnown = 500_000;

    private readonly Dictionary<string, (int Count, DateTimeOffset Until)> _known = new(StringComparer.OrdinalIgnoreCase);
    private int _tidyAt = 1000;

    /// <returns>False when not enough was left.</returns>
    public bool Take(string key, int amount = 1) => Take(key, amount, least: amount);

    /// <summary>For what may be more than usual by chance: nobody is stopped by the first that he does.</summary>
    /// <returns>False when nothing was left.</returns>
    public bool TakeSome(string key, int amount) => Take(key, amount, least: 1);

    /// <summary>
    /// For what others have a share in: it counts once the change is committed. Whoever is refused for something else would use it up, and
    /// nobody would see him.
    /// </summary>
    /// <returns>False when not enough was left.</returns>
    public bool Take(Work work, string key, int amount = 1)
    {
        if (Taken(key) + amount > most)
            return false;
        work.Afterwards(() => Take(key, amount));
        return true;
    }

    private bool Take(string key, int amount, int least)
    {
        lock (_known)
        {
            var now = clock.GetUtcNow();
            if (_known.Count >= _tidyAt)
            {
                foreach (var (old, (_, end)) in _known)
                {
                    if (end <= now)
                        _known.Remove(old);
                }
                // Somebody patient would fill the memory. Beginning anew gives him little.
                if (_known.Count > MostKnown)
                    _known.Clear();
                _tidyAt = 1000 + 2 * _known.Count;
            }
            var (count, until) = Running(key, now);
            if (count + least > most)
                return false;
            _known[key] = ((int)Math.Min((long)count + amount, int.MaxValue), until);
            return true;
        }
    }

    /// <summary>How much of it was taken in the running while.</summary>
    public int Taken(string key)
    {
        lock (_known)
            return Running(key, clock.GetUtcNow()).Count;
    }

    private (int Count, DateTimeOffset Until) Running(string key, DateTimeOffset now)
    {
        var known = _known.GetValueOrDefault(key);
        // One that ends later than any began while the clock was ahead.
        return known.Until <= now || known.Until > now + within ? (0, now + within) : known;
    }

    /// <summary>It does not count after all.</summary>
    public void GiveBack(string key, int amount = 1)
    {
        lock (_known)
        {
            // A new while may have begun since.
            if (_known.TryGetValue(key, out var known))
                _known[key] = known with { Count = Math.Max(0, known.Count - amount) };
        }
    }
}
