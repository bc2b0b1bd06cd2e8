namespace Velmora;

/// <summary>Fixed identifiers of a build, from its settings file.</summary>
public sealed class HardConfig
{
    public static HardConfig Current { get; } = Load();

    /// <summary>The application's identifier, for the attribution service.</summary>
    public string bundleId = "";
    public string adsAppKey = "";
    public string debugAdsAppKey = "";

    /// <summary>Scheme and host of the picture service.</summary>
    public string imageHost = "";

    private static HardConfig Load()
    {
        var config = new HardConfig();
        string path = Path.Combine(AppContext.BaseDirectory, "content", "settings", "app.json");
        if (File.Exists(path)) Json.Fill(File.ReadAllText(path), config);
        else Log.Error($"The build has no settings file {path}");
        return config;
    }
}
