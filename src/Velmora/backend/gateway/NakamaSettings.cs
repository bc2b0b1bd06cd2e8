using Newtonsoft.Json;

namespace Velmora;

/// <summary>Address and key of a game server.</summary>
public sealed class ClientSettings
{
    public string scheme = "";
    public string hostAddress = "";
    public int port;
    public string serverKey = "";

    public ClientSettings() { }

    /// <summary>Cleans up values that were copied from a message or a browser.</summary>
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
/// The game servers of this build. Values come from NakamaSettings.json. An environment variable overrides a single one: VELMORA_
/// and the name of the member. Never put keys into the code.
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

    /// <summary>The server runs inside this program. It cannot send e-mail.</summary>
    [JsonIgnore]
    public bool servesItself;

    /// <summary>
    /// Why the settings file is invalid, or null. The game asks to correct it instead of starting its built-in server, where the
    /// player would have another account.
    /// </summary>
    [JsonIgnore]
    public string? Fault { get; private set; }

    /// <summary>Key with which the test launcher calls the server without a session.</summary>
    public string httpKey = "";

    /// <summary>URL that returns the caller's country for a GET request. If empty, no country is looked up.</summary>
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

    /// <summary>Makes the next access read the file again.</summary>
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
