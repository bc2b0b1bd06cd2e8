namespace Velmora;

/// <summary>A request whose reply is read through a class of its own.</summary>
/// <typeparam name="TRequest">The concrete request itself, so that its setters chain.</typeparam>
/// <typeparam name="TResponse">The typed view of its reply.</typeparam>
public abstract class RLTypedRequest<TRequest, TResponse>
    where TRequest : RLTypedRequest<TRequest, TResponse>
    where TResponse : RLTypedResponse
{
    protected internal readonly RLRequest request;

    protected RLTypedRequest(string type) => request = new(type);

    protected RLTypedRequest(IDictionary<string, object?> map) => request = new(map);

    public string JSONString => request.JSON;

    /// <summary>The request's own map; entries set here are sent with it.</summary>
    public IDictionary<string, object?> JSONData => request.BaseData;

    public TRequest SetScriptData(RLData data) => With(r => r.AddObject("scriptData", data));

    public abstract TResponse BuildResponse(RLObject reply);

    protected TRequest With(Action<RLRequest> fill)
    {
        fill(request);
        return (TRequest)this;
    }
}
