namespace Engine;

/// <summary>Reports where an installation came from, receives marketing events and builds links that open the app.</summary>
public interface IAttribution
{
    string InstallId { get; }

    /// <summary>Reports the installation's origin as JSON text. The callback always runs, on the main thread.</summary>
    void Start(string userId, Action<string> originReceived);

    void Send(string eventName, IReadOnlyDictionary<string, string> attributes);

    /// <summary>Builds a link with the parameters in this order. The callback runs in a later frame.</summary>
    void MakeLink(IEnumerable<KeyValuePair<string, string>> parameters, Action<string> ready);
}

/// <summary>Used without a marketing service: every installation counts as organic, and events are only logged.</summary>
public sealed class LocalAttribution(string installId, string linkBase) : IAttribution
{
    public string InstallId => installId;

    public void Start(string userId, Action<string> originReceived) =>
        App.MainThread.Post(() => originReceived("""{"status":"Organic"}"""));

    public void Send(string eventName, IReadOnlyDictionary<string, string> attributes) =>
        Log.Info($"[Attribution] {eventName} {Json.WriteFull(attributes)}");

    public void MakeLink(IEnumerable<KeyValuePair<string, string>> parameters, Action<string> ready)
    {
        var link =
            linkBase + "?" + string.Join("&", parameters.Select(p => Uri.EscapeDataString(p.Key) + "=" + Uri.EscapeDataString(p.Value)));
        App.MainThread.Post(() => ready(link));
    }
}
