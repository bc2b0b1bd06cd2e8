/*
 * Lets a request name a server function by its event key, alone or within a challenge. A derived
 * class passes the key to the constructor and can add entries through With. The inherited Ask and
 * Send then hand the raw reply to BuildResponse, which wraps it in the matching response class.
 */
namespace Velmora;

/// <summary>Calls one of the game's own server functions, which are listed in server.messages.</summary>
public abstract class EventRequest<TRequest> : RLTypedRequest<TRequest, LogEventResponse>
    where TRequest : EventRequest<TRequest>
{
    protected EventRequest(string eventKey)
        : base("LogEventRequest") => request.AddString("eventKey", eventKey);

    public override LogEventResponse BuildResponse(RLObject reply) => new(reply);
}

/// <summary>Calls a server function within a challenge.</summary>
public abstract class ChallengeEventRequest<TRequest> : RLTypedRequest<TRequest, LogChallengeEventResponse>
    where TRequest : ChallengeEventRequest<TRequest>
{
    protected ChallengeEventRequest(string eventKey)
        : base("LogChallengeEventRequest") => request.AddString("eventKey", eventKey);

    public TRequest SetChallengeInstanceId(string? value) => With(r => r.AddString("challengeInstanceId", value));

    public override LogChallengeEventResponse BuildResponse(RLObject reply) => new(reply);
}

public sealed class LogEventResponse(RLData reply) : RLTypedResponse(reply);

public sealed class LogChallengeEventResponse(RLData reply) : RLTypedResponse(reply);
