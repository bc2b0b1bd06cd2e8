namespace Velmora;

/// <summary>Sends a request that the caller builds entry by entry. Returns the raw reply.</summary>
public class RelaycastSender
{
    protected readonly IDictionary<string, object?> data;
    protected IDictionary<string, object?>? scriptData;

    public RelaycastSender(string requestType)
        : this(new Dictionary<string, object?> { ["@class"] = "." + requestType }) { }

    /// <summary>Uses the given map itself, not a copy.</summary>
    public RelaycastSender(IDictionary<string, object?> data) => this.data = data;

    /// <summary>Adds an entry. Throws if the name is already used.</summary>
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

    /// <summary>The callback gets every reply, including one that contains "error". It is not called if there is no reply.</summary>
    public void sendAsync(Action<IDictionary<string, object?>>? callback)
    {
        Log.Info($"MIGR: {GetType().Name}: RelaycastSender: sendAsync...");
        sendBackground(callback);
    }

    public void sendBackground(Action<IDictionary<string, object?>>? callback) => build().Send(reply => callback?.Invoke(reply.JSONData));

    /// <summary>Sends the request. Returns the reply, or null if there is none.</summary>
    public async Task<IDictionary<string, object?>?> Ask() => (await build().Ask())?.JSONData;
}
