/*
 * Tracks the managers that the start waits for, and fetches versioned records from the disk, the
 * app or the server. RequiredConfigList sets the waiting list, and AppInitComplete fires once it
 * is empty. GetBlob runs a routine that waits for the sign-in or offline mode and then for its
 * turn on the record. Load then repeats two steps, Provide to update the stored record and a read
 * to parse it, until there is a result. Disposal cancels the waits, and pending callbacks are then
 * not called.
 */
namespace Velmora;

/// <summary>Loads the configuration and the versioned records. It also reports when all required managers are ready.</summary>
[Service(typeof(IConfigLoader))]
public sealed class ConfigLoader(IService service, SignalBus signalBus, Config config, RecordCache records, ILogging logging)
    : IConfigLoader,
        IDisposable
{
    private const int LongestPause = 30;

    private readonly CancellationTokenSource _ending = new();
    private readonly FileWork _files = new();
    private List<IRLConfig>? _pendingConfigs;

    public void LoadConfig(string json) => Json.FillWhatFits(json, config);

    // ---- readiness

    public void RequiredConfigList(IReadOnlyList<IRLConfig> requiredConfigs)
    {
        _pendingConfigs = [.. requiredConfigs.Where(required => !required.initComplete)];
        // Loops over a copy, because a manager that is ready by now calls back at once and removes
        // itself from the list.
        foreach (var required in _pendingConfigs.ToArray())
        {
            Vex.Log($"AppInit Waiting for {required.GetType().Name}");
            required.NotifyOnInitComplete(_ =>
            {
                _pendingConfigs.Remove(required);
                Vex.Log($"Init Complete {required.GetType().Name}");
                CheckComplete();
            });
        }
        // Covers a list that is empty from the start, where no callback would ever check.
        CheckComplete();
    }

    public void ListenForAppInitComplete(Action callback)
    {
        IDisposable? subscription = null;
        // Subscribes before the check below, which fires at once if everything is ready. The
        // signal can fire again for later listeners, so the subscription ends before the callback
        // runs.
        subscription = signalBus.Subscribe<AppInitComplete>(() =>
        {
            subscription!.Dispose();
            callback();
        });
        CheckComplete();
    }

    public IReadOnlyList<IRLConfig>? GetPendingConfigs() => _pendingConfigs;

    private void CheckComplete()
    {
        // Null means that the list has not been set, which does not count as ready.
        if (_pendingConfigs is { Count: 0 })
            signalBus.Fire<AppInitComplete>();
    }

    // ---- records

    public void GetBlob<T>(string key, int reqVersion, Action<T?>? completion)
        where T : class => AMHelper.PerformRoutine(GetBlobRoutine(key, reqVersion, completion));

    private IEnumerator<Wait> GetBlobRoutine<T>(string key, int reqVersion, Action<T?>? completion)
        where T : class
    {
        yield return Wait.Until(() => service.authenticated || service.isOfflineMode || _ending.IsCancellationRequested);
        if (_ending.IsCancellationRequested)
            yield break;
        yield return Wait.Frame;
        yield return Wait.Frame;
        if (!RecordCache.IsPlainName(key))
        {
            Log.Error($"'{key}' is not a valid record key");
            completion?.Invoke(null);
            yield break;
        }
        var record = records.Of(key);
        // Load sets isLoading before its first await, so no other routine can take the record
        // between this wait and the call.
        yield return Wait.Until(() => !record.isLoading);
        var load = Load<T>(record, reqVersion);
        yield return Wait.For(load);
        if (_ending.IsCancellationRequested)
            yield break;
        if (load.IsFaulted)
            Log.Error($"The record {key} could not be loaded", load.Exception);
        completion?.Invoke(load.IsCompletedSuccessfully ? load.Result : null);
    }

    private async Task<T?> Load<T>(Config.CachedRecord record, int reqVersion)
        where T : class
    {
        record.isLoading = true;
        try
        {
            var startedAnew = false;
            // Pauses grow from 1 to 2, 4, 8 and 16 seconds and then stay at 30.
            for (var pause = 1; ; pause = Math.Min(pause * 2, LongestPause))
            {
                record.isLoaded = await Provide(record, reqVersion);
                // A readable record is returned even if the server did not reply, so an older
                // version can serve this request.
                if (await Task.Run(record.Load<T>) is { } read)
                    return read;
                if (!record.isLoaded)
                {
                    await Task.Delay(TimeSpan.FromSeconds(pause), App.Timers, _ending.Token);
                }
                else if (startedAnew || !record.Exists)
                {
                    // The server or the app has had its say, so another round would not help.
                    return null;
                }
                else
                {
                    // Delete an unreadable file and load the record once more.
                    startedAnew = true;
                    record.Drop();
                }
            }
        }
        finally
        {
            // Also runs on failure or cancellation. Otherwise later requests for this record would
            // wait forever.
            record.isLoading = false;
        }
    }

    /// <summary>Saves the requested version to the disk, if it is available. Returns false if the server did not reply.</summary>
    private async Task<bool> Provide(Config.CachedRecord record, int reqVersion)
    {
        var key = record.key;
        if (!record.Exists)
        {
            if (await Task.Run(() => records.BuiltIn(key, reqVersion)) is { } seed)
            {
                await _files.Run(() => record.Write(reqVersion, seed));
                return true;
            }
            Log.Info($"LoadRecord - missing cache for {key}_{reqVersion}");
            // The stored version can outlast its file. If it still equalled the requested one, the
            // next check would skip the download. For version 0 the check passes anyway, and Load
            // gives null.
            record.version = 0;
        }
        if (service.isOfflineMode || record.version == reqVersion)
            return true;

        Vex.Log($"Loading record {key}:{reqVersion} - disk version: {record.version}");
        var reply = await service.Ask(new LogEventRequest_UpdateClientConfigurations().Set_configList([key])).WaitAsync(_ending.Token);
        if (reply == null)
        {
            // On a slow connection, a large record may exceed the timeout. Use the built-in version until it arrives.
            if (!record.Exists && await Task.Run(() => records.BuiltIn(key, 0)) is { } older)
                await _files.Run(() => record.Write(0, older));
            return false;
        }
        if (reply.HasErrors)
        {
            logging.Error(LogCategory.Config, "GetDownloadableFailed", new { key, error = reply.Errors?.JSON });
            // A refusal counts as a reply: Load does not pause and retry, but uses what is on the
            // disk.
            return true;
        }
        var entry = reply.ScriptData?.GetRLData(key);
        var version = entry?.GetInt("version");
        Log.Info($"Server record {key} last updated: {version}");
        if (entry != null && version == reqVersion)
        {
            // The data is one object or a list. Items {"a":1} and {"a":2} become
            // [{"a":1},{"a":2}], and missing data becomes [].
            var json =
                entry.GetRLData("data")?.JSON ?? $"[{string.Join(',', (entry.GetRLDataList("data") ?? []).Select(item => item.JSON))}]";
            await _files.Run(() => record.Write(reqVersion, json));
        }
        else
        {
            // Nothing is written on a mismatch, so an existing older file stays in use.
            var returned = entry == null ? "No Data" : $"{version}";
            logging.Error(
                LogCategory.Config,
                "ConfigRecordUpdateFailed",
                new { key, error = $"Server returned {returned} when we requested {key}:{reqVersion}" }
            );
        }
        return true;
    }

    public void Dispose()
    {
        _ending.Cancel();
        _files.Dispose();
    }
}
