using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace Velmora;

/// <summary>
/// Keeps apart what the game saves for each server that it joins. Whoever runs one learns what signs a player in there: with the same device
/// and password he would have her accounts on all others.
/// </summary>
public static class ServerFolders
{
    private static readonly IPNetwork[] Homes =
    [
        .. new[]
        {
            "10.0.0.0/8",
            "127.0.0.0/8",
            "169.254.0.0/16",
            "172.16.0.0/12",
            "192.168.0.0/16",
            "::1/128",
            "fc00::/7",
            "fe80::/10",
        }.Select(IPNetwork.Parse),
    ];

    /// <param name="all">The game's own server and the first one joined use these themselves, as they did before servers were kept apart.</param>
    public static AppFolders Choose(AppFolders all, ClientSettings server)
    {
        if (server.serverKey.Length == 0)
            return all;
        var name = NameOf(server);
        var note = Path.Combine(all.Root, "first-server");
        var first = File.Exists(note) ? File.ReadAllText(note) : "";
        // A bad disk makes nobody a new player.
        if (first.Length == 0 || first.Any(char.IsControl))
            SafeFile.Write(note, first = name);
        return first == name ? all : new(Path.Combine(all.Root, "servers", name));
    }

    /// <summary>A machine at home gets another number by itself, and in two homes two may have the same: there the key tells which one it is.</summary>
    private static string NameOf(ClientSettings server) =>
        IPAddress.TryParse(server.hostAddress, out var number) && Homes.Any(home => home.Contains(number))
            ? "home-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(server.serverKey)))[..16]
            : $"{Uri.EscapeDataString(server.hostAddress.ToLowerInvariant())}-{server.port}";
}
