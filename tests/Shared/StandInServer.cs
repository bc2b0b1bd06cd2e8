namespace Velmora.Tests;

/// <summary>
/// Simulates the game server and a signed-in connection to it. Handles each request in the frame in which it is sent:
/// <code>
/// server.On&lt;LogEventRequest_ChatRequest&gt;(request => Reply.With(new { sent = request.Text }));
/// server.On&lt;LogEventRequest_PokePlayer&gt;(Reply.Refused());
/// server.Push&lt;ScriptMessage_Poke&gt;(new { from = "p1" });
/// </code>
/// </summary>
public sealed partial class StandInServer : IService
{
    private readonly Dictionary<string, Func<RLData, Reply?>> _answers = new() { [".PostAuthentication"] = _ => "{}" };
    private readonly List<string> _asked = [];

    /// <summary>Answers all requests without their own answer. Null means that the connection is lost.</summary>
    public Func<RLData, Reply?> Answer = _ => Reply.Lost;

    /// <summary>Seconds until a reply arrives.</summary>
    public double Delay;

    /// <summary>The session token. Null simulates a server that does not answer.</summary>
    public string? Token = "token";

    /// <summary>Changes the text of every reply of all servers. Null to leave replies as they are.</summary>
    public static Func<string, string>? Reworded { get; set; }

    /// <summary>Returns the player's balances, such as <c>new { Coins = 70 }</c>. Null simulates a server that does not answer.</summary>
    public Func<object>? Balances;

    /// <summary>Announces the profiles and games that are part of a reply. Null to announce nothing.</summary>
    public SignalBus? Signals;

    public int Connects,
        Disconnects;
    public readonly List<(string Type, string Data)> SocketCalls = [];

    /// <summary>All requests up to now, as the JSON that was sent.</summary>
    public IReadOnlyList<string> Asked
    {
        get
        {
            lock (_asked)
                return [.. _asked];
        }
    }

    /// <summary>All requests of one type up to now.</summary>
    public List<TRequest> All<TRequest>()
        where TRequest : IRLData, new()
    {
        var function = Function(new TRequest());
        return [.. Asked.Select(json => RLObject.FromJson(json)!).Where(sent => Function(sent) == function).Select(Typed<TRequest>)];
    }

    public StandInServer On<TRequest>(Func<TRequest, Reply?> answer)
        where TRequest : IRLData, new()
    {
        _answers[Function(new TRequest())] = sent => answer(Typed<TRequest>(sent));
        return this;
    }

    public StandInServer On<TRequest>(Reply answer)
        where TRequest : IRLData, new() => On<TRequest>(_ => answer);

    /// <summary>Sends a message to the app. It arrives in the next frame.</summary>
    public void Push<TMessage>(object data)
        where TMessage : ScriptMessage
    {
        var extCode = typeof(TMessage).Name[(nameof(ScriptMessage) + "_").Length..];
        var kind =
            PushedMessages.KindOf(nameof(ScriptMessage), extCode)
            ?? throw new ArgumentException($"{typeof(TMessage).Name} is never delivered");
        var record = RLObject.FromJson(Json.Write(new { extCode, data }))!;
        App.MainThread.Post(() =>
        {
            ProcessRLData(record.GetObject("data"));
            PushedMessages.Create(kind, record)!.NotifyListeners();
        });
    }

    private Reply Take(string json)
    {
        lock (_asked)
            _asked.Add(json);
        var request = RLObject.FromJson(json)!;
        return (_answers.TryGetValue(Function(request), out var answer) ? answer(request) : Answer(request)) ?? Reply.Lost;
    }

    /// <summary>Game functions are identified by their event key, standard calls by their class.</summary>
    private static string Function(IRLData request) =>
        (string)(request.BaseData.TryGetValue("eventKey", out var key) ? key : request.BaseData["@class"])!;

    private static TRequest Typed<TRequest>(RLData sent)
        where TRequest : IRLData, new()
    {
        var request = new TRequest();
        foreach (var (key, value) in sent.BaseData)
            request.BaseData[key] = value;
        return request;
    }

