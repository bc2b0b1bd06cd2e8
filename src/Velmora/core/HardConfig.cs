namespace Velmora;

/// <summary>Fixed identifiers and addresses of a build, from its settings file.</summary>
public sealed class HardConfig
{
    private static readonly string Folder = Path.Combine(AppContext.BaseDirectory, "content", "settings");

    public static HardConfig Current { get; } = Load();

    /// <summary>The application's identifier.</summary>
    public string bundleId = "";

    /// <summary>Links that begin with it open the app.</summary>
    public string linkScheme = "";
    public string storePage = "";

    /// <summary>While the address is a mere stand-in, nobody is sent there.</summary>
    public bool HasStore =>
        Uri.TryCreate(storePage, UriKind.Absolute, out var page) && !page.Host.EndsWith(".invalid", StringComparison.Ordinal);

    /// <summary>Beginning of the links that players share.</summary>
    public string shareLinks = "";

    /// <summary>Web pages of the terms of service and of the privacy policy.</summary>
    public string termsAddress = "",
        privacyAddress = "";

    /// <summary>Scheme and host of the picture service.</summary>
    public string imageHost = "";

    /// <summary>What the picture service is to do with an uploaded photo.</summary>
    public string photoUploadPreset = "",
        libraryUploadPreset = "",
        iconUploadPreset = "";

    /// <summary>Takes the pictures that go with log entries.</summary>
    public string debugUploadAddress = "";

    /// <summary>
    /// Where the operator's settings are fetched at every start; empty: from the file beside this one.
    /// <see cref="AddressableDynamicURL"/> says what may be left open in it.
    /// </summary>
    public string remoteSettingsAddress = "";

    /// <summary>Where the content that the operator publishes for the preview and for the live stage lies.</summary>
    public string previewBucket = "",
        liveBucket = "";

    /// <summary>The operator's settings as one JSON object; none when they cannot be had.</summary>
    public async Task<string?> FetchRemoteSettings(WebClient web)
    {
        if (remoteSettingsAddress.Length == 0)
            return await File.ReadAllTextAsync(Path.Combine(Folder, "remote.json"));
        var reply = await web.GetText(AddressableDynamicURL.ModifyURLByEnvironment(remoteSettingsAddress));
        return reply.Ok ? reply.Body : null;
    }

    private static HardConfig Load()
    {
        var config = new HardConfig();
        Json.Fill(File.ReadAllText(Path.Combine(Folder, "app.json")), config);
        return config;
    }
}
