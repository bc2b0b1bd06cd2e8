namespace Velmora;

/// <summary>
/// Finds the current address of pictures and uploads. If the build has no image host, the game server stores the pictures. Its
/// address may change at every start, so picture URLs always name the image host, and only requests use the server's address.
/// </summary>
public static class ImageHost
{
    private const string PlaceholderDomain = ".invalid";

    /// <summary>Uploads go to the game server and need the player's token. Never send the token to another host.</summary>
    public static bool IsGameServer => HardConfig.Current.imageHost.EndsWith(PlaceholderDomain, StringComparison.Ordinal);

    public static string UploadAddress => Reach(HardConfig.Current.imageHost + "/v1_1/zingwell/upload");

    /// <summary>The URL from which the picture can be loaded now.</summary>
    public static string Reach(string address)
    {
        var host = HardConfig.Current.imageHost;
        if (!IsGameServer || !address.StartsWith(host + "/", StringComparison.Ordinal))
            return address;
        var server = NakamaSettings.ClientSettings;
        return $"{server.scheme}://{server.hostAddress}:{server.port}{address[host.Length..]}";
    }

    /// <summary>Both URLs have the same host and port. The first one may come from another player and must use HTTP or HTTPS.</summary>
    public static bool Same(string address, string other) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri)
        && Uri.TryCreate(other, UriKind.Absolute, out var known)
        && uri.Scheme is "https" or "http"
        && uri.Authority == known.Authority;

    /// <summary>
    /// Appends a path to the address. Paths may come from other players, so one that is empty or leads outside gives an empty
    /// text.
    /// </summary>
    public static string Below(string address, string path)
    {
        var names = path.Split('/');
        return names.Any(name => name is "" or "." or "..") ? "" : address + string.Join('/', names.Select(Uri.EscapeDataString));
    }
}
