using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography.X509Certificates;
using Nakama;
using Socket = Nakama.Socket;

namespace Velmora;

/// <summary>
/// The client of the game server: its session, its requests and its sign-ins. One lives from a start of the loader to the next.
/// </summary>
[Service(typeof(IService))]
public sealed partial class NakamaService : IService, IDisposable
{
    public const string ApiVersionName = "clientApiVersion";
    public const int ApiVersionValue = 1;

    internal const string AuthTokenKey = "nakama.authToken";
    internal const string RefreshTokenKey = "nakama.refreshToken";
    private const int HostTimeout = 30,
        Unauthenticated = 16;
    internal const double RetryAfter = 2.5;

    /// <summary>Without a reply for so long a call is over.</summary>
    internal static readonly TimeSpan LongestCall = TimeSpan.FromSeconds(HostTimeout);

    // Pictures follow it, which take long themselves.
    private static readonly TimeSpan LongestRenewal = TimeSpan.FromSeconds(10);

    // The player is waiting; a server that does not answer may hear of it late or never.
    private static readonly TimeSpan LongestLogout = TimeSpan.FromSeconds(2);

    // Connections of all services of this process are kept open and shared.
    private static readonly HttpClient Http = new(
        new SocketsHttpHandler
        {
            AutomaticDecompression = System.Net.DecompressionMethods.GZip,
            // A café may answer for the server until its guest has signed in, and stay at the other end of a line that is kept open.
            PooledConnectionLifetime = TimeSpan.FromMinutes(1),
            ConnectCallback = OpenConnection,
            SslOptions = new() { RemoteCertificateValidationCallback = IsTrusted },
        }
    )
    {
        Timeout = Timeout.InfiniteTimeSpan,
        // All that a player has made is shorter. On a strange line somebody else may answer, without end.
        MaxResponseContentBufferSize = 50 * 1024 * 1024,
    };
    private static readonly HttpRequestAdapter Calls = new(Http);

    private readonly SignalBus _signalBus;
    private readonly NakamaCallbackInvoker _nakamaCallbackInvoker;
    private readonly ISecrets _secrets;
    private readonly IDevice _device;
    private readonly IAttribution _attribution;
    private readonly WebClient _web;
    private readonly NakamaSocket _socket;
    private readonly TimeProvider _time;
    private IClient? _client;
    private ISession? _session;

    // The server has just made the session and yet it looks expired: from now on only the server can say when it ends.
    private bool _clockIsFast;
    private IDisposable? _setUpAgain;
    private ISession? _withoutSocket;
    private bool _loggedOut,
        _ended;

    public NakamaService(
        SignalBus signalBus,
        NakamaCallbackInvoker nakamaCallbackInvoker,
        ISecrets secrets,
        IDevice device,
        IAttribution attribution,
        WebClient web
    )
        : this(signalBus, nakamaCallbackInvoker, secrets, device, attribution, web, TimeProvider.System) { }

    internal NakamaService(
        SignalBus signalBus,
        NakamaCallbackInvoker nakamaCallbackInvoker,
        ISecrets secrets,
        IDevice device,
        IAttribution attribution,
        WebClient web,
        TimeProvider time
    )
    {
        _signalBus = signalBus;
        _nakamaCallbackInvoker = nakamaCallbackInvoker;
        _secrets = secrets;
        _device = device;
        _attribution = attribution;
        _web = web;
        _time = time;
        _nakamaCallbackInvoker.Service = this;
        _socket = new(nakamaCallbackInvoker, signalBus, time)
        {
            Create = () => NewSocket(_client!),
            Session = () => authenticated ? _session : null,
            Renew = Renew,
        };
    }

    /// <summary>How the client library is set up; tests put a scripted server here.</summary>
    internal Func<ClientSettings, IClient> NewClient { get; init; } =
        static settings => new Client(settings.scheme, settings.hostAddress, settings.port, settings.serverKey, Calls)
        {
            Timeout = HostTimeout,
            // A call that was lost may still have been carried out: whether to send it again is its caller's decision.
            GlobalRetryConfiguration = new RetryConfiguration(baseDelayMs: 500, maxRetries: 0),
        };

    internal Func<IClient, ISocket> NewSocket { get; init; } = static client => Socket.From(client, new SocketLine(Http));

    /// <summary>The slot behind <see cref="OnServiceAuthenticate"/>, shared by every service of the process.</summary>
    public static Action<string?>? NakamaAuthenticated { get; set; }

