using System.Security.Cryptography;
using System.Text;

namespace Velmora;

/// <summary>
/// Keeps apart what the game saves for its own server and for each that it joins. Whoever runs one learns what signs a player in there: with the
/// same device and password he would have her accounts on all others.
/// </summary>
public static class ServerFolders
{
    // The last one tells whose they are.
    private static readonly string[] Saves = ["data", "secrets", "secrets.key", "preferences"];

    /// <param name="all">The game's own server uses these themselves.</param>
    public static AppFolders Choose(AppFolders all, ClientSettings server)
    {
        if (server.serverKey.Length == 0)
            return all;
        var (servers, name) = (Path.Combine(all.Root, "servers"), NameOf(server));
        if (!Directory.Exists(servers))
            BringAlong(all, servers, name);
        return new(Path.Combine(servers, name));
    }

    /// <summary>
    /// A machine at home gets another number by itself, and in two homes two may have the same: there the key tells which one it is. Its players
    /// know it, but what is sent without encryption keeps nothing from them anyway.
    /// </summary>
    private static string NameOf(ClientSettings server) =>
        server.scheme == "https"
            ? $"{Uri.EscapeDataString(server.hostAddress.ToLowerInvariant())}-{server.port}"
            : "key-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(server.serverKey)))[..16];

    /// <summary>
    /// Before servers were kept apart, whoever had joined one played there with the app's own saves, and finds all as it was. The device also
    /// signs in who has played on both.
    /// </summary>
    private static void BringAlong(AppFolders all, string servers, string name)
    {
        // Goes on where a killed process left off.
        var next = servers + ".new";
        var folder = Directory.CreateDirectory(Path.Combine(next, name)).FullName;
        SafeFile.Write(Path.Combine(folder, "device"), all.DeviceId, ownerOnly: true);
        if (!AreOfOwnServer(all))
        {
            foreach (var (from, to) in Saves.Select(one => (Path.Combine(all.Root, one), Path.Combine(folder, one))))
            {
                if (Path.Exists(from) && !Path.Exists(to))
                    Directory.Move(from, to);
            }
        }
        Directory.Move(next, servers);
    }

    /// <summary>Whether their player is one of the game's own server.</summary>
    private static bool AreOfOwnServer(AppFolders all)
    {
        var server = Path.Combine(all.Root, "server");
        if (!Directory.Exists(server))
            return false;
        using var preferences = new Preferences(Path.Combine(all.Root, "preferences"));
        var player = preferences.GetString("LoggedInUserID");
        // What was saved last may lie beside the database.
        return player.Length == 0
            || Directory
                .EnumerateFiles(server, "game.db*")
                .Any(file => File.ReadAllBytes(file).AsSpan().IndexOf(Encoding.UTF8.GetBytes(player)) >= 0);
    }
}
