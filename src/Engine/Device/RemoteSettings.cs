using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine;

public enum SettingsOrigin
{
    Default,
    Cached,
    Fresh,
}

/// <summary>Settings that the operator changes without a new version: fetched at start, else the last ones seen.</summary>
/// <param name="source">Gives the settings as one JSON object, or none when they cannot be had.</param>
/// <param name="cacheFile">Keeps the last ones.</param>
public sealed class RemoteSettings(Func<Task<string?>> source, string cacheFile)
{
    private JObject _values = [];

    public SettingsOrigin Origin { get; private set; }

    public async Task Fetch()
    {
        if (Parse(await source()) is { } fresh)
        {
            (_values, Origin) = (fresh, SettingsOrigin.Fresh);
            SafeFile.Write(cacheFile, fresh.ToString(Formatting.None), waitForDisk: false);
        }
        else if (File.Exists(cacheFile) && Parse(File.ReadAllText(cacheFile)) is { } cached)
        {
            (_values, Origin) = (cached, SettingsOrigin.Cached);
        }
    }

    /// <summary>A value as JSON text, to be laid over a record.</summary>
    public string GetJson(string key, string fallback = "{}") =>
        _values[key] is { } value
            ? value.Type == JTokenType.String
                ? value.Value<string>()!
                : value.ToString(Formatting.None)
            : fallback;

    private static JObject? Parse(string? text)
    {
        try
        {
            return text == null ? null : JObject.Parse(text);
        }
        catch (JsonException e)
        {
            Log.Error("The remote settings are unreadable", e);
            return null;
        }
    }
}
