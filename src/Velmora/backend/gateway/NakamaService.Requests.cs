using Nakama;

namespace Velmora;

public sealed partial class NakamaService
{
    // Attributes that contain a password or a sign-in code, although their names do not show it.
    private static readonly string[] SecretAttributes = ["requestDetails", "authorizationCode"];

    private static string? _sessionRequestId;
    private static int _sessionRequestCount;

    private readonly RequestMonitor _requestMonitor = new();

    public void Send<TRequest>(RLTypedRequest<TRequest, LogEventResponse> req)
        where TRequest : RLTypedRequest<TRequest, LogEventResponse>
    {
        Log.Info("NakamaService: Send: ");
        Send(req, null);
    }

    public void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        _requestMonitor.Sent(req);
        req.Send(reply => OnComplete(req, reply, onComplete));
    }

    public void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete, Action<Error>? onError)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        _requestMonitor.Sent(req);
        req.Send(reply => OnComplete(req, reply, onComplete), reply => onError?.Invoke(Error.FromRLData(reply.Errors ?? new())));
    }

    public async Task<TResponse?> Ask<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        _requestMonitor.Sent(req);
        if (await Answer(req.request) is not { } answer)
            return null;
        var reply = req.BuildResponse(answer);
        OnComplete(req, reply, null);
        return reply;
    }

    /// <summary>
    /// Sends a copy of the request, so that the caller can send it again. Returns null after any failure, which is logged.
    /// </summary>
    internal async Task<RLObject?> Answer(RLRequest request)
    {
        try
        {
            return await SendRPC(request.DeepCopy());
        }
        catch (Exception e)
        {
            Log.Error($"Nakama Fatal Error: {e.Message}", e);
            return null;
        }
    }

    public async Task<string?> GetToken()
    {
        if (_session is not { } session)
            return null;
        try
        {
            // Always renew: the clock of this device may be wrong, so it cannot tell when the token expires.
            await Renew(session).WaitAsync(LongestRenewal, _time);
            return session.AuthToken;
        }
        catch (Exception e)
        {
            Log.Warn($"Nakama Error: {e.Message}, GetToken");
            return null;
        }
    }

    public void ProcessRLData(RLData? responseData) => HandOn(responseData, _signalBus);

    internal static void HandOn(RLData? responseData, SignalBus signals)
    {
        if (responseData is null)
            return;
        if (responseData.GetRLDataList("players") is { } players)
            signals.Fire(new ProfileListSignal { profileList = players });
        if (responseData.GetRLDataList("miniGameList") is { } games)
            signals.Fire(new MinigameDetailsUpdate { minigameList = games });
        if (responseData.GetRLDataList("instantGameConfigs") is { } configs)
            signals.Fire(new InstantGameConfigsUpdate { instantGameConfigs = configs });
    }

    /// <summary>
    /// Makes one remote call, named by the event key of the request or by its class. Returns null if the server reports a
    /// failure, which the callback gets. Throws on any other failure, and if the player has signed out meanwhile.
    /// </summary>
    internal async Task<RLObject?> SendRPC(RLRequest request, Action<ApiResponseException>? onError = null)
    {
        request.AddString("requestId", $"d_{_sessionRequestId}_{_sessionRequestCount++}");
        var name = request.ContainsKey("eventKey") ? request.GetString("eventKey") ?? "" : request.Type!.Split('.')[1];
        Log.Info($"Nakama OUT >>>>>> payload: {Masked(request)}");
        if (_session is null)
            Log.Warn("CurrentSession is NULL...");
        if (_client is null)
            Log.Warn("nakamaClient is NULL...");
        if (_client is not { } client || (_session ?? await SessionToAsk(client, name)) is not { } session)
            throw new InvalidOperationException($"'{name}' cannot be called without a session");

        var payload = request.JSON;
        try
        {
            // Parse on another thread: a large reply takes longer than a frame.
            var (reply, text) = await Task.Run(async () =>
                {
                    var rpc = await Call(client, session, name, payload);
                    var answer = RLObject.FromJson(rpc.Payload);
                    if (answer != null)
                        MinigameRecord.ReadIn(answer);
                    return (answer, Json.Masked(rpc.Payload ?? ""));
                })
                .WaitAsync(LongestCall, _time);
            _socket.ServerAnswered();
            // Drop the reply: the next player on this device would get the name and password of the previous one.
            if (HasLeft(session))
                throw new InvalidOperationException($"The reply to '{name}' is dropped: its player has signed out");
            if (reply is null)
                throw new FormatException($"The reply to '{name}' is not a JSON object");
            if (reply.ContainsKey("error"))
                Log.Error($"Nakama BACK - Error <<<<<<< response: {text}");
            else
                Log.Info($"Nakama BACK <<<<<<< response: {text}");
            return reply;
        }
        // A retry cannot help, so tell the player.
        catch (ApiResponseException e) when (e.StatusCode == 413)
        {
            return RLObject.FromJson("""{"error":{"message":"This is too large. Take something away, then try again."}}""");
        }
        catch (ApiResponseException e)
        {
            Log.Error($"RPC SEND FAILED: rpcName - [{name}]");
            Log.Error($"{e.StatusCode}:{e.Message}");
            onError?.Invoke(e);
            return null;
        }
    }

    /// <summary>
    /// A session for a call without one. Only a password reset may use it: the player was signed out and may have forgotten the
    /// password. It signs in with the device id.
    /// </summary>
    private async Task<ISession?> SessionToAsk(IClient client, string name)
    {
        if (name != "ResetPassword")
            return null;
        var deviceId = DeviceId;
        return await Task.Run(() => client.AuthenticateDeviceAsync(deviceId, username: null, create: true));
    }

    /// <summary>
    /// The player of the session has signed out or changed. Deleting the account also ends the session, but its reply must still
    /// arrive.
    /// </summary>
    private bool HasLeft(ISession session) => _session is { } present ? present.UserId != session.UserId : _loggedOut;

    private async Task<IApiRpc> Call(IClient client, ISession session, string name, string payload)
    {
        try
        {
            return await client.RpcAsync(session, name, payload);
        }
        catch (ApiResponseException e) when (e.StatusCode == 401)
        {
            // The server did not carry out the call, so it is safe to send it again.
            await Renew(session);
            return await client.RpcAsync(session, name, payload);
        }
    }

    private string Masked(RLRequest request)
    {
        if (SecretAttributes.Any(request.ContainsKey))
        {
            request = request.DeepCopy();
            foreach (var name in SecretAttributes)
            {
                if (request.ContainsKey(name))
                    request.AddString(name, "***");
            }
        }
        // Hide the device id: anyone who knows it can sign in as this guest.
        return Json.Masked(request.JSON).Replace(_device.UniqueId, "***");
    }

    private void OnComplete<TResponse>(object request, TResponse response, Action<TResponse>? callback)
        where TResponse : RLTypedResponse
    {
        Log.Info("NakamaService: OnComplete: ");
        _requestMonitor.Completed(request, response);
        try
        {
            ProcessRLData(response.ScriptData);
        }
        catch (Exception e)
        {
            Log.Error($"The shared records in the reply to {request.GetType().Name} could not be processed", e);
        }
        Log.Info("NakamaService: OnComplete: Invoking Callback");
        if (callback is null)
            Log.Info("callback null");
        else
            callback(response);
        Log.Info("NakamaService: OnComplete: Complete");
    }
}
