/*
 * Stand-alone counterparts of the preference stores, each instance with its own dictionary, so two
 * instances share nothing. The key-value store keeps the values themselves, while the object store
 * keeps JSON text and builds a new object on each read. Sync only logs the content, as there is no
 * disk behind it.
 */
namespace Velmora;

/// <summary>Keeps values in memory only.</summary>
public sealed class DictionaryKeyValueStore : ISimpleKeyValueStore
{
    private readonly Dictionary<string, object?> _backing = [];

    /// <summary>
    /// A key that holds another type gives null, not the default: after SetInt("a", 1),
    /// GetString("a", "x") returns null.
    /// </summary>
    public string? GetString(string key, string? defaultValue) => _backing.TryGetValue(key, out var value) ? value as string : defaultValue;

    public void SetString(string key, string val) => _backing[key] = val;

    public bool GetBool(string key, bool defaultValue) => Get(key, defaultValue);

    public void SetBool(string key, bool val) => _backing[key] = val;

    public float GetFloat(string key, float defaultValue) => Get(key, defaultValue);

    public void SetFloat(string key, float val) => _backing[key] = val;

    public int GetInt(string key, int defaultValue) => Get(key, defaultValue);

    public void SetInt(string key, int val) => _backing[key] = val;

    public void Sync() => Log.Info("[TEMP] Synchronizing DictionaryKVS: " + Json.WriteFull(_backing));

    public void DeleteKey(string cacheKey) => _backing.Remove(cacheKey);

    /// <summary>
    /// Unboxing needs the exact type that was stored: reading a key with GetFloat after SetInt
    /// throws an InvalidCastException.
    /// </summary>
    private T Get<T>(string key, T defaultValue)
        where T : struct => _backing.TryGetValue(key, out var value) ? (T)value! : defaultValue;
}

/// <summary>Keeps objects in memory only. Like the permanent store, it returns copies.</summary>
public sealed class DictionaryObjectStore : IObjectStore
{
    private readonly Dictionary<string, string> _backing = [];

    /// <summary>
    /// Unlike in PrefsObjectStore, a failed read throws here, and a null result isn't replaced by
    /// the default.
    /// </summary>
    public T Get<T>(string key, T defaultValue) => _backing.TryGetValue(key, out var json) ? Json.Read<T>(json)! : defaultValue;

    public void Set<T>(string key, T value) => _backing[key] = Json.WriteFull(value);

    public void DeleteKey(string cacheKey) => _backing.Remove(cacheKey);

    public void Sync() => Log.Info("[TEMP] Synchronizing DictionaryObjectStore: " + Json.WriteFull(_backing));
}
