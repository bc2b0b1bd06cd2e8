using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Identity;

namespace Velmora.Server;

/// <summary>
/// Turns passwords into what is stored, and compares them with it. Each takes a tenth of a second by design, so they never have more
/// than half of the machine: the other half plays on. And no address has more than two at once.
/// </summary>
[Service]
internal sealed class Passwords(Lanes lanes, Keys keys)
{
    /// <summary>As if he had had more turns than somebody has in an hour who signs in by hand.</summary>
    private static readonly TimeSpan BehindOlder = TimeSpan.FromMinutes(10);

    /// <summary>
    /// The newness of an address that no player has. Anybody can invent thousands: whoever signs in goes first, also where somebody has
    /// guessed at his account.
    /// </summary>
    public const long OfNobody = 4;

    /// <summary>No hash begins like this.</summary>
    private const char Signed = '=';

    private static readonly PasswordHasher<string> Hasher = new();

    // Compared when nobody has the address, so that the answer takes as long as for a wrong password.
    private static readonly Lazy<string> Nobodys = new(() => Hasher.HashPassword("", Ids.Password()));

    private readonly SemaphoreSlim _free = new(Math.Max(1, Environment.ProcessorCount / 2));

    /// <param name="Sender">The address that the request comes from.</param>
    /// <param name="Whose">The player, or the e-mail address that somebody says he has.</param>
    /// <param name="Newness">Of the player. Anybody can be thousands of new ones, each of whom has never signed in before.</param>
    /// <param name="Gone">Whoever has hung up waits no more: with every call that he leaves behind the line would grow.</param>
    public sealed record Asking(string Sender, string Whose, long Newness, CancellationToken Gone);

    /// <param name="begin">Runs when it is his turn, and may refuse.</param>
    public Task<string> Hash(Asking asking, string password, Action begin) =>
        InTurn(asking, () => Hasher.HashPassword("", password), begin);

    /// <summary>
    /// What is stored of a password that the server has made up. No word of a person's hides behind it that somebody could try, so it takes
    /// no time.
    /// </summary>
    public string Sign(string madeUp) =>
        Signed + Convert.ToHexString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(keys.Token), Encoding.UTF8.GetBytes(madeUp)));

    /// <param name="hash">None when there is no such player.</param>
    /// <param name="begin">Runs when it is his turn, and may refuse.</param>
    public Task<bool> Match(Asking asking, string? hash, string? password, Action? begin = null) =>
        InTurn(
            asking,
            () =>
                Hasher.VerifyHashedPassword("", hash is null or [Signed, ..] ? Nobodys.Value : hash, password ?? "")
                != PasswordVerificationResult.Failed,
            begin
        );

    private Task<T> InTurn<T>(Asking asking, Func<T> work, Action? begin = null) =>
        // Whoever tries it from elsewhere holds nobody up.
        lanes.Fairly(
            "password " + asking.Sender,
            asking.Whose,
            async () =>
            {
                begin?.Invoke();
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
            asking.Gone,
            asking.Newness * BehindOlder
        );
}
