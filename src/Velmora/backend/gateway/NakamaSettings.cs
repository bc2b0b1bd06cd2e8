using Newtonsoft.Json;

namespace Velmora;

/// <summary>Where a game server is reached.</summary>
public sealed class ClientSettings
{
    public string scheme = "";
    public string hostAddress = "";
    public int port;
    public string serverKey = "";

    public ClientSettings() { }

    /// <summary>Somebody has copied the values from a message or a browser.</summary>
    internal void Tidy()
    {
        (hostAddress, serverKey) = ((hostAddress ?? "").Trim().TrimEnd('/'), (serverKey ?? "").Trim());
        if (!hostAddress.Contains("://") || !Uri.TryCreate(hostAddress, UriKind.Absolute, out var address))
            return;
        (scheme, hostAddress) = (address.Scheme, address.Host);
        if (!address.IsDefaultPort || address.OriginalString.EndsWith($":{address.Port}", StringComparison.Ordinal))
            port = address.Port;
    }

    public ClientSettings(string hostAddress, string scheme, int port, string? serverKey)
    {
        this.hostAddress = hostAddress;
        this.scheme = scheme;
        this.port = port;
        this.serverKey = serverKey ?? NakamaSettings.Instance.defaultServerKey;
    }
}

/// <summary>
/// The build's server stages. The values come from the settings file NakamaSettings.json; an environment variable named
/// VELMORA_ and the member takes the place of a single one. No key stands in the code.
/// </summary>
public sealed class NakamaSettings
{
    public const string previewStage = "preview";
    public const string liveStage = "live";
    public const string localStage = "local";

    private const string VariablePrefix = "VELMORA_";
    private static NakamaSettings? _instance;

    public bool previewBuild = true;
    public bool debugBuild;
    public bool useCustomClientSettings;
    public string heroicRemoteHostAdress_STAGING = "localhost";
    public string? heroicRemoteServerKey_STAGING;
    public string heroicRemoteHostAdress_LIVE = "localhost";
    public string? heroicRemoteServerKey_LIVE;
    public string defaultServerKey = "";
    public ClientSettings customClientSettings = new();

    /// <summary>The server runs inside this program: nobody sends the mails that it writes.</summary>
    [JsonIgnore]
    public bool servesItself;

    /// <summary>
    /// Why the file counts for nothing. The game asks to have it put right: on a server of its own its player would be somebody else.
    /// </summary>
    [JsonIgnore]
    public string? Fault { get; private set; }

    /// <summary>Lets the test launcher ask the server without a session.</summary>
    public string httpKey = "";

    /// <summary>Answers a GET with the caller's country; empty: nobody is asked.</summary>
    public string countryLookupAddress = "";

    public static NakamaSettings Instance
    {
        get =>
            _instance ??= Load(
                Path.Combine(AppContext.BaseDirectory, "content", "settings", "NakamaSettings.json"),
                Environment.GetEnvironmentVariable
            );
        set => _instance = value;
    }

    /// <summary>The next look reads the file anew.</summary>
    public static void Forget() => _instance = null;

    public static bool PreviewBuild
    {
        get => Instance.previewBuild;
        set => Instance.previewBuild = value;
    }
    public static bool DebugBuild
    {
        get => Instance.debugBuild;
        set => Instance.debugBuild = value;
    }
    public static string ApiStage => PreviewBuild ? previewStage : liveStage;
    public bool UseCustomClientSettings => useCustomClientSettings;

    public static ClientSettings ClientSettings =>
        Instance switch
        {
            { previewBuild: true, useCustomClientSettings: true } own => own.customClientSettings,
            { previewBuild: true } staging => new(
                staging.heroicRemoteHostAdress_STAGING,
                "https",
                443,
                staging.heroicRemoteServerKey_STAGING
            ),
            var live => new(live.heroicRemoteHostAdress_LIVE, "https", 443, live.heroicRemoteServerKey_LIVE),
        };

    internal static NakamaSettings Load(string path, Func<string, string?> variable)
    {
        var settings = new NakamaSettings();
        try
        {
            if (File.Exists(path) && !Json.Fill(File.ReadAllText(path), settings))
                settings.Fault = $"{path} cannot be read. Perhaps a comma or a quotation mark is missing.";
        }
        catch (JsonException wrongValue)
        {
            settings.Fault = $"{path} cannot be used. {wrongValue.Message}";
        }
        foreach (var member in typeof(NakamaSettings).GetFields())
        {
            if (member.IsLiteral || variable(VariablePrefix + member.Name) is not { Length: > 0 } text)
                continue;
            if (member.FieldType == typeof(string))
                member.SetValue(settings, text);
            else if (bool.TryParse(text, out var flag) && member.FieldType == typeof(bool))
                member.SetValue(settings, flag);
            else if (member.FieldType == typeof(ClientSettings))
                Json.Fill(text, settings.customClientSettings);
        }
        (settings.customClientSettings ??= new()).Tidy();
        return settings;
    }
}
