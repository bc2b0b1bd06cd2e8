using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Identity;

namespace Velmora.Server;

/// <summary>
/// Hashes passwords and compares them with stored hashes. Each takes a tenth of a second by design, so they use at most half of the
/// processor cores: the others are free for other calls.
/// </summary>
[Service]
internal sealed class Passwords(Keys keys, RateLimits limits)
{
    /// <summary>Marks the stored form of a mailed password. No hash begins with it.</summary>
    private const char Signed = '=';

    private static readonly PasswordHasher<string> Hasher = new();

    // Compared when there is no such account. Otherwise a quick answer would tell that the address is unknown.
    private static readonly Lazy<string> Nobodys = new(() => Hasher.HashPassword("", Ids.Password()));

    private readonly SemaphoreSlim _free = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <param name="sender">The network address of the request.</param>
    /// <param name="gone">Ends the wait when the caller has hung up.</param>
    public Task<string> Hash(string password, string sender, CancellationToken gone) =>
        InTurn(() => Hasher.HashPassword("", password), sender, gone);

    /// <summary>Whether one of the typed passwords matches the stored hash.</summary>
    /// <param name="hash">Null when there is no such account.</param>
    /// <param name="begin">Runs right before they are compared, and may refuse it.</param>
    /// <param name="sender">The network address of the request.</param>
    /// <param name="gone">Ends the wait when the caller has hung up.</param>
    public Task<bool> Match(string? hash, IReadOnlyCollection<string?> typed, Action begin, string sender, CancellationToken gone) =>
        InTurn(
            () =>
            {
                begin();
                var stored = hash is null or [Signed, ..] ? Nobodys.Value : hash;
                return typed.Any(one => Hasher.VerifyHashedPassword("", stored, one ?? "") != PasswordVerificationResult.Failed);
            },
            sender,
            gone
        );

    /// <summary>The stored form of a mailed password. It is random, so a quick signature is enough.</summary>
    /// <param name="typed">The password as the player copies it from the mail, perhaps in small letters and with spaces around it.</param>
    public string SignMailed(string? typed) => Sign(typed?.Trim().ToUpperInvariant() ?? "");

    public string Sign(string text) =>
        Signed + Convert.ToHexString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(keys.Token), Encoding.UTF8.GetBytes(text)));

    private async Task<T> InTurn<T>(Func<T> work, string sender, CancellationToken gone)
    {
        using var turn = await limits.WaitForSlowWork(sender, gone);
        await _free.WaitAsync(gone);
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
