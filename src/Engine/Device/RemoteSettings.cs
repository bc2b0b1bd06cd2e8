using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine;

public enum SettingsOrigin
{
    Default,
    Cached,
    Fresh,
}

/// <summary>
/// Settings that the operator can change without a new version of the app. Fetched at the start; when that fails, the last ones
/// are used.
/// </summary>
/// <param name="source">Returns the settings as one JSON object, or null when they are not available.</param>
/// <param name="cacheFile">Stores the last fetched settings.</param>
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

    /// <summary>A value as JSON text, to be merged into a record.</summary>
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
            Log.Error("The remote settings cannot be read and are ignored", e);
            return null;
        }
    }
}