    public Action? OnServiceAvailable { get; set; }
    public Action<string?>? OnServiceAuthenticate
    {
        get => NakamaAuthenticated;
        set => NakamaAuthenticated = value;
    }
    public event Action<string, bool>? OnSignedIn;
    public event Action? OnRequestTimeout;
    public event Action? OnReestablished;
    public event Action? OnSocketConnect
    {
        add => _socket.Restored += value;
        remove => _socket.Restored -= value;
    }
    public event Action? OnSocketDisconnect
    {
        add => _socket.Closed += value;
        remove => _socket.Closed -= value;
    }

    /// <summary>The server was there, but by this device's date its certificate is not valid yet or not any more.</summary>
    public static bool IsDateInDoubt { get; private set; }

    public bool socketConnected => _socket.IsConnected;
    public bool authenticated => _session is { } session && (_clockIsFast || IsGood(session));
    public bool sessionAwaitsServer => _session is null && _secrets.Get(AuthTokenKey) is { Length: > 0 };
    public bool isOfflineMode => false;
    public bool isLive => !NakamaSettings.PreviewBuild;
    public string? userId => _session?.UserId;
    public DateTime timeNow => DateTime.Now;

    public void PlayOfflineMode(bool loadScene) => Log.Info($"NakamaService: PlayOfflineMode: {isOfflineMode}");

    public void RaiseRequestTimeout() => OnRequestTimeout?.Invoke();

    public void RaiseReestablished() => OnReestablished?.Invoke();

    public ISession? CurrentSession
    {
        get => _session;
        private set
        {
            _session = value;
            _clockIsFast = value is not null && !IsGood(value);
            if (value is null)
            {
                _secrets.Delete(AuthTokenKey);
            }
            else
            {
                Log.Info($"NakamaService: New session created: {value.Username} ({value.UserId})");
                StoreTokens(value);
            }
        }
    }

    public async Task Connect()
    {
        if (_client is null)
        {
            var settings = NakamaSettings.ClientSettings;
            Log.Info($"Settings for client: {settings.scheme}://{settings.hostAddress}:{settings.port}");
            Log.Info(
                settings.hostAddress == "localhost"
                    ? $"MIGR: {nameof(NakamaService)}: Initialise: Running Local..."
                    : "NakamaService: Initialise: Connecting to Remote Host..."
            );
            _client = NewClient(settings);
            _client.ReceivedSessionUpdated += session =>
                _nakamaCallbackInvoker.Enqueue(() =>
                {
                    if (session == _session)
                        StoreTokens(session);
                });
        }
        else if (!sessionAwaitsServer)
        {
            return;
        }

        try
        {
            if (sessionAwaitsServer)
                await RestoreSession(_client);
        }
        catch (Exception e)
        {
            Log.Warn($"[NakamaService] The stored session could not be taken up yet: {e.Message}");
        }
        if (!_ended)
            OnServiceAvailable?.Invoke();
    }

    public async Task Logout()
    {
        Log.Info("NakamaService: Logout");
        _setUpAgain?.Dispose();
        var old = _session;
        _loggedOut = true;
        CurrentSession = null;
        SocketClose();
        if (old is not null && _client is { } client)
        {
            try
            {
                await Task.Run(() => client.SessionLogoutAsync(old)).WaitAsync(LongestLogout);
            }
            catch (Exception e)
            {
                Log.Warn($"Nakama Error: {e.Message},  - Logout()");
            }
        }

        TellOfPlayer(null);
        Log.Info("NakamaService: Logout complete");
    }

    public void TellOfOtherDevice() => _socket.TellOfOtherDevice();

    public void Disconnect()
    {
        Log.Info("NakamaService: Disconnect");
        Dispose();
        AppControl.LoadScene(AppControl.Loader);
        Log.Info("NakamaService: Disconnect complete");
    }

    public void Dispose()
    {
        _ended = true;
        _setUpAgain?.Dispose();
        _requestMonitor.Clear();
        SocketClose();
    }

    /// <summary>Closes the socket for good, without waiting; false when none was connected.</summary>
    public bool SocketClose()
    {
        Log.Info($"MIGR: {nameof(NakamaService)}: SocketClose");
        return _socket.Close();
    }

    public Task SendRTRequest(string requestType, string data) => _socket.Call(requestType, data);

    private static async ValueTask<Stream> OpenConnection(SocketsHttpConnectionContext context, CancellationToken stop)
    {
        try
        {
            return await HostLine.Open(context.DnsEndPoint, stop);
        }
        catch
        {
            IsDateInDoubt = false;
            throw;
        }
    }

