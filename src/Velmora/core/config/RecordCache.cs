using System.Collections.Concurrent;
using System.Text.RegularExpressions;

namespace Velmora;

/// <summary>The versioned records on this device: one file a key, its version in the preferences.</summary>
/// <param name="folder">Where the files lie.</param>
/// <param name="builtIn">The records that came with the app, named key_version.cache.</param>
public sealed partial class RecordCache(string folder, string builtIn)
{
    private readonly string _folder = Directory.CreateDirectory(folder).FullName;

    // A full disk must not keep the app from starting: such records live until the process ends.
    private readonly ConcurrentDictionary<string, string> _unsaved = new();

    /// <summary>Keys come from the server: only plain names may become file names.</summary>
    public static bool IsPlainName(string key) => PlainName().IsMatch(key);

    public bool Has(string key) => _unsaved.ContainsKey(key) || File.Exists(FileOf(key));

    /// <summary>The version of the file; 0 without one.</summary>
    public int VersionOf(string key) => VelmoraPrefs.Store.GetInt(VersionKey(key));

    public string Read(string key) => _unsaved.TryGetValue(key, out string? json) ? json : File.ReadAllText(FileOf(key));

    public void Write(string key, int version, string json)
    {
        try
        {
            SafeFile.Write(FileOf(key), json);
            VelmoraPrefs.Store.Set(VersionKey(key), version);
            _unsaved.TryRemove(key, out _);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The record {key} could not be saved", e);
            _unsaved[key] = json;
        }
    }

    /// <summary>Takes the record that came with the app, when it has this version of it.</summary>
    public bool InstallBuiltIn(string key, int version)
    {
        string path = Path.Combine(builtIn, $"{key}_{version}.cache");
        if (!File.Exists(path)) return false;
        Write(key, version, File.ReadAllText(path));
        return true;
    }

    public void Drop(string key)
    {
        _unsaved.TryRemove(key, out _);
        if (File.Exists(FileOf(key))) File.Delete(FileOf(key));
        VelmoraPrefs.Store.Delete(VersionKey(key));
    }

    private string FileOf(string key) => Path.Combine(_folder, key + ".cache");

    private static string VersionKey(string key) => "cache_record_version_" + key;

    [GeneratedRegex(@"\A[A-Za-z0-9_-]+\z")]
    private static partial Regex PlainName();
}
