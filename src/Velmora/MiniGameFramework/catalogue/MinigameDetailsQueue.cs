namespace Velmora;

/// <summary>Collects games without a record and requests them from the server in batches, one batch at a time.</summary>
[Service]
public sealed class MinigameDetailsQueue(IService service)
{
    private const int MaxKeysPerRequest = 10;
    internal static readonly TimeSpan Poll = TimeSpan.FromSeconds(0.1);
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(10);

    private List<string> _queuedMinigameKeys = [];
    private List<string> _requestedMinigameKeys = [];
    private bool _running;

    // Reduced on a slow connection, which cannot load ten large levels before the timeout.
    private int _keysPerRequest = MaxKeysPerRequest;

    // Increases with each purge. Results of older requests are then ignored.
    private int _age;

    public void QueueDetailsRequest(string key)
    {
        if (CheckPendingDetails(key))
            return;
        _queuedMinigameKeys.Add(key);
        if (!_running)
            _ = ProcessQueue(_age);
    }

    /// <summary>The key is waiting for its request or for the reply.</summary>
    public bool CheckPendingDetails(string key) => _queuedMinigameKeys.Contains(key) || _requestedMinigameKeys.Contains(key);

    public void PurgeQueue()
    {
        _age++;
        _running = false;
        _queuedMinigameKeys = [];
        _requestedMinigameKeys = [];
    }

    private async Task ProcessQueue(int age)
    {
        _running = true;
        while (true)
        {
            await Task.Delay(Poll, App.Timers);
            if (age != _age)
                return;
            if (_queuedMinigameKeys.Count == 0)
                break;

            var batch = _requestedMinigameKeys = _queuedMinigameKeys.Take(_keysPerRequest).ToList();
            _queuedMinigameKeys.RemoveRange(0, batch.Count);
            var answered = await Request(batch);
            if (age != _age)
                return;
            _requestedMinigameKeys = [];
            _keysPerRequest = answered ? Math.Min(_keysPerRequest * 2, MaxKeysPerRequest) : Math.Max(_keysPerRequest / 2, 1);
            if (!answered)
                _queuedMinigameKeys.AddRange(batch);
        }
        _running = false;
    }

    /// <summary>
    /// Requests the records. Returns false if there was no reply in time. After a reply, the records are already in the
    /// catalogue, and missing keys have no record. The records of a late reply are still added.
    /// </summary>
    private async Task<bool> Request(List<string> keys)
    {
        var tooLate = Task.Delay(LongestWait, App.Timers);
        var asked = service.Ask(
            new LogEventRequest_MinigameRequest()
                .Set_action("Details")
                // Leave out the levels: invitations from other players may contain very large ones, which would delay all other
                // requests.
                .Set_params(new RLRequestData().AddStringList("minigameKeys", keys).AddBoolean("forList", true))
        );
        await Task.WhenAny(asked, tooLate);
        if (!asked.IsCompletedSuccessfully || asked.Result is not { } reply)
        {
            await tooLate;
            return false;
        }
        if (reply.HasErrors)
            Log.Error($"Error Getting MinigameDetails {reply.JSONString}");
        return true;
    }
}
