namespace Velmora;

/// <summary>A request with a typed reply.</summary>
/// <typeparam name="TRequest">The class of the request itself, so that its setters can be chained.</typeparam>
/// <typeparam name="TResponse">The class of the reply.</typeparam>
public abstract class RLTypedRequest<TRequest, TResponse> : IRLData
    where TRequest : RLTypedRequest<TRequest, TResponse>
    where TResponse : RLTypedResponse
{
    protected internal readonly RLRequest request;

    protected RLTypedRequest(string type) => request = new(type);

    protected RLTypedRequest(IDictionary<string, object?> map) => request = new(map);

    public string JSONString => request.JSON;

    /// <summary>The map of the request itself. Entries that are added here are sent too.</summary>
    public IDictionary<string, object?> JSONData => request.BaseData;
    IDictionary<string, object?> IRLData.BaseData => request.BaseData;

    public TRequest SetScriptData(RLData data) => With(r => r.AddObject("scriptData", data));

    public abstract TResponse BuildResponse(RLObject reply);

    /// <summary>Sends the request. Returns the reply, which may be a failure, or null if there is none.</summary>
    public async Task<TResponse?> Ask() => await request.Ask() is { } reply ? BuildResponse(reply) : null;

    public void Send(Action<TResponse>? callback) => request.Send(Typed(callback));

    public void Send(Action<TResponse>? successCallback, Action<TResponse>? errorCallback) =>
        request.Send(Typed(successCallback), Typed(errorCallback));

    private Action<RLObject> Typed(Action<TResponse>? callback) => reply => callback?.Invoke(BuildResponse(reply));

    protected TRequest With(Action<RLRequest> fill)
    {
        fill(request);
        return (TRequest)this;
    }
}
