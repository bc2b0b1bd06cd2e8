using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora;

/// <summary>
/// The records that come with the game. Each is a file KEY.json, which people edit. Files in a folder KEY beside it add entries
/// to its list, so that several people can work without conflicts. The game and the server read the same files. The version is
/// computed from the content, so equal content has the same version everywhere.
/// </summary>
/// <param name="complain">Called for each invalid file. The other files are still used.</param>
internal sealed class ShippedRecords(string folder, Action<string> complain)
{
    private static readonly JsonDocumentOptions Strict = new() { AllowDuplicateProperties = false };

    public static string Folder => Path.Combine(AppContext.BaseDirectory, "content", "records");

    public IEnumerable<string> Keys => Files(folder).Select(path => Path.GetFileNameWithoutExtension(path));

    /// <summary>Reads a record and its version, which is above 0. Null if the record is missing or invalid.</summary>
    public (int Version, string Text)? Read(string key)
    {
        var path = Path.Combine(folder, key + ".json");
        if (!File.Exists(path) || Parse(path) is not { } record)
            return null;
        if (Directory.Exists(Path.Combine(folder, key)))
        {
            if (ListOf(record) is { } list)
                AddEntries(list, Path.Combine(folder, key));
            else
                complain($"The files in the folder of {path} are skipped: the record has no list");
        }
        // Serialize only when needed: the largest record has several megabytes.
        var content = JsonSerializer.SerializeToUtf8Bytes(record);
        var version = VersionOf(content);
        if (record is not JsonObject named)
            return (version, Encoding.UTF8.GetString(content));
        named["version"] = $"{version}";
        return (version, named.ToJsonString());
    }

    /// <summary>Adds the entries of the folder: first those with an "order", then the others by file name.</summary>
    private void AddEntries(JsonArray list, string entryFolder)
    {
        var keys = list.Select(KeyOf).ToHashSet();
        // A copied file may still have the key of the original. Ignore it if the original exists.
        var names = Files(entryFolder).Select(path => Path.GetFileNameWithoutExtension(path)).ToHashSet();
        var entries = new List<JsonNode>();
        foreach (var path in Files(entryFolder))
        {
            if (Parse(path) is not { } content)
                continue;
            JsonNode?[] all = content is JsonArray several ? [.. several] : [content];
            (content as JsonArray)?.Clear();
            foreach (var entry in all)
            {
                if (KeyOf(entry) is not { } key)
                    complain($"An entry without a key is skipped: {path}");
                else if ((names.Contains(key) && key != Path.GetFileNameWithoutExtension(path)) || !keys.Add(key))
                    complain($"A second entry with the key '{key}' is skipped: {path}");
                else
                    entries.Add(entry!);
            }
        }
        foreach (var entry in entries.OrderBy(OrderOf))
            list.Add(entry);
    }

    private JsonNode? Parse(string path)
    {
        try
        {
            using var file = File.OpenRead(path);
            return JsonNode.Parse(file, documentOptions: Strict) ?? throw new JsonException("The file is empty");
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            complain($"A record is skipped because its file cannot be read: {path}: {e.Message}");
            return null;
        }
    }

    // Sort the files: the order of the file system differs between computers.
    private static IEnumerable<string> Files(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal) : [];

    /// <summary>The record itself if it is a list, otherwise its first member that is one.</summary>
    private static JsonArray? ListOf(JsonNode record) =>
        record as JsonArray ?? (record as JsonObject)?.Select(member => member.Value).OfType<JsonArray>().FirstOrDefault();

    private static string? KeyOf(JsonNode? entry) => ((entry as JsonObject)?["key"] ?? (entry as JsonObject)?["shortCode"])?.ToString();

    private static double OrderOf(JsonNode entry) =>
        entry["order"] is JsonValue value && value.TryGetValue<double>(out var order) ? order : double.MaxValue;

    private static int VersionOf(byte[] content) => Math.Max(1, BitConverter.ToInt32(SHA256.HashData(content)) & int.MaxValue);
}
