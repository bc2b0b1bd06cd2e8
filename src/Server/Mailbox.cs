using System.Globalization;
using System.Net.Mail;

namespace Velmora.Server;

/// <summary>Mails to many addresses come to one mailbox: those to ann+1@ and ann+2@ to ann@, and a host's name has several spellings.</summary>
internal static class Mailbox
{
    public const int LongestAddress = 254;
    private const int LongestName = 64;

    private static readonly IdnMapping _hostNames = new() { UseStd3AsciiRules = true };

    // Here only letters and digits count before the @. At all other hosts ann.lee and annlee are two people.
    private static readonly Dictionary<string, string> _lettersOnly = new()
    {
        ["gmail.com"] = "gmail.com",
        ["googlemail.com"] = "gmail.com",
        ["proton.me"] = "proton.me",
        ["protonmail.com"] = "protonmail.com",
        ["pm.me"] = "pm.me",
    };

    /// <returns>The plain address of the mailbox; none when the text is no e-mail address.</returns>
    public static string? Of(string email)
    {
        if (
            email.Length > LongestAddress
            || !MailAddress.TryCreate(email, out var address)
            || address.Address != email
            || address.User.Length > LongestName
            // Allowed between quotes, where a mailer may see a line's end or somebody else's address. And a terminal obeys some signs.
            || email.Any(letter => letter == '"' || char.IsWhiteSpace(letter) || char.IsControl(letter))
        )
        {
            return null;
        }
        string host;
        try
        {
            host = _hostNames.GetUnicode(_hostNames.GetAscii(address.Host)).TrimEnd('.').ToLowerInvariant();
        }
        catch (ArgumentException)
        {
            return null;
        }
        var name = address.User.Split('+')[0];
        return _lettersOnly.TryGetValue(host, out var known)
            ? $"{string.Concat(name.Where(char.IsLetterOrDigit))}@{known}"
            : $"{name}@{host}";
    }
}
