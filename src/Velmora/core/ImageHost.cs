namespace Velmora;

/// <summary>
/// Pictures are known by addresses at the picture host. While the build names none, the game server keeps them, and its
/// address may be another at every start: so only the request itself goes there.
/// </summary>
public static class ImageHost
{
    private const string Nobody = ".invalid";

    public static string UploadAddress => Reach(HardConfig.Current.imageHost + "/v1_1/zingwell/upload");

    /// <summary>Where to ask for that picture now.</summary>
    public static string Reach(string address)
    {
        var host = HardConfig.Current.imageHost;
        if (!host.EndsWith(Nobody, StringComparison.Ordinal) || !address.StartsWith(host + "/", StringComparison.Ordinal)) return address;
        var server = NakamaSettings.ClientSettings;
        return $"{server.scheme}://{server.hostAddress}:{server.port}{address[host.Length..]}";
    }

    /// <summary>A file below that address. Paths may come from other players: one that leads elsewhere gives an empty text.</summary>
    public static string Below(string address, string path)
    {
        var names = path.Split('/');
        return names.Any(name => name is "" or "." or "..") ? "" : address + string.Join('/', names.Select(Uri.EscapeDataString));
    }
}
