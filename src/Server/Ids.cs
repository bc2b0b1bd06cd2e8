using System.Security.Cryptography;

namespace Velmora.Server;

internal static class Ids
{
    // Without letters and digits that are easily taken for each other: players read these out to friends.
    private const string Readable = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";

    private const int Length = 24;

    /// <summary>24 hexadecimal digits.</summary>
    public static string New() => RandomNumberGenerator.GetHexString(Length, lowercase: true);

    /// <summary>Whether a text may have been one, of something that is gone.</summary>
    public static bool IsLike(string text) => text.Length == Length && text.All(char.IsAsciiHexDigitLower);

    /// <summary>The short id that other players type to find somebody. There are 28 million of five letters: then they grow.</summary>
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
