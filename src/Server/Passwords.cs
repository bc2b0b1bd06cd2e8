using Microsoft.AspNetCore.Identity;

namespace Velmora.Server;

/// <summary>
/// Turns passwords into what is stored, and compares them with it. Each takes a tenth of a second by design, so they never have more
/// than half of the machine: the other half plays on. And no address has more than two at once.
/// </summary>
[Service]
internal sealed class Passwords(Lanes lanes)
{
    private static readonly PasswordHasher<string> Hasher = new();

    // Compared when nobody has the address, so that the answer takes as long as for a wrong password.
    private static readonly Lazy<string> Nobodys = new(() => Hasher.HashPassword("", Ids.Password()));

    private readonly SemaphoreSlim _free = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <param name="sender">The address that the request comes from.</param>
    public Task<string> Hash(string sender, string password) => InTurn(sender, () => Hasher.HashPassword("", password));

    /// <param name="sender">The address that the request comes from.</param>
    /// <param name="hash">None when there is no such player.</param>
    public Task<bool> Match(string sender, string? hash, string? password) =>
        InTurn(sender, () => Hasher.VerifyHashedPassword("", hash ?? Nobodys.Value, password ?? "") != PasswordVerificationResult.Failed);

    private Task<T> InTurn<T>(string sender, Func<T> work) =>
        // However many wait: a refusal would keep out whoever signs in beside somebody with a hundred guests.
        lanes.Work(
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
            }
        );
}
