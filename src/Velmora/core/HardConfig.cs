namespace Velmora;

/// <summary>Fixed ids and addresses of a build. They come from its settings file.</summary>
public sealed class HardConfig
{
    private static readonly string Folder = Path.Combine(AppContext.BaseDirectory, "content", "settings");

    public static HardConfig Current { get; } = Load();

    /// <summary>Id of the application.</summary>
    public string bundleId = "";

    /// <summary>Prefix of links that open the app.</summary>
    public string linkScheme = "";
    public string storePage = "";

    /// <summary>The store page is a real address and not a placeholder.</summary>
    public bool HasStore =>
        Uri.TryCreate(storePage, UriKind.Absolute, out var page) && !page.Host.EndsWith(".invalid", StringComparison.Ordinal);

    /// <summary>Prefix of the links that players share.</summary>
    public string shareLinks = "";

    /// <summary>Web pages of the terms of service and of the privacy policy.</summary>
    public string termsAddress = "",
        privacyAddress = "";

    /// <summary>Scheme and host of the image host.</summary>
    public string imageHost = "";

    /// <summary>Presets that tell the image host how to process an upload.</summary>
    public string photoUploadPreset = "",
        libraryUploadPreset = "",
        iconUploadPreset = "";

    /// <summary>Receives the screenshots of log entries.</summary>
    public string debugUploadAddress = "";

    /// <summary>
    /// URL of the operator's settings, which are loaded at every start. If empty, a local file is used.
    /// <see cref="AddressableDynamicURL"/> lists the placeholders that it may contain.
    /// </summary>
    public string remoteSettingsAddress = "";

    /// <summary>Buckets with the operator's content for the preview stage and the live stage.</summary>
    public string previewBucket = "",
        liveBucket = "";

    /// <summary>The operator's settings as a JSON object. Null if they cannot be loaded.</summary>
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
