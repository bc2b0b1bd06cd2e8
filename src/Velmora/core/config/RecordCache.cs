using System.Collections.Concurrent;
using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>The versioned records that this process knows.</summary>
/// <param name="folder">Where their files lie.</param>
/// <param name="builtIn">The folder of the records that came with the app, when it is not the usual one.</param>
public sealed partial class RecordCache(string folder, string? builtIn = null)
{
    private readonly ShippedRecords _shipped = new(builtIn ?? ShippedRecords.Folder, problem => Log.Error(problem));
    private readonly ConcurrentDictionary<string, Config.CachedRecord> _records = new();

    public string Folder => folder;

    /// <summary>Keys come from the server: only plain names may become file names.</summary>
    public static bool IsPlainName(string key) => PlainName().IsMatch(key);

    public Config.CachedRecord Of(string key) => _records.GetOrAdd(key, _ => new(key, this.EnsureCachePathForKey(key)));

    /// <summary>The record that came with the app, which version 0 stands for; none when it came in another version.</summary>
    public string? BuiltIn(string key, int version) =>
        _shipped.Read(key) is { } record && (version == 0 || version == record.Version) ? record.Text : null;

    [GeneratedRegex(@"\A[A-Za-z0-9_-]+\z")]
    private static partial Regex PlainName();
}

public static class ConfigExtensions
{
    /// <summary>The place of a record's file. Its folder is there afterwards, if the disk lets it.</summary>
    public static string EnsureCachePathForKey(this RecordCache cache, string key)
    {
        try
        {
            Directory.CreateDirectory(cache.Folder);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"There is no place for the records on this device: {e.Message}");
        }
        return Path.Combine(cache.Folder, key + ".cache");
    }

    /// <summary>The record parsed; none when there is no file or it is unreadable.</summary>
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