    // ---- called by the app

#pragma warning disable CS0067 // Most of these events are never fired, because this connection is never lost.
    public event Action? OnSocketConnect;
    public event Action? OnSocketDisconnect;
    public event Action? OnRequestTimeout;
    public event Action? OnReestablished;
    public event Action<string, bool>? OnSignedIn;
#pragma warning restore CS0067

    /// <summary>Reports that the connection was lost and is back.</summary>
    public void ComeBack() => OnSocketConnect?.Invoke();

    public Action? OnServiceAvailable { get; set; }
    public Action<string?>? OnServiceAuthenticate { get; set; }
    public bool socketConnected => true;
    public bool isAway { get; set; }
    public bool authenticated { get; set; } = true;
    public bool sessionAwaitsServer => false;
    public bool isOfflineMode => false;
    public bool isLive => false;
    public string? userId { get; set; } = StandIns.PlayerId;
    public DateTime timeNow => App.Clock.LocalNow;

    public async Task<TResponse?> Ask<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        await Task.Yield();
        var reply = Take(req.JSONString);
        if (Delay > 0)
            await Task.Delay(TimeSpan.FromSeconds(Delay), App.Timers);
        if (reply == Reply.Never)
            await Task.Delay(NakamaService.LongestCall, App.Timers);
        if (reply.Json is not { } json)
            return null;
        var response = req.BuildResponse(RLObject.FromJson(Reworded?.Invoke(json) ?? json)!);
        ProcessRLData(response.ScriptData);
        return response;
    }

    public void Send<TRequest>(RLTypedRequest<TRequest, LogEventResponse> req)
        where TRequest : RLTypedRequest<TRequest, LogEventResponse> => Send(req, null);

    public async void Send<TRequest, TResponse>(RLTypedRequest<TRequest, TResponse> req, Action<TResponse>? onComplete)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        if (await Ask(req) is { } reply)
            onComplete?.Invoke(reply);
    }

    public async void Send<TRequest, TResponse>(
        RLTypedRequest<TRequest, TResponse> req,
        Action<TResponse>? onComplete,
        Action<Error>? onError
    )
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        if (await Ask(req) is not { } reply)
            return;
        if (reply.HasErrors)
            onError?.Invoke(Error.FromRLData(reply.Errors!));
        else
            onComplete?.Invoke(reply);
    }

    public Task<string?> GetToken() => Task.FromResult(Token);

    public Task SendRTRequest(string requestType, string data)
    {
        SocketCalls.Add((requestType, data));
        if (requestType == "GetBalances" && Balances is { } balances)
            Push<ScriptMessage_WalletBalances>(new { balances = balances(), moves = RLObject.FromJson(data)!.GetInt("moves") });
        return Task.CompletedTask;
    }

    public void ProcessRLData(RLData? responseData)
    {
        if (Signals is { } signals)
            NakamaService.HandOn(responseData, signals);
    }

    public Task Connect()
    {
        Connects++;
        return Task.CompletedTask;
    }

    public void Disconnect() => Disconnects++;

    public void TellOfOtherDevice() { }

    public Task Logout() => Task.CompletedTask;

    public void PlayOfflineMode(bool loadScene) { }

    public void RaiseRequestTimeout() { }

    public void RaiseReestablished() { }

    // The tests of sign-ins use <see cref="NewService"/> instead.
    public void AuthWithDevice(Action<AuthenticationResponse>? done) { }

    public void AuthWithEmail(string email, string pass, Action<AuthenticationResponse>? done, Action<Error>? failed, Action? lost) { }

    public void AuthWithApple(string token, Action<AuthenticationResponse>? done, Action<Error>? failed, Action? lost) { }

    public void LinkWithEmail(string email, string pass, Action<AuthenticationResponse>? done, Action<Error>? failed, Action? lost) { }

    public void LinkWithApple(string token, Action<AuthenticationResponse>? done, Action<Error>? failed, Action? lost) { }

    public void UnlinkApple() { }

    public void UnlinkGoogle() { }
}
