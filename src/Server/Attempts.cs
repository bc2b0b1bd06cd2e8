using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Security.Cryptography;

namespace Velmora.Server;

/// <summary>How often something may be tried in a while. Kept in memory: strangers write nothing to the disk.</summary>
internal sealed class Attempts(int most, TimeSpan within, TimeProvider clock)
{
    private const int MostKnown = 250_000;

    // By a short sign of the key: keys are up to an e-mail address long, and a patient crowd has hundreds of thousands remembered in each of
    // a dozen of these.
    private readonly Dictionary<long, (int Count, DateTime Until)> _known = [];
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

    private DateTime Now => clock.GetUtcNow().UtcDateTime;

    private static long Sign(string key) =>
        BinaryPrimitives.ReadInt64LittleEndian(SHA256.HashData(MemoryMarshal.AsBytes(Texts.InSmallLetters(key).AsSpan())));

    private bool Take(string key, int amount, int least)
    {
        var sign = Sign(key);
        lock (_known)
        {
            var now = Now;
            if (_known.Count >= _tidyAt)
            {
                foreach (var (old, (_, end)) in _known)
                {
                    if (end <= now)
                        _known.Remove(old);
                }
                // Somebody patient would fill the memory. Who has taken least is forgotten, or he would begin anew with what he has used up.
                if (_known.Count > MostKnown)
                {
                    foreach (var (few, _) in _known.OrderBy(one => one.Value.Count).Take(_known.Count - MostKnown / 2).ToList())
                        _known.Remove(few);
                }
                _tidyAt = 1000 + 2 * _known.Count;
            }
            var (count, until) = Running(sign, now);
            if (count + least > most)
                return false;
            _known[sign] = ((int)Math.Min((long)count + amount, int.MaxValue), until);
            return true;
        }
    }

    /// <summary>How much of it was taken in the running while.</summary>
    public int Taken(string key)
    {
        var sign = Sign(key);
        lock (_known)
            return Running(sign, Now).Count;
    }

    private (int Count, DateTime Until) Running(long sign, DateTime now)
    {
        var known = _known.GetValueOrDefault(sign);
        // One that ends later than any began while the clock was ahead.
        return known.Until <= now || known.Until > now + within ? (0, now + within) : known;
    }

    /// <summary>It does not count after all.</summary>
    public void GiveBack(string key, int amount = 1)
    {
        var sign = Sign(key);
        lock (_known)
        {
            // A new while may have begun since.
            if (_known.TryGetValue(sign, out var known))
                _known[sign] = known with { Count = Math.Max(0, known.Count - amount) };
        }
    }
}
