using Microsoft.AspNetCore.Identity;

namespace Velmora.Server;

/// <summary>
/// Turns passwords into what is stored, and compares them with it. Each takes a tenth of a second by design, so they never have more
/// than half of the machine: the other half plays on. And no address has more than two at once.
/// </summary>
[Service]
internal sealed class Passwords(Lanes lanes, TimeProvider clock)
{
    /// <summary>For each time that it was his turn lately somebody comes a minute later in the line of his address.</summary>
    private static readonly TimeSpan Behind = TimeSpan.FromMinutes(1);

    private static readonly PasswordHasher<string> Hasher = new();

    // Compared when nobody has the address, so that the answer takes as long as for a wrong password.
    private static readonly Lazy<string> Nobodys = new(() => Hasher.HashPassword("", Ids.Password()));

    private readonly Attempts _turns = new(int.MaxValue, TimeSpan.FromMinutes(10), clock);
    private readonly SemaphoreSlim _free = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <param name="sender">The address that the request comes from.</param>
    /// <param name="whose">The player, or the e-mail address that somebody says he has.</param>
    public Task<string> Hash(string sender, string whose, string password) =>
        InTurn(sender, whose, () => Hasher.HashPassword("", password));

    /// <param name="sender">The address that the request comes from.</param>
    /// <param name="whose">The player, or the e-mail address that somebody says he has.</param>
    /// <param name="hash">None when there is no such player.</param>
    public Task<bool> Match(string sender, string whose, string? hash, string? password) =>
        InTurn(
            sender,
            whose,
            () => Hasher.VerifyHashedPassword("", hash ?? Nobodys.Value, password ?? "") != PasswordVerificationResult.Failed
        );

    private Task<T> InTurn<T>(string sender, string whose, Func<T> work)
    {
        // Somebody may sign in without end, and others at his address go first. Whoever tries it from elsewhere holds nobody up.
        var key = $"{sender} {whose}";
        var before = _turns.Taken(key);
        _turns.Take(key);
        // However many wait: a refusal would keep out whoever signs in beside somebody with a hundred guests.
        return lanes.Work(
            "password " + sender,
            async () =>
            {
                await _free.WaitAsync();
                try
                {
                    return work();
                }
                finally
                {
                    _free.Release();
                }
            },
            before * Behind
        );
    }
}
