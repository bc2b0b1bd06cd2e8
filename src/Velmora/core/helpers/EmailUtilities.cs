using System.Globalization;
using System.Net.Mail;
using System.Text.RegularExpressions;

namespace Velmora;

public static partial class EmailUtilities
{
    // Timeout in milliseconds. Some texts that a player may type would keep the expressions busy for very long.
    private const int TimeoutMilliseconds = 250;

    [GeneratedRegex("(@)(.+)$", RegexOptions.None, TimeoutMilliseconds)]
    private static partial Regex Domain { get; }

    [GeneratedRegex(
        """^(?(")(".+?(?<!\\)"@)|(([0-9a-z]((\.(?!\.))|[-!#\$%&'\*\+/=\?\^`\{\}\|~\w])*)(?<=[0-9a-z])@))"""
            + """(?(\[)(\[(\d{1,3}\.){3}\d{1,3}\])|(([0-9a-z][-\w]*[0-9a-z]*\.)+[a-z0-9][\-a-z0-9]{0,22}[a-z0-9]))$""",
        RegexOptions.IgnoreCase,
        TimeoutMilliseconds
    )]
    private static partial Regex Address { get; }

    public static bool IsValidEmail(string? strIn)
    {
        if (string.IsNullOrEmpty(strIn))
            return false;
        try
        {
            return Address.IsMatch(Domain.Replace(strIn, DomainMapper));
        }
        catch (Exception e) when (e is ArgumentException or RegexMatchTimeoutException)
        {
            return false;
        }
    }

    /// <summary>Null for an empty text. Throws if the address is invalid, so check it first.</summary>
    public static MailAddress? SafeMailAddress(string? emailAddress) =>
        string.IsNullOrEmpty(emailAddress) ? null : new MailAddress(emailAddress);

    /// <summary>The "@" and the domain in ASCII form.</summary>
    public static string DomainMapper(Match match) => match.Groups[1].Value + new IdnMapping().GetAscii(match.Groups[2].Value);
}
