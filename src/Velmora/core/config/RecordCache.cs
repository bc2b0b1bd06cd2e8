using System.Collections.Concurrent;
using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>The versioned records of this process.</summary>
/// <param name="folder">The folder of the saved records.</param>
/// <param name="builtIn">The folder of the built-in records. Null for the default one.</param>
public sealed partial class RecordCache(string folder, string? builtIn = null)
{
    private readonly ShippedRecords _shipped = new(builtIn ?? ShippedRecords.Folder, problem => Log.Error(problem));
    private readonly ConcurrentDictionary<string, Config.CachedRecord> _records = new();

    public string Folder => folder;

    /// <summary>The key can be used as a file name. Keys come from the server, so others could lead outside the folder.</summary>
    public static bool IsPlainName(string key) => PlainName().IsMatch(key);

    public Config.CachedRecord Of(string key) => _records.GetOrAdd(key, _ => new(key, this.EnsureCachePathForKey(key)));

    /// <summary>The built-in record. Null if there is none with this version; version 0 accepts any.</summary>
    public string? BuiltIn(string key, int version) =>
        _shipped.Read(key) is { } record && (version == 0 || version == record.Version) ? record.Text : null;

    [GeneratedRegex(@"\A[A-Za-z0-9_-]+\z")]
    private static partial Regex PlainName();
}

public static class ConfigExtensions
{
    /// <summary>Path of a record's file. Creates the folder if possible.</summary>
    public static string EnsureCachePathForKey(this RecordCache cache, string key)
    {
        try
        {
            Directory.CreateDirectory(cache.Folder);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"The folder {cache.Folder} cannot be created. Records are kept in memory: {e.Message}");
        }
        return Path.Combine(cache.Folder, key + ".cache");
    }

    /// <summary>The parsed record, or null if the file is missing or unreadable.</summary>
    public static T? Load<T>(this Config.CachedRecord record)
        where T : class
    {
        if (!record.Exists)
            return null;
        try
        {
            return Json.ReadWhatFits<T>(record.Read());
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Warn($"The record {record.key} on this device cannot be read: {e.Message}");
            return null;
        }
    }
}
