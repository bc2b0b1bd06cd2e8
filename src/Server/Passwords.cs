using Microsoft.AspNetCore.Identity;

namespace Velmora.Server;

/// <summary>
/// Turns passwords into what is stored, and compares them with it. Each takes a tenth of a second by design, so they never have more
/// than half of the machine: the other half plays on.
/// </summary>
[Service]
internal sealed class Passwords
{
    private static readonly PasswordHasher<string> Hasher = new();

    // Compared when nobody has the address, so that the answer takes as long as for a wrong password.
    private static readonly Lazy<string> Nobodys = new(() => Hasher.HashPassword("", Ids.Password()));

    private readonly SemaphoreSlim _free = new(Math.Max(1, Environment.ProcessorCount / 2));

    public Task<string> Hash(string password) => InTurn(() => Hasher.HashPassword("", password));

    /// <param name="hash">None when there is no such player.</param>
    public Task<bool> Match(string? hash, string? password) =>
        InTurn(() => Hasher.VerifyHashedPassword("", hash ?? Nobodys.Value, password ?? "") != PasswordVerificationResult.Failed);

    private async Task<T> InTurn<T>(Func<T> work)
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
}
