namespace Velmora;

/// <summary>
/// The app's single way to the game server. Everything here is called, and answers, on the main thread.
/// </summary>
public interface IService
{
    /// <summary>The socket is back after it had dropped, or after the player had to sign in again.</summary>
    event Action? OnSocketConnect;

    /// <summary>The app itself closed the socket.</summary>
    event Action? OnSocketDisconnect;

    event Action? OnRequestTimeout;
    event Action? OnReestablished;

    /// <summary>The connect step is over, with or without a session.</summary>
    Action? OnServiceAvailable { get; set; }

    /// <summary>
    /// A sign-in has succeeded for this player id; true when it has made the account. From now on all calls count for that player; the
    /// session is not set up yet.
    /// </summary>
    event Action<string, bool>? OnSignedIn;

    /// <summary>A session is set up for this player id; null after a log-out. Handlers outlive the service: remove yours.</summary>
    Action<string?>? OnServiceAuthenticate { get; set; }

    bool socketConnected { get; }

    /// <summary>There is a session and it has not expired for good.</summary>
    bool authenticated { get; }

    /// <summary>A session of an earlier run is stored, but the server could not be asked about it yet: connect again.</summary>
    bool sessionAwaitsServer { get; }

    /// <summary>Somebody has logged out, and the device has signed its own player in again. He may be playing elsewhere, where a socket here would end his game.</summary>
    bool isAway { get; set; }

    bool isOfflineMode { get; }
    bool isLive { get; }
    string? userId { get; }
    DateTime timeNow { get; }

    void PlayOfflineMode(bool loadScene);

    /// <summary>Takes up the stored session, if there is one, then raises <see cref="OnServiceAvailable"/>.</summary>
    Task Connect();

    /// <summary>Tells the player again, if the account is in use on another device: while the app started, nobody could hear it.</summary>
    void TellOfOtherDevice();

    /// <summary>Closes the socket and starts the app again from its loader. The session stays stored.</summary>
    void Disconnect();

    Task Logout();
    void RaiseRequestTimeout();
    void RaiseReestablished();

    /// <summary>
    /// Signs in with this device, making an account when it has none. An empty reply, or one with an error, says that it failed.
    /// </summary>
    void AuthWithDevice(Action<AuthenticationResponse>? responseHandler);

    /// <summary>
    /// This and the following three call exactly one of their handlers. These two sign-ins have succeeded as soon as there is a
    /// session, so their reply is empty.
    /// </summary>
    /// <param name="noReplyHandler">For a server that could not be reached; without it the error handler gets that too.</param>
    void AuthWithEmail(
        string email,
        string pass,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler = null
    );

    void AuthWithApple(
        string infoIDToken,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorResponseHandler,
        Action? noReplyHandler = null
    );
    void LinkWithEmail(
        string email,
        string pass,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler = null
    );
    void LinkWithApple(
        string tokenString,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorResponseHandler,
        Action? noReplyHandler = null
    );
    void UnlinkApple();
    void UnlinkGoogle();

    /// <summary>
    /// Sends a request and always ends, once, within half a minute, and never throws: with the reply, which may be a refusal
    /// (<see cref="RLTypedResponse.HasErrors"/>), or with null when the server is away, in trouble or too slow. Null says nothing
    /// about whether the call was carried out. For every caller that shows or keeps something while it waits; what the start of
    /// the app needs is asked for with <see cref="RLConfig.AskUntilAnswered"/>.
    /// </summary>
    Task<TResponse?> Ask<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse;

    void Send<TRequest>(RLTypedRequest<TRequest, LogEventResponse> req)
        where TRequest : RLTypedRequest<TRequest, LogEventResponse>;

    /// <summary>The callback receives every reply, failures too. When no reply comes it is not called.</summary>
    void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse;

    /// <summary>A failure goes to the second callback. When no reply comes neither is called.</summary>
    void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete, Action<Error>? onError)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse;

    /// <summary>Says who the player is to the game server's other addresses; null when there is no session.</summary>
    Task<string?> GetToken();

    /// <summary>A call over the socket whose answer nobody needs. The task fails when the call does.</summary>
    Task SendRTRequest(string requestType, string data);

    /// <summary>Hands on what any reply or push may carry beside its own content: profiles, game details, instant games.</summary>
    void ProcessRLData(RLData? responseData);
}
