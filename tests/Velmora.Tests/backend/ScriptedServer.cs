/*
 * Replaces the network side of a NakamaService with stubs whose behaviour a test sets. NewService
 * plugs NewClient and ScriptedSocket into the service; remote calls are then answered by the
 * functions registered with On, and sign-ins by the SignIn, PlayerId and TokenEnds fields. What
 * the service does is recorded in Calls, Requests and Sockets. The fields are read at the time of
 * each call, so a test can change them while the service runs.
 */
using System.Text;
using Nakama;

namespace Velmora.Tests;

/// <summary>Stands behind the client library in place of a game server and does what a test tells it, failures included.</summary>
public sealed class ScriptedServer
{
    /// <summary>What a lost connection looks like to the client library's caller.</summary>
    public static readonly Exception Lost = new HttpRequestException("no route to the server");

    public static readonly IDevice Device = Stub.Of<IDevice>(("UniqueId", "device"), ("Online", true));

    /// <summary>
    /// A function without an entry makes the lookup in Call throw, so tests register the ones they
    /// need. PostAuthentication is there from the start.
    /// </summary>
    private readonly Dictionary<string, Func<RLObject, string>> _functions = new() { ["PostAuthentication"] = _ => "{}" };

    /// <summary>Throws what any sign-in shall end with.</summary>
    public Action SignIn = () => { };

    /// <summary>Throws what opening a socket shall end with.</summary>
    public Action OpenSocket = () => { };

    public string PlayerId = "player";

    /// <summary>When the tokens of new sessions run out, in seconds since 1970. They can be renewed for much longer.</summary>
    public long TokenEnds = LongFromNow;

    private const long LongFromNow = 2_000_000_000;
    /// <summary>
    /// Holds the names of remote functions and of sign-in and refresh calls, in one order.
    /// Additions are made under a lock because calls may come from several threads.
    /// </summary>
    public readonly List<string> Calls = [];
    public readonly List<RLObject> Requests = [];
    public readonly List<ScriptedSocket> Sockets = [];

    public ScriptedServer On(string function, Func<RLObject, string> answer)
    {
        // A later answer for the same function replaces the earlier one, so a test can let a call
        // fail first and succeed afterwards.
        _functions[function] = answer;
        return this;
    }

    public ScriptedServer On(string function, string answer) => On(function, _ => answer);
    public ScriptedServer On(string function, Exception failure) => On(function, _ => throw failure);

    public NakamaService NewService(SignalBus signals, ISecrets secrets, AppHost host)
    {
        var service = new NakamaService(
            signals,
            new NakamaCallbackInvoker(),
            secrets,
            Device,
            new LocalAttribution("install", ""),
            new WebClient(),
            host.Timers
        )
        {
            NewClient = _ => NewClient(),
            NewSocket = _ =>
            {
                var socket = new ScriptedSocket(this);
                lock (Sockets) Sockets.Add(socket);
                return socket.ToSocket();
            },
        };
        // NakamaSender is static and has to be pointed at the new service.
        NakamaSender.Init(service);
        return service;
    }

    public static ISession NewSession(string playerId, long tokenEnds = LongFromNow)
    {
        // Encodes as base64url without padding, the form used for the parts of a JSON Web Token.
        string Part(string json) => Convert.ToBase64String(Encoding.UTF8.GetBytes(json)).TrimEnd('=').Replace('+', '-').Replace('/', '_');
        string Token(long ends) => $"{Part("{}")}.{Part($$"""{"uid":"{{playerId}}","usn":"name","exp":{{ends}}}""")}.secrettokentext";
        // Only the first token uses tokenEnds. The second, for renewal, runs until LongFromNow, so
        // a session with a past tokenEnds is expired but can still be refreshed.
        return Nakama.Session.Restore(Token(tokenEnds), Token(LongFromNow));
    }

    /// <summary>
    /// Entries are either a fixed result or a function that gets the call's arguments. For
    /// RpcAsync, argument 1 is the function's name and argument 2 its JSON. Logging out succeeds
    /// and is not recorded.
    /// </summary>
    private IClient NewClient() => Stub.Of<IClient>(
        ("RpcAsync", object? (object?[] arguments) => Call((string)arguments[1]!, RLObject.FromJson((string)arguments[2]!)!)),
        ("SessionLogoutAsync", Task.CompletedTask),
        ("SessionRefreshAsync", Session("SessionRefreshAsync")),
        ("AuthenticateDeviceAsync", Session("AuthenticateDeviceAsync")),
        ("AuthenticateEmailAsync", Session("AuthenticateEmailAsync")));

    private Task<IApiRpc> Call(string function, RLObject request)
    {
        // Recorded before the answer is made, so calls that end in an exception are counted too.
        lock (Calls) Calls.Add(function);
        lock (Requests) Requests.Add(request);
        return Task.FromResult<IApiRpc>(new Reply(_functions[function](request)));
    }

    /// <summary>
    /// Runs once per entry when the client is built; the returned function runs at each sign-in. It
    /// records the call first, and an exception from SignIn then prevents the session.
    /// </summary>
    private Func<object?[], object?> Session(string call) => _ =>
    {
        lock (Calls) Calls.Add(call);
        SignIn();
        return Task.FromResult(NewSession(PlayerId, TokenEnds));
    };

    private sealed record Reply(string Payload) : IApiRpc
    {
        public string HttpKey => "";
        public string Id => "";
    }
}

public sealed class ScriptedSocket(ScriptedServer server)
{
    private Action<string>? _closed;
    private Action<IApiNotification>? _notified;

    public bool Connected { get; private set; }

    /// <summary>The connection ends, whoever ended it.</summary>
    public void Drop()
    {
        // Set before the handlers run, so one that looks at the connection already finds it
        // closed.
        Connected = false;
        _closed?.Invoke("");
    }

    public void Notify(string content, int code = 0, string subject = "") => _notified?.Invoke(new Notification(content, code, subject));

    /// <summary>
    /// Event subscriptions reach the stub as calls of the accessors add_Closed and
    /// add_ReceivedNotification, which collect the handlers for Drop and Notify.
    /// </summary>
    internal ISocket ToSocket() => Stub.Of<ISocket>(
        ("IsConnected", object? (object?[] _) => Connected),
        ("add_Closed", object? (object?[] arguments) =>
        {
            _closed += (Action<string>)arguments[0]!;
            return null;
        }
    ),
        ("add_ReceivedNotification", object? (object?[] arguments) =>
        {
            _notified += (Action<IApiNotification>)arguments[0]!;
            return null;
        }
    ),
        ("ConnectAsync", object? (object?[] _) =>
        {
            // If this throws, Connected stays false, as after a failed connection attempt.
            server.OpenSocket();
            Connected = true;
            return Task.CompletedTask;
        }
    ),
        ("CloseAsync", object? (object?[] _) =>
        {
            // Closing from the client's side goes through Drop as well, so the Closed handlers run
            // in that case too.
            Drop();
            return Task.CompletedTask;
        }
    ));

    private sealed record Notification(string Content, int Code, string Subject) : IApiNotification
    {
        public string CreateTime => "";
        public string Id => "";
        public bool Persistent => false;
        public string SenderId => "";
    }
}
