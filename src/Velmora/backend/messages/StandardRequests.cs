namespace Velmora;

public sealed partial class LogEventRequest
{
    /// <summary>One argument of the server function: a text, a whole number, a record, or a list of one of these.</summary>
    public LogEventRequest SetEventAttribute(string key, object? value) => With(r => r.Add(key, value switch
    {
        int number => (long)number,
        RLData record => record.BaseData,
        _ => value,
    }));
}

/// <summary>A request whose caller gives every entry, "@class" included.</summary>
public sealed class CustomRequest(IDictionary<string, object?> data) : RLTypedRequest<CustomRequest, CustomResponse>(data)
{
    public override CustomResponse BuildResponse(RLObject reply) => new(reply);
}
