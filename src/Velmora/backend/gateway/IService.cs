namespace Velmora;

/// <summary>The client of the game server. Call it only on the main thread, where it also raises its events and callbacks.</summary>
public interface IService
{
    /// <summary>The socket has reconnected after a drop or after a new sign-in.</summary>
    event Action? OnSocketConnect;

    /// <summary>The app has closed the socket itself.</summary>
    event Action? OnSocketDisconnect;

    event Action? OnRequestTimeout;
    event Action? OnReestablished;

    /// <summary>Called when <see cref="Connect"/> has finished, with or without a session.</summary>
    Action? OnServiceAvailable { get; set; }

    /// <summary>
    /// A sign-in has succeeded. Gets the player id, and true if the account is new. All calls now count for this player, but the
    /// session is not ready yet.
    /// </summary>
    event Action<string, bool>? OnSignedIn;

    /// <summary>
    /// Called with the player id when a session is ready, and with null after a log-out. Handlers outlive the service, so remove
    /// yours.
    /// </summary>
    Action<string?>? OnServiceAuthenticate { get; set; }

    bool socketConnected { get; }

    /// <summary>There is a session that is valid or can be renewed.</summary>
    bool authenticated { get; }

    /// <summary>
    /// A session from an earlier run is stored, but the server has not confirmed it yet. Call <see cref="Connect"/> again.
    /// </summary>
    bool sessionAwaitsServer { get; }

    /// <summary>
    /// The player has logged out and the device has signed in its own player again. No socket is opened, because it would
    /// disconnect that player on another device.
    /// </summary>
    bool isAway { get; set; }

    bool isOfflineMode { get; }
    bool isLive { get; }
    string? userId { get; }
    DateTime timeNow { get; }

    void PlayOfflineMode(bool loadScene);

    /// <summary>Restores the stored session, if there is one, then calls <see cref="OnServiceAvailable"/>.</summary>
    Task Connect();

    /// <summary>Repeats the message that the account is in use on another device. No screen could show it while the app started.</summary>
    void TellOfOtherDevice();

    /// <summary>Closes the socket and restarts the app from its loader. The session stays stored.</summary>
    void Disconnect();

    Task Logout();
    void RaiseRequestTimeout();
    void RaiseReestablished();

    /// <summary>
    /// Signs in with the device id and creates an account if there is none. The reply is empty or has an error if that failed.
    /// </summary>
    void AuthWithDevice(Action<AuthenticationResponse>? responseHandler);

    /// <summary>
    /// Signs in by e-mail. This and the next three methods call exactly one handler. The two e-mail and Apple sign-ins succeed as
    /// soon as there is a session, so their reply is empty.
    /// </summary>
    /// <param name="noReplyHandler">Called if the server cannot be reached. If null, the error handler is called instead.</param>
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
    /// Sends a request. Returns the reply, which may be a refusal (<see cref="RLTypedResponse.HasErrors"/>), or null if the
    /// server is unreachable, failing or too slow. After null, the call may still have been carried out. It ends within 30
    /// seconds and never throws. To retry until there is a reply, as the start of the app does, use
    /// <see cref="RLConfig.AskUntilAnswered"/>.
    /// </summary>
    Task<TResponse?> Ask<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse;

    void Send<TRequest>(RLTypedRequest<TRequest, LogEventResponse> req)
        where TRequest : RLTypedRequest<TRequest, LogEventResponse>;

    /// <summary>The callback gets every reply, including failures. It is not called if there is no reply.</summary>
    void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse;

    /// <summary>The second callback gets a failure. Neither is called if there is no reply.</summary>
    void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete, Action<Error>? onError)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse;

    /// <summary>A token that identifies the player to other services of the game server. Null without a session.</summary>
    Task<string?> GetToken();

    /// <summary>Calls the server over the socket and ignores the answer. The task fails if the call fails.</summary>
    Task SendRTRequest(string requestType, string data);

    /// <summary>Passes on the shared data that any reply or push may contain: profiles, game details and instant games.</summary>
    void ProcessRLData(RLData? responseData);
}
