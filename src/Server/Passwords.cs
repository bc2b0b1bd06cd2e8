using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Identity;

namespace Velmora.Server;

/// <summary>
/// Turns passwords into what is stored, and compares them with it. Each takes a tenth of a second by design, so they never have more
/// than half of the machine: the other half plays on.
/// </summary>
[Service]
internal sealed class Passwords(Keys keys)
{
    /// <summary>No hash begins like this.</summary>
    private const char Signed = '=';

    private static readonly PasswordHasher<string> Hasher = new();

    // Compared when nobody has the address, so that the answer takes as long as for a wrong password.
    private static readonly Lazy<string> Nobodys = new(() => Hasher.HashPassword("", Ids.Password()));

    private readonly SemaphoreSlim _free = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <param name="begin">Runs when it is his turn, and may refuse.</param>
    /// <param name="gone">Whoever has hung up waits no more.</param>
    public Task<string> Hash(string password, Action begin, CancellationToken gone) =>
        InTurn(() => Hasher.HashPassword("", password), begin, gone);

    /// <summary>
    /// What is stored of a password that the server has made up. No word of a person's hides behind it that somebody could try, so it takes
    /// no time.
    /// </summary>
    public string Sign(string madeUp) =>
        Signed + Convert.ToHexString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(keys.Token), Encoding.UTF8.GetBytes(madeUp)));

    /// <param name="hash">None when there is no such player.</param>
    /// <param name="begin">Runs when it is his turn, and may refuse.</param>
    public Task<bool> Match(string? hash, string? password, Action begin, CancellationToken gone) =>
        InTurn(
            () =>
                Hasher.VerifyHashedPassword("", hash is null or [Signed, ..] ? Nobodys.Value : hash, password ?? "")
                != PasswordVerificationResult.Failed,
            begin,
            gone
        );

    private async Task<T> InTurn<T>(Func<T> work, Action begin, CancellationToken gone)
    {
        await _free.WaitAsync(gone);
        try
        {
            begin();
            return work();
        }
        finally
        {
            _free.Release();
        }
    }
}
