/*
 * Maps each record type to a factory given through With, from which GetBlob answers before it
 * returns.
 */
namespace Velmora.Tests;

/// <summary>Provides the records that it was given, without loading files. Has no other records.</summary>
public sealed class StandInRecords : IConfigLoader
{
    private readonly Dictionary<Type, Func<object>> _records = [];

    public StandInRecords With<T>(Func<T> record)
        where T : class
    {
        // Registering a type again replaces its factory, which runs anew at each request.
        _records[typeof(T)] = record;
        return this;
    }

    /// <summary>
    /// Key and version are ignored. An unregistered type gives null, and without a callback the
    /// factory does not run.
    /// </summary>
    public void GetBlob<T>(string key, int reqVersion, Action<T?>? completion)
        where T : class => completion?.Invoke(_records.TryGetValue(typeof(T), out var record) ? (T)record() : null);

    public void LoadConfig(string json) { }

    public void RequiredConfigList(IReadOnlyList<IRLConfig> requiredConfigs) { }

    public void ListenForAppInitComplete(Action callback) => callback();

    public IReadOnlyList<IRLConfig>? GetPendingConfigs() => null;
}
