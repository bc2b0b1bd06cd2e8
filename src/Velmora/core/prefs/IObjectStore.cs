/*
 * Defines the object store and implements it on the preferences of the process. Set turns an
 * object into JSON text and Get parses it again, falling back to the default if the key is
 * missing, parsing fails or the result is null. Keys share one space with everything else in
 * VelmoraPrefs.Store.
 */
namespace Velmora;

/// <summary>Stores objects by key as JSON. They stay after a restart.</summary>
public interface IObjectStore
{
    T Get<T>(string key, T defaultValue);
    void Set<T>(string key, T value);
    void DeleteKey(string cacheKey);

    /// <summary>Writes earlier changes to the disk.</summary>
    void Sync();
}

public sealed class PrefsObjectStore : IObjectStore
{
    private static IPreferences Prefs => VelmoraPrefs.Store;

    public T Get<T>(string key, T defaultValue)
    {
        if (!Prefs.Has(key))
            return defaultValue;
        var stored = Prefs.GetString(key);
        try
        {
            return Json.Read<T>(stored) ?? defaultValue;
        }
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            // The unreadable entry stays stored, so later reads fail and log again until Set or
            // DeleteKey changes it.
            Log.Error($"[KVS] Failed to deserialize from store {Json.Masked(stored)} to type: {typeof(T).Name}");
            return defaultValue;
        }
    }

    public void Set<T>(string key, T value) => Prefs.Set(key, Json.WriteFull(value));

    public void DeleteKey(string cacheKey) => Prefs.Delete(cacheKey);

    public void Sync() => Prefs.Flush();
}
