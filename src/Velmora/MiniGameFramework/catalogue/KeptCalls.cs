namespace Velmora;

/// <summary>
/// Calls that must reach the server: stored until it has answered, and sent in their order, if need be after a restart.
/// A call whose answer was lost goes out again, so the server must know it by something in it.
/// </summary>
/// <param name="answeredLate">Gets the replies to calls of an earlier start, which nobody waits for any more.</param>
internal sealed class KeptCalls(IService service, ILocalUser player, Action<LogEventResponse> answeredLate)
{
    private readonly SemaphoreSlim _turn = new(1, 1);
    private readonly HashSet<string> _ofThisStart = [];

    /// <returns>The reply, or null when none came and the call waits.</returns>
    public async Task<LogEventResponse?> Send(string call)
    {
        await _turn.WaitAsync();
        _ofThisStart.Add(call);
        var key = Key;
        Store(key, [.. Waiting(key), call]);
        return await SendAll(key);
    }

    public async Task SendWaiting()
    {
        await _turn.WaitAsync();
        await SendAll(Key);
    }

    // What one player has earned is not sent for the next.
    private string Key => "keptCalls_" + player.velmoraID;

    private static string[] Waiting(string key) => Json.Read<string[]>(VelmoraPrefs.Store.GetString(key, "[]")) ?? [];

    private static void Store(string key, IEnumerable<string> calls)
    {
        VelmoraPrefs.Store.Set(key, Json.Write(calls.ToArray()));
        VelmoraPrefs.Store.Flush();
    }

    /// <returns>The reply to the last call.</returns>
    private async Task<LogEventResponse?> SendAll(string key)
    {
        try
        {
            LogEventResponse? reply = null;
            foreach (var call in Waiting(key))
            {
                var request = new LogEventRequest();
                foreach (var (name, value) in RLObject.FromJson(call)!.BaseData) request.JSONData[name] = value;
                reply = await service.Ask(request);
                if (reply is null) break;
                Store(key, Waiting(key).Where(other => other != call));
                if (!_ofThisStart.Remove(call)) answeredLate(reply);
            }
            return reply;
        }
        finally
        {
            _turn.Release();
        }
    }
}
