/*
 * Keeps a send and a completion time per request object; each tracked completion first prunes the
 * entries, then a reply with errors logs the earlier-sent ones that remain.
 */
namespace Velmora;

/// <summary>Records when requests were sent and answered. After a failure, the log shows which others were running.</summary>
internal sealed class RequestMonitor
{
    private sealed class Info
    {
        public long queueTS;
        public long completeTS;
    }

    /// <summary>
    /// Compares keys by reference, so two requests with equal contents keep separate entries.
    /// </summary>
    private readonly Dictionary<object, Info> _requests = new(ReferenceEqualityComparer.Instance);

    public void Sent(object request) => _requests[request] = new() { queueTS = Now };

    public void Completed(object request, RLTypedResponse response)
    {
        if (_requests.GetValueOrDefault(request) is { } own)
        {
            own.completeTS = Now;
            foreach (var (old, info) in _requests)
            {
                // If this request was sent at 500, an entry completed at 400 goes and one
                // completed at 600 stays. Dictionary permits Remove during enumeration.
                if (info.completeTS < own.queueTS)
                    _requests.Remove(old);
            }
        }
        else
        {
            own = null;
        }

        if (!response.HasErrors)
            return;
        Log.Error($"[RL:Error] {Json.Masked(response.Errors?.JSON ?? "null")} - Request: {request.GetType().Name} - {response.RequestId}");
        if (own is null)
            return;
        // The strict comparison also leaves out the failed request itself.
        foreach (var (other, info) in _requests.Where(r => r.Value.queueTS < own.queueTS).OrderBy(r => r.Value.queueTS))
            Log.Error($"[RL:Queue] {other.GetType().Name} - Sent: {info.queueTS} Complete: {info.completeTS}");
    }

    public void Clear() => _requests.Clear();

    private static long Now => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();
}
