/*
 * Stands in for the server so that tests control what comes back and when. A typed request goes
 * through Ask, which notes the request's JSON, waits for the set delay and hands the record to
 * Answer, whose JSON becomes the typed response. The Send overloads await Ask and pass the result
 * to their callbacks. Socket requests and connection calls are recorded or counted for later
 * checks, while the sign-in, linking and offline methods have empty bodies and never call their
 * handlers.
 */
namespace Velmora.Tests;

/// <summary>A signed-in server that answers what a test tells it to.</summary>
internal sealed class FakeService : IService
{
    /// <summary>Takes the request's record and gives the reply's JSON; null: no reply comes.</summary>
    public Func<RLData, string?> Answer = _ => null;
    /// <summary>Seconds until a reply arrives.</summary>
    public double Delay;
    /// <summary>
    /// Filled before the delay and before Answer runs, so a request is listed here even while its
    /// reply is pending or when none comes.
    /// </summary>
    public readonly List<string> Asked = [];
    public int Connects, Disconnects;
    public readonly List<(string Type, string Data)> SocketCalls = [];

#pragma warning disable CS0067
    /// <summary>
    /// No member here raises these events, not even the two Raise methods, so handlers subscribed
    /// to them stay silent.
    /// </summary>
    public event Action? OnSocketConnect;
    public event Action? OnSocketDisconnect;
    public event Action? OnRequestTimeout;
    public event Action? OnReestablished;
#pragma warning restore CS0067

    public Action? OnServiceAvailable { get; set; }
    public Action<string?>? OnServiceAuthenticate { get; set; }
    public bool socketConnected => true;
    public bool authenticated { get; set; } = true;
    public bool sessionAwaitsServer => false;
    public bool isOfflineMode { get; set; }
    public bool isLive => false;
    public string? userId => "me";
    /// <summary>
    /// Follows the clock of the test app, so moving that clock also moves the server's time.
    /// </summary>
    public DateTime timeNow => App.Clock.LocalNow;

    public async Task<TResponse?> Ask<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req)
        where TRequest : RLTypedRequest<TRequest, TResponse> where TResponse : RLTypedResponse
    {
        // Makes the rest run as a continuation, so neither the entry in Asked nor a callback is to
        // be expected by the time the call returns.
        await Task.Yield();
        Asked.Add(req.JSONString);
        // Waits on the app's timers instead of real time, so the delay ends when the test moves
        // them on. Zero or less skips the wait.
        if (Delay > 0) await Task.Delay(TimeSpan.FromSeconds(Delay), App.Timers);
        // The request itself turns the reply's record into its own response type. A null from
        // Answer becomes a null response, which the Send methods treat as silence.
        return Answer(RLObject.FromJson(req.JSONString)!) is { } reply ? req.BuildResponse(RLObject.FromJson(reply)!) : null;
    }

    /// <summary>
    /// The request is still recorded and put to Answer; the reply is then dropped because there is
    /// no callback.
    /// </summary>
    public void Send<TRequest>(RLTypedRequest<TRequest, LogEventResponse> req)
        where TRequest : RLTypedRequest<TRequest, LogEventResponse> => Send(req, null);

    public async void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete)
        where TRequest : RLTypedRequest<TRequest, TResponse> where TResponse : RLTypedResponse
    {
        // A reply with errors reaches onComplete too, as this overload has no other way to report
        // it.
        if (await Ask(req) is { } reply) onComplete?.Invoke(reply);
    }

    public async void Send<TRequest, TResponse>(
        RLTypedRequest<TRequest, TResponse> req,
        Action<TResponse>? onComplete,
        Action<Error>? onError
    )
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        // With no reply neither callback runs. Otherwise one of the two is chosen: errors go to
        // onError, and onComplete then stays uncalled.
        if (await Ask(req) is not { } reply) return;
        if (reply.HasErrors) onError?.Invoke(Error.FromRLData(reply.Errors!));
        else onComplete?.Invoke(reply);
    }

    public Task SendRTRequest(string requestType, string data)
    {
        SocketCalls.Add((requestType, data));
        return Task.CompletedTask;
    }

    public void PlayOfflineMode(bool loadScene) { }
    public Task Connect()
    {
        Connects++;
        return Task.CompletedTask;
    }

    public void Disconnect() => Disconnects++;
    public Task Logout() => Task.CompletedTask;
    public void RaiseRequestTimeout() { }
    public void RaiseReestablished() { }
    public void AuthWithDevice(Action<AuthenticationResponse>? responseHandler) { }

    public void AuthWithEmail(
        string email,
        string pass,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler
    )
    { }

    public void AuthWithApple(
        string infoIDToken,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorResponseHandler,
        Action? noReplyHandler
    )
    { }

    public void LinkWithEmail(
        string email,
        string pass,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler
    )
    { }

    public void LinkWithApple(
        string tokenString,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorResponseHandler,
        Action? noReplyHandler
    )
    { }

    public void UnlinkApple() { }
    public void UnlinkGoogle() { }
    public void ProcessRLData(RLData? responseData) { }
}
