using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography.X509Certificates;
using Nakama;
using Socket = Nakama.Socket;

namespace Velmora;

/// <summary>The client of the game server: session, requests and sign-ins. Each start of the loader creates a new one.</summary>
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

    /// <summary>Timeout of a call.</summary>
    internal static readonly TimeSpan LongestCall = TimeSpan.FromSeconds(HostTimeout);

    // Timeout for renewing a token. It is short because the picture transfers that follow take long themselves.
    private static readonly TimeSpan LongestRenewal = TimeSpan.FromSeconds(10);

    // The player is waiting. If the server does not answer, it may learn of the log-out late or never.
    private static readonly TimeSpan LongestLogout = TimeSpan.FromSeconds(2);

    // All services of this process share these connections.
    private static readonly HttpClient Http = new(
        new SocketsHttpHandler
        {
            AutomaticDecompression = System.Net.DecompressionMethods.GZip,
            // Reconnect regularly: the login page of a public Wi-Fi may have answered in place of the server and kept the
            // connection.
            PooledConnectionLifetime = TimeSpan.FromMinutes(1),
            ConnectCallback = OpenConnection,
            SslOptions = new() { RemoteCertificateValidationCallback = IsTrusted },
        }
    )
    {
        Timeout = Timeout.InfiniteTimeSpan,
        // No data of a player is larger. On an untrusted network, a reply could otherwise be endless.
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

    // A new session from the server looks expired by the clock of this device. From now on, only the server decides when a
    // session ends.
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

    /// <summary>Creates the client library. Tests replace the server here.</summary>
    internal Func<ClientSettings, IClient> NewClient { get; init; } =
        static settings => new Client(settings.scheme, settings.hostAddress, settings.port, settings.serverKey, Calls)
        {
            Timeout = HostTimeout,
            // Never retry automatically: a call without a reply may have been carried out. The caller decides.
            GlobalRetryConfiguration = new RetryConfiguration(baseDelayMs: 500, maxRetries: 0),
        };

    internal Func<IClient, ISocket> NewSocket { get; init; } = static client => Socket.From(client, new SocketLine(Http));

    /// <summary>Stores the handlers of <see cref="OnServiceAuthenticate"/> for all services of the process.</summary>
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

    /// <summary>The server was reached, but its certificate is not valid at the date of this device.</summary>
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
            Log.Warn($"[NakamaService] The stored session could not be restored and will be tried again: {e.Message}");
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

    /// <summary>Closes the socket for good, without waiting. Returns false if none was connected.</summary>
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

    /// <summary>
    /// The session can still be used. Its token expires quickly, but the player stays signed in as long as it can be renewed.
    /// </summary>
    private static bool IsGood(ISession session) => !session.HasExpired(DateTime.UtcNow) || !session.HasRefreshExpired(DateTime.UtcNow);

    private void StoreTokens(ISession session)
    {
        _secrets.Set(AuthTokenKey, session.AuthToken);
        _secrets.Set(RefreshTokenKey, session.RefreshToken);
    }

    /// <summary>
    /// Renews the token of a session. The server rejects tokens that have expired by its own clock. If it also refuses the
    /// renewal, the session is over and the player must sign in again.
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

    /// <summary>
    /// The game server itself rejects the session. The gRPC status is needed because a proxy may answer with any HTTP status.
    /// </summary>
    private static bool EndsSession(ApiResponseException e) => e is { StatusCode: 401, GrpcStatusCode: Unauthenticated };

    private async Task RestoreSession(IClient client)
    {
        ISession? session;
        try
        {
            var stored = Session.Restore(_secrets.Get(AuthTokenKey), _secrets.Get(RefreshTokenKey));
            session = await Task.Run(() => client.SessionRefreshAsync(stored));
        }
        // A network failure does not mean that the tokens are invalid.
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
    /// Sets up every new or restored session: request ids, the socket, then the latest data. Retries until there is a socket,
    /// because the session is not ready without one.
    /// </summary>
    private async Task OnAuthenticated()
    {
        _setUpAgain?.Dispose();
        // The app restarts after another player has signed in.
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

    /// <summary>Calls every handler, even if an earlier one fails: the start of the app waits for some of them.</summary>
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
