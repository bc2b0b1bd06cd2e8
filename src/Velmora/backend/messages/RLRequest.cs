namespace Velmora;

/// <summary>The data of one request. It can send itself to the game server.</summary>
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

    /// <summary>Sends the request. Returns the reply, which may contain "error", or null if there is none.</summary>
    public async Task<RLObject?> Ask()
    {
        if (NakamaSender.GetService() is { } service)
            return await service.Answer(this);
        Log.Error("There is no game server service yet; the request is dropped");
        return null;
    }

    /// <summary>The callback gets every reply. It is not called if there is no reply.</summary>
    public void Send(Action<RLObject>? callback) => Deliver(callback, callback);

    /// <summary>The second callback gets a reply that contains "error". Neither is called if there is no reply.</summary>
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
