namespace Velmora;

public interface IConfigLoader
{
    /// <summary>
    /// Loads a versioned record and passes it to the callback. Passes null if the record is neither in the app, nor on the disk,
    /// nor on the server.
    /// </summary>
    void GetBlob<T>(string key, int reqVersion, Action<T?>? completion)
        where T : class;

    /// <summary>Replaces values in <see cref="Config"/> with those from the server.</summary>
    void LoadConfig(string json);

    /// <summary>Sets the managers that must be ready before the main scene opens.</summary>
    void RequiredConfigList(IReadOnlyList<IRLConfig> requiredConfigs);

    /// <summary>Calls back once when all required managers are ready.</summary>
    void ListenForAppInitComplete(Action callback);

    /// <summary>The required managers that are not ready yet. Null before they have been set.</summary>
    IReadOnlyList<IRLConfig>? GetPendingConfigs();
}
