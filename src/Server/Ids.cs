using System.Security.Cryptography;

namespace Velmora.Server;

internal static class Ids
{
    // Without letters and digits that are easily taken for each other: players read these out to friends.
    private const string Readable = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";

    /// <summary>24 hexadecimal digits.</summary>
    public static string New() => RandomNumberGenerator.GetHexString(24, lowercase: true);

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
