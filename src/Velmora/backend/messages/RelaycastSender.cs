namespace Velmora;

/// <summary>Sends a request that its caller puts together entry by entry, and hands back the reply as it came.</summary>
public class RelaycastSender
{
    protected readonly IDictionary<string, object?> data;
    protected IDictionary<string, object?>? scriptData;

    public RelaycastSender(string requestType)
        : this(new Dictionary<string, object?> { ["@class"] = "." + requestType }) { }

    /// <summary>Uses the given entries themselves, not a copy.</summary>
    public RelaycastSender(IDictionary<string, object?> data) => this.data = data;

    /// <summary>A name can be given once.</summary>
    public RelaycastSender addParameter(string name, object? value)
    {
        data.Add(name, value);
        return this;
    }

    public RelaycastSender addScriptData(string name, object? value)
    {
        scriptData ??= new Dictionary<string, object?>();
        data.TryAdd("scriptData", scriptData);
        scriptData.Add(name, value);
        return this;
    }

    public CustomRequest build()
    {
        var request = new CustomRequest(data);
        return scriptData is null ? request : request.SetScriptData(new RLRequestData(scriptData));
    }

    /// <summary>The callback gets every reply, also one that holds "error"; without a reply it is not called.</summary>
    public void sendAsync(Action<IDictionary<string, object?>>? callback)
    {
        Log.Info($"MIGR: {GetType().Name}: RelaycastSender: sendAsync...");
        sendBackground(callback);
    }

    public void sendBackground(Action<IDictionary<string, object?>>? callback) => build().Send(reply => callback?.Invoke(reply.JSONData));

    /// <summary>The reply, or null when none will come.</summary>
    public async Task<IDictionary<string, object?>?> Ask() => (await build().Ask())?.JSONData;
}
