using System.Text;
using Nakama;

namespace Velmora.Tests;

/// <summary>Stands behind the client library in place of a game server and does what a test tells it, failures included.</summary>
public sealed class ScriptedServer
{
    /// <summary>What a lost connection looks like to the client library's caller.</summary>
    public static readonly Exception Lost = new HttpRequestException("no route to the server");

    private readonly Dictionary<string, Func<RLObject, string>> _functions = new() { ["PostAuthentication"] = _ => "{}" };

    /// <summary>Throws what any sign-in shall end with.</summary>
    public Action SignIn = () => { };

    /// <summary>Throws what opening a socket shall end with.</summary>
    public Action OpenSocket = () => { };

    public string PlayerId = "player";
    public readonly List<string> Calls = [];
    public readonly List<RLObject> Requests = [];
    public readonly List<ScriptedSocket> Sockets = [];

    public ScriptedServer On(string function, Func<RLObject, string> answer)
    {
        _functions[function] = answer;
        return this;
    }

    public ScriptedServer On(string function, string answer) => On(function, _ => answer);
    public ScriptedServer On(string function, Exception failure) => On(function, _ => throw failure);

    public NakamaService NewService(SignalBus signals, ISecrets secrets, AppHost host)
    {
        var device = new Device(new AppFolders(Path.Combine(Path.GetTempPath(), "velmora-scripted")), "com.velmora.test", "1.0.0");
        var service = new NakamaService(signals, new NakamaCallbackInvoker(), secrets, device, new LocalAttribution("install", ""), new WebClient(), host.Timers)
        {
            NewClient = _ => Fake<IClient>.Make(CallClient),
            NewSocket = _ =>
            {
                var socket = new ScriptedSocket(this);
                lock (Sockets) Sockets.Add(socket);
                return Fake<ISocket>.Make(socket.Call);
            },
        };
        NakamaSender.Init(service);
        return service;
    }

    public static ISession NewSession(string playerId)
    {
        string Part(string json) => Convert.ToBase64String(Encoding.UTF8.GetBytes(json)).TrimEnd('=').Replace('+', '-').Replace('/', '_');
        var token = $"{Part("{}")}.{Part($$"""{"uid":"{{playerId}}","usn":"name","exp":2000000000}""")}.secrettokentext";
        return Session.Restore(token, token);
    }

    private object? CallClient(string method, object?[] arguments)
    {
        if (!method.EndsWith("Async")) return null;
        lock (Calls) Calls.Add(method == "RpcAsync" ? (string)arguments[1]! : method);
        switch (method)
        {
            case "RpcAsync":
                var request = RLObject.FromJson((string)arguments[2]!)!;
                lock (Requests) Requests.Add(request);
                return Task.FromResult<IApiRpc>(new Reply(_functions[(string)arguments[1]!](request)));
            case "SessionLogoutAsync" or "LinkAppleAsync":
                return Task.CompletedTask;
            default:
                SignIn();
                return Task.FromResult(NewSession(PlayerId));
        }
    }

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
        Connected = false;
        _closed?.Invoke("");
    }

    public void Notify(string content, int code = 0, string subject = "") => _notified?.Invoke(new Notification(content, code, subject));

    internal object? Call(string method, object?[] arguments)
    {
        switch (method)
        {
            case "get_IsConnected":
                return Connected;
            case "add_Closed":
                _closed += (Action<string>)arguments[0]!;
                return null;
            case "add_ReceivedNotification":
                _notified += (Action<IApiNotification>)arguments[0]!;
                return null;
            case "ConnectAsync":
                server.OpenSocket();
                Connected = true;
                return Task.CompletedTask;
            case "CloseAsync":
                Drop();
                return Task.CompletedTask;
            default:
                return null;
        }
    }

    private sealed record Notification(string Content, int Code, string Subject) : IApiNotification
    {
        public string CreateTime => "";
        public string Id => "";
        public bool Persistent => false;
        public string SenderId => "";
    }
}
