namespace Velmora;

/// <summary>
/// Pictures are known by addresses at the picture host. While the build names none, the game server keeps them, and its
/// address may be another at every start: so only the request itself goes there.
/// </summary>
public static class ImageHost
{
    private const string Nobody = ".invalid";

    /// <summary>Uploads go to the game server, which wants to know the player. No other host may hear a session's token.</summary>
    public static bool IsGameServer => HardConfig.Current.imageHost.EndsWith(Nobody, StringComparison.Ordinal);

    public static string UploadAddress => Reach(HardConfig.Current.imageHost + "/v1_1/zingwell/upload");

    /// <summary>Where to ask for that picture now.</summary>
    public static string Reach(string address)
    {
        var host = HardConfig.Current.imageHost;
        if (!IsGameServer || !address.StartsWith(host + "/", StringComparison.Ordinal))
            return address;
        var server = NakamaSettings.ClientSettings;
        return $"{server.scheme}://{server.hostAddress}:{server.port}{address[host.Length..]}";
    }

    /// <summary>Whether two addresses are at the same host, by whichever scheme. Photos' addresses come from other players.</summary>
    public static bool Same(string address, string other) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri)
        && Uri.TryCreate(other, UriKind.Absolute, out var known)
        && uri.Scheme is "https" or "http"
        && uri.Authority == known.Authority;

    /// <summary>A file below that address. Paths may come from other players: one that leads elsewhere gives an empty text.</summary>
    public static string Below(string address, string path)
    {
        var names = path.Split('/');
        return names.Any(name => name is "" or "." or "..") ? "" : address + string.Join('/', names.Select(Uri.EscapeDataString));
    }
}
