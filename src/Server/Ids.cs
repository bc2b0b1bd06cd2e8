using System.Security.Cryptography;

namespace Velmora.Server;

internal static class Ids
{
    // Without letters and digits that look alike: players read short IDs out to friends.
    private const string Readable = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";

    private const int Length = 24;

    /// <summary>24 hexadecimal digits.</summary>
    public static string New() => RandomNumberGenerator.GetHexString(Length, lowercase: true);

    /// <summary>Whether a text has the form of such an ID. What it named may be deleted.</summary>
    public static bool IsLike(string text) => text.Length == Length && text.All(char.IsAsciiHexDigitLower);

    /// <summary>A short ID, which players type to find a friend. It has five letters, or more once most of these 28 million are taken.</summary>
    public static string Short(Predicate<string> isTaken)
    {
        for (var tries = 0; ; tries++)
        {
            var id = RandomNumberGenerator.GetString(Readable, 5 + tries / 10);
            if (!isTaken(id))
                return id;
        }
    }

    public static string Password() => RandomNumberGenerator.GetString(Readable, 10);
}
