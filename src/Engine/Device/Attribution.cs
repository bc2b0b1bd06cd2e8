namespace Engine;

/// <summary>Tells where an installation came from, takes marketing events and builds links that lead back into the app.</summary>
public interface IAttribution
{
    string InstallId { get; }

    /// <summary>Answers with the installation's origin as JSON text, always and on the main thread.</summary>
    void Start(string userId, Action<string> originReceived);

    void Send(string eventName, IReadOnlyDictionary<string, string> attributes);

    /// <summary>Builds a link from parameters in their order; it arrives on a later frame.</summary>
    void MakeLink(IEnumerable<KeyValuePair<string, string>> parameters, Action<string> ready);
}

/// <summary>Without a marketing service every installation is organic and events go to the log.</summary>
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
