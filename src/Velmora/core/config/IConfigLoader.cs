namespace Velmora;

public interface IConfigLoader
{
    /// <summary>
    /// Loads a versioned record and hands it over, parsed. Always calls back; with nothing when neither the app,
    /// the disk nor the server has the record.
    /// </summary>
    void GetBlob<T>(string key, int reqVersion, Action<T?>? completion)
        where T : class;

    /// <summary>Lays the server's configuration object over <see cref="Config"/>.</summary>
    void LoadConfig(string json);

    /// <summary>Names the managers that the main scene needs.</summary>
    void RequiredConfigList(IReadOnlyList<IRLConfig> requiredConfigs);

    /// <summary>Calls back once, when all required managers are ready.</summary>
    void ListenForAppInitComplete(Action callback);

    /// <summary>The required managers that are not ready yet; nothing before they were named.</summary>
    IReadOnlyList<IRLConfig>? GetPendingConfigs();
}