    private static bool IsTrusted(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors)
    {
        IsDateInDoubt = chain?.ChainStatus.Any(fault => fault.Status == X509ChainStatusFlags.NotTimeValid) == true;
        return errors == SslPolicyErrors.None;
    }

    /// <summary>The token of a session lasts a short while only; as long as it can be renewed the player stays signed in.</summary>
    private static bool IsGood(ISession session) => !session.HasExpired(DateTime.UtcNow) || !session.HasRefreshExpired(DateTime.UtcNow);

    private void StoreTokens(ISession session)
    {
        _secrets.Set(AuthTokenKey, session.AuthToken);
        _secrets.Set(RefreshTokenKey, session.RefreshToken);
    }

    /// <summary>
    /// Gives a session a new token. The server refuses calls whose token has run out by its own clock; when it refuses a new one
    /// too, the session is over, and the player signs in anew.
    /// </summary>
    private async Task Renew(ISession session)
    {
        try
        {
            await Task.Run(() => _client!.SessionRefreshAsync(session));
        }
        catch (ApiResponseException e) when (EndsSession(e))
        {
            _nakamaCallbackInvoker.Enqueue(() => OnRefused(session));
            throw;
        }
    }

    private void OnRefused(ISession session)
    {
        if (session != _session || _ended)
            return;
        Log.Warn("[NakamaService] The server has ended this session");
        CurrentSession = null;
        SocketClose();
        OnServiceAvailable?.Invoke();
    }

    /// <summary>The game server itself says so. A proxy that lets nothing through may answer with any status.</summary>
    private static bool EndsSession(ApiResponseException e) => e is { StatusCode: 401, GrpcStatusCode: Unauthenticated };

    private async Task RestoreSession(IClient client)
    {
        ISession? session;
        try
        {
            var stored = Session.Restore(_secrets.Get(AuthTokenKey), _secrets.Get(RefreshTokenKey));
            session = await Task.Run(() => client.SessionRefreshAsync(stored));
        }
        // Trouble on the way says nothing about the tokens.
        catch (ApiResponseException e) when (EndsSession(e))
        {
            Log.Warn("[NakamaService] Refresh Session Failed");
            session = null;
        }
        if (_ended)
            return;
        CurrentSession = session;
        if (!authenticated)
            return;
        OnSignedIn?.Invoke(session!.UserId, false);
        await OnAuthenticated();
    }

    /// <summary>
    /// What follows every sign-in and every restored session: new request ids, a new socket, then the news. Without a socket the
    /// session is not ready for use, so it is tried again until it is.
    /// </summary>
    private async Task OnAuthenticated()
    {
        _setUpAgain?.Dispose();
        // The app begins anew when another player has signed in.
        if (_session is not { } session || _ended)
            return;
        Log.Info(
            $"MIGR: {nameof(NakamaService)}: OnAuthenticated: isNew: {session.Created}, userName: {session.Username}, Id: {session.UserId} "
        );
        _sessionRequestCount = 0;
        _sessionRequestId = Guid.NewGuid().ToString("D").Split('-')[0];

        _withoutSocket = isAway ? session : null;
        if (isAway)
            _socket.Miss();
        var connected = isAway || await _socket.Open();
        if (session != _session || _ended)
            return;
        if (!connected)
        {
            SetUpLater();
            return;
        }
        if (_unheard is { } greeting)
        {
            _unheard = null;
            _ = PostAuthenticate(greeting, "again");
        }
        Log.Info($"MIGR: {nameof(NakamaService)}: Raising NakamaAuthenticated Callback...");
        TellOfPlayer(session.UserId);
        Log.Info($"MIGR: {nameof(NakamaService)}: OnAuthenticated: Session Setup...");
    }

    public bool isAway
    {
        get;
        set
        {
            field = value;
            if (!value && _withoutSocket != null && _withoutSocket == _session)
                _ = OnAuthenticated();
        }
    }

    /// <summary>Every handler hears it, also when one before it failed: the start waits for some of them.</summary>
    private void TellOfPlayer(string? id)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(OnServiceAuthenticate))
        {
            try
            {
                handler(id);
            }
            catch (Exception e)
            {
                Log.Error("A handler of a sign-in failed", e);
            }
        }
    }

    private void SetUpLater()
    {
        _setUpAgain?.Dispose();
        if (_ended)
            return;
        _setUpAgain = App.Timers.After(RetryAfter, () => _ = OnAuthenticated());
    }
}
