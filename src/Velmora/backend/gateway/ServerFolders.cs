using System.Security.Cryptography;
using System.Text;

namespace Velmora;

/// <summary>
/// Gives each server its own folder for saved data. The operator of a server can read the device id and password that players
/// sign in with. If these were the same everywhere, the operator could use the players' accounts on other servers.
/// </summary>
public static class ServerFolders
{
    // Move the preferences last: they tell which player the other files belong to.
    private static readonly string[] Saves = ["data", "secrets", "secrets.key", "preferences"];

    /// <param name="all">The folders of the built-in server.</param>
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
    /// Folder name for a server. A server at home may get a new address, and two homes may use the same one, so without HTTPS the
    /// key identifies it. This does not protect the saves from the server's other players, who know the key too.
    /// </summary>
    private static string NameOf(ClientSettings server) =>
        server.scheme == "https"
            ? $"{Uri.EscapeDataString(server.hostAddress.ToLowerInvariant())}-{server.port}"
            : "key-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(server.serverKey)))[..16];

    /// <summary>
    /// Moves saves from the time before servers had folders of their own. A player who had joined a server then finds everything
    /// as before. The device id is copied too, for players who used both servers.
    /// </summary>
    private static void BringAlong(AppFolders all, string servers, string name)
    {
        // Continue a move that was interrupted.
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

    /// <summary>The saves belong to a player of the built-in server.</summary>
    private static bool AreOfOwnServer(AppFolders all)
    {
        var server = Path.Combine(all.Root, "server");
        if (!Directory.Exists(server))
            return false;
        using var preferences = new Preferences(Path.Combine(all.Root, "preferences"));
        var player = preferences.GetString("LoggedInUserID");
        // Also search the files beside the database, which hold the latest changes.
        return player.Length == 0
            || Directory
                .EnumerateFiles(server, "game.db*")
                .Any(file => File.ReadAllBytes(file).AsSpan().IndexOf(Encoding.UTF8.GetBytes(player)) >= 0);
    }
}
