/*
 * Defines the store for single values and implements it on the preferences of the process, where
 * it's registered as the service for the interface. The class holds no state: each call goes
 * straight to VelmoraPrefs.Store, so its keys must not collide with those used there or by
 * PrefsObjectStore.
 */
namespace Velmora;

/// <summary>Stores single values by key. They stay after a restart. Never use it for passwords or tokens.</summary>
public interface ISimpleKeyValueStore
{
    string? GetString(string key, string? defaultValue);
    void SetString(string key, string val);
    bool GetBool(string key, bool defaultValue);
    void SetBool(string key, bool val);
    float GetFloat(string key, float defaultValue);
    void SetFloat(string key, float val);
    int GetInt(string key, int defaultValue);
    void SetInt(string key, int val);

    /// <summary>Writes earlier changes to the disk.</summary>
    void Sync();

    void DeleteKey(string cacheKey);
}

[Service(typeof(ISimpleKeyValueStore))]
public sealed class PrefsKeyValueStore : ISimpleKeyValueStore
{
    /// <summary>
    /// Read again on each call, so a newly assigned VelmoraPrefs.Store is used at once.
    /// </summary>
    private static IPreferences Prefs => VelmoraPrefs.Store;

    /// <summary>
    /// Has separates a missing key from a stored empty text, so only the former gives the default.
    /// </summary>
    public string? GetString(string key, string? defaultValue) => Prefs.Has(key) ? Prefs.GetString(key) : defaultValue;

    public void SetString(string key, string val) => Prefs.Set(key, val);

    /// <summary>
    /// Booleans are stored as 1 and 0, and the default takes the same form. Other numbers read as
    /// false, even if the default is true.
    /// </summary>
    public bool GetBool(string key, bool defaultValue) => Prefs.GetInt(key, defaultValue ? 1 : 0) == 1;

    public void SetBool(string key, bool val) => Prefs.Set(key, val ? 1 : 0);

    public float GetFloat(string key, float defaultValue) => Prefs.GetFloat(key, defaultValue);

    public void SetFloat(string key, float val) => Prefs.Set(key, val);

    public int GetInt(string key, int defaultValue) => Prefs.GetInt(key, defaultValue);

    public void SetInt(string key, int val) => Prefs.Set(key, val);

    public void Sync() => Prefs.Flush();

    public void DeleteKey(string cacheKey) => Prefs.Delete(cacheKey);
}
