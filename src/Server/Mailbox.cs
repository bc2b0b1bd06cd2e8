using System.Net.Mail;

namespace Velmora.Server;

internal static class Mailbox
{
    public const int MaxLength = 254;

    /// <summary>Whether a text is an e-mail address that every mail program reads in the same way.</summary>
    public static bool IsAddress(string text) =>
        text.Length <= MaxLength
        && MailAddress.TryCreate(text, out var address)
        && address.Address == text
        // Allowed between quotes, where a mailer may see the end of a line or a second address.
        && !text.Any(letter => letter == '"' || char.IsWhiteSpace(letter) || char.IsControl(letter));
}
