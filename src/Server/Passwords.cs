using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Identity;

namespace Velmora.Server;

/// <summary>
/// Turns passwords into what is stored, and compares them with it. Each takes a tenth of a second by design, so they use at most half of the
/// processors: the other half is for the players.
/// </summary>
[Service]
internal sealed class Passwords(Keys keys, RateLimits limits)
{
    /// <summary>No hash begins like this.</summary>
    private const char Signed = '=';

    private static readonly PasswordHasher<string> Hasher = new();

    // Compared when there is no such account, so that the answer takes as long as for a wrong password.
    private static readonly Lazy<string> Nobodys = new(() => Hasher.HashPassword("", Ids.Password()));

    private readonly SemaphoreSlim _free = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <param name="sender">The network address of the request.</param>
    /// <param name="gone">Ends the wait when the caller has hung up.</param>
    public Task<string> Hash(string password, string sender, CancellationToken gone) =>
        InTurn(() => Hasher.HashPassword("", password), sender, gone);

    /// <summary>Whether one of the typed passwords is the one that is stored.</summary>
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
    /// <param name="typed">As a player reads it off the mail: in small letters too, and with blanks around it.</param>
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
