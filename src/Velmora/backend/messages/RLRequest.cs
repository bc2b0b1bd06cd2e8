namespace Velmora;

/// <summary>The record of one request, and its way to the game server.</summary>
public class RLRequest : RLObject
{
    public RLRequest(string type)
        : base("." + type) { }

    public RLRequest(IDictionary<string, object?> map)
        : base(map) { }

    public new RLRequest AddString(string key, string? value) => With(key, value);

    public new RLRequest AddNumber(string key, long value) => With(key, value);

    public new RLRequest AddBoolean(string key, bool value) => With(key, value);

    public new RLRequest AddObject(string key, RLData value) => With(key, value.BaseData);

    public new RLRequest AddStringList(string key, IList<string> value) => With(key, value);

    public RLRequest DeepCopy() => new(_data);

    /// <summary>Ends exactly once: with the reply, which may hold "error", or with null when none will come.</summary>
    public async Task<RLObject?> Ask()
    {
        if (NakamaSender.GetService() is { } service)
            return await service.Answer(this);
        Log.Error("There is no game server service yet; the request is dropped");
        return null;
    }

    /// <summary>The callback receives every reply. Without a reply it is not called.</summary>
    public void Send(Action<RLObject>? callback) => Deliver(callback, callback);

    /// <summary>A reply that holds "error" goes to the second callback. Without a reply neither is called.</summary>
    public void Send(Action<RLObject>? successCallback, Action<RLObject>? errorCallback)
    {
        Log.Info("RLRequest: Send: ");
        Deliver(successCallback, errorCallback);
    }

    private async void Deliver(Action<RLObject>? successCallback, Action<RLObject>? errorCallback)
    {
        if (await Ask() is not { } reply)
            return;
        try
        {
            (reply.ContainsKey("error") ? errorCallback : successCallback)?.Invoke(reply);
        }
        catch (Exception e)
        {
            Log.Error($"Nakama Fatal Error: {e.Message}", e);
        }
    }

    private RLRequest With(string key, object? value)
    {
        Add(key, value);
        return this;
    }
}
