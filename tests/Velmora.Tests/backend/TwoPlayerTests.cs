using Microsoft.Data.Sqlite;
using Nakama;
using Velmora.Server;

namespace Velmora.Tests;

/// <summary>
/// Base class of tests with two players on a real server: Mei uses the game, and Ben calls the server directly. Replies and
/// pushes to Mei can be delayed, so that they arrive in another order.
/// </summary>
public abstract class TwoPlayerTests : StageTests
{
    private readonly Queue<string> _waiting = [];
    private readonly ServerClock _clock = new();
    private GameServer _server = null!;
    private Client _client = null!,
        _bens = null!;
    private string _database = "";
    private ISession _mei = null!,
        _ben = null!;
    private ISocket _socket = null!;
    private TimeSpan _renewAt = TimeSpan.FromMinutes(20);
    private int _fences,
        _fencesSeen,
        _players;

    private sealed class ServerClock : TimeProvider
    {
        public TimeSpan Ahead { get; set; }

        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Ahead;
    }

    protected string MeiId => _mei.UserId;
    protected string BenId => _ben.UserId;

    /// <summary>Difference between the clock of the server and the real time. It may be negative.</summary>
    protected TimeSpan ServerAhead
    {
        get => _clock.Ahead;
        set
        {
            _clock.Ahead = value;
            if (value < _renewAt)
                return;
            // Renew the tokens in time, because they are valid for an hour.
            _renewAt = value + TimeSpan.FromMinutes(20);
            _mei = Wait(() => _client.SessionRefreshAsync(_mei));
            _ben = Wait(() => _bens.SessionRefreshAsync(_ben));
        }
    }

    /// <summary>Seconds by which the next reply to Mei is delayed. The server has already carried out the call.</summary>
    protected Func<double> ReplyTakes { get; set; } = () => 0;

    /// <summary>Delays all pushed messages to Mei while true.</summary>
    protected bool PushesWait
    {
        get;
        set
        {
            field = value;
            while (!value && _waiting.TryDequeue(out var content))
                Deliver(content);
        }
    }

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        var folder = Path.Combine(Folders.Root, "server");
        _server = Wait(() => GameServer.Start(new ServerOptions { DataFolder = folder }, _clock));
        _client = _bens = new(_server.Address, _server.ServerKey);
        _database = $"Data Source={Path.Combine(folder, "game.db")};Pooling=False";
        _mei = SignUp("mei's phone");
        _ben = SignUp("ben's phone");
        Player.velmoraID = Server.userId = _mei.UserId;
        Player.iq = 12;
        Player.Ready();
        Server.Answer = request =>
        {
            Server.Delay = ReplyTakes();
            try
            {
                return Call(_mei, request);
            }
            catch (ApiResponseException failure) when (failure.StatusCode == 429)
            {
                return Reply.Lost;
            }
        };
        _socket = Socket.From(_client);
        _socket.ReceivedNotification += notification => App.MainThread.Post(() => Receive(notification.Content));
        Wait(async () =>
        {
            await _socket.ConnectAsync(_mei, appearOnline: true);
            return true;
        });
    }

    public override void Dispose()
    {
        Wait(async () =>
        {
            await _socket.CloseAsync();
            await _server.Stop();
            return true;
        });
        base.Dispose();
    }

    /// <summary>
    /// Creates a player who signed up on an earlier day. Each uses another day, because many new players on one day may not send
    /// invitations.
    /// </summary>
    private ISession SignUp(string phone)
    {
        var session = Wait(() => _bens.AuthenticateDeviceAsync(phone));
        using var database = new SqliteConnection(_database);
        database.Open();
        using var grow = database.CreateCommand();
        grow.CommandText = $"UPDATE player SET xp = 500, created = created - {++_players} * 86400000 WHERE id = '{session.UserId}'";
        grow.ExecuteNonQuery();
        return session;
    }

    /// <summary>Deletes Ben's account and continues with a new player, who has never met Mei.</summary>
    protected void ReplaceBen()
    {
        BenCalls("DeleteAccount", null);
        _ben = SignUp("ben's phone");
    }

    /// <summary>Continues as another player from another network. Ben keeps his account.</summary>
    /// <param name="from">IP address of the new player, as reported by a proxy.</param>
    protected void PassOnBen(string phone, string from)
    {
        var web = new HttpClient();
        web.DefaultRequestHeaders.Add("X-Forwarded-For", from);
        _bens = new(_server.Address, _server.ServerKey, new HttpRequestAdapter(web));
        _ben = SignUp(phone);
    }

    private static T Wait<T>(Func<Task<T>> work) => Task.Run(work).GetAwaiter().GetResult();

    /// <summary>Disconnects and reconnects Mei. Delayed messages are lost.</summary>
    protected void BreakLine()
    {
        AwaitPushes();
        _waiting.Clear();
        PushesWait = false;
        Server.SocketCalls.Clear();
        Server.ComeBack();
        // The stand-in only records socket calls, so send this one to the real server.
        Assert.Contains(Server.SocketCalls, call => call.Type == "GetMissedNews");
        Call(_mei, Request("GetMissedNews", null));
    }

    private void Receive(string content)
    {
        if (RLObject.FromJson(content)!.GetString("extCode") == "WalletBalances")
            _fencesSeen++;
        else if (PushesWait)
            _waiting.Enqueue(content);
        else
            Deliver(content);
    }

    private void Deliver(string content)
    {
        var message = RLObject.FromJson(content)!;
        Server.ProcessRLData(message.GetObject("data"));
        if (PushedMessages.KindOf(nameof(ScriptMessage), message.GetString("extCode")) is { } kind)
            PushedMessages.Create(kind, message)!.NotifyListeners();
    }

    /// <summary>Waits until Mei has received all pushed messages.</summary>
    protected void AwaitPushes()
    {
        _fences++;
        Call(_mei, Request("GetBalances", null));
        Until(() => _fencesSeen == _fences);
    }

    private string Call(ISession session, RLData request) =>
        Wait(() =>
            (session == _ben ? _bens : _client).RpcAsync(
                session,
                request.GetString("eventKey") ?? request.GetString("@class")![1..],
                request.JSON
            )
        ).Payload;

    private static RLData Request(string function, string? action, params (string Key, object? Value)[] parameters)
    {
        var request = new RLRequestData().AddString("eventKey", function).AddString("action", action);
        var data = new RLRequestData();
        foreach (var (key, value) in parameters)
        {
            data.Add(key, value);
            // Some functions expect their arguments beside the action. Do not add a level twice, because the request would be too
            // large.
            if (action != "Save")
                request.Add(key, value);
        }
        return request.AddObject("params", data);
    }

    private RLData Ask(ISession session, string function, string? action, (string Key, object? Value)[] parameters)
    {
        var reply = RLObject.FromJson(Call(session, Request(function, action, parameters)))!;
        Assert.Null(reply.GetObject("error")?.JSON);
        return reply.GetObject("scriptData") ?? new RLRequestData();
    }

    /// <summary>Calls the server as Ben. Fails if the server refuses.</summary>
    protected RLData BenCalls(string function, string? action, params (string Key, object? Value)[] parameters) =>
        Ask(_ben, function, action, parameters);

    /// <summary>Calls a duel function as Ben.</summary>
    protected RLData Ben(string duelAction, params (string Key, object? Value)[] parameters) =>
        BenCalls("PingPongRequest", duelAction, parameters);

    /// <summary>Asks the server directly for Mei's data, without her game.</summary>
    protected RLData Truth(string function, string? action, params (string Key, object? Value)[] parameters) =>
        Ask(_mei, function, action, parameters);

    /// <summary>
    /// Plays rounds of random moves while replies and pushes arrive in changing order. After each round, everything has arrived.
    /// Set VELMORA_CROSSINGS for more rounds. To repeat a failure, set VELMORA_SEED to the seed that it prints.
    /// </summary>
    /// <param name="move">Makes the move with this number, from 0 to 19, and returns a description.</param>
    /// <param name="check">Checks the result. Gets the descriptions of the moves for its failure message.</param>
    protected void Cross(int rounds, Func<int, Random, string> move, Action<string> check)
    {
        int Wish(string name, int usual) =>
            int.Parse(Environment.GetEnvironmentVariable(name) ?? $"{usual}", System.Globalization.CultureInfo.InvariantCulture);
        var seed = Wish("VELMORA_SEED", Random.Shared.Next());
        // Print the seed now, because a round may fail in the middle.
        TestContext.Current.TestOutputHelper?.WriteLine($"Seed {seed}");
        var random = new Random(seed);
        rounds = Wish("VELMORA_CROSSINGS", rounds);
        for (var round = 0; round < rounds; round++)
        {
            var told = $"Round {round} of seed {seed}:";
            ReplyTakes = () => random.Next(3) * 0.4;
            PushesWait = random.Next(2) == 0;
            for (var i = 0; i < 6; i++)
            {
                ServerAhead += TimeSpan.FromSeconds(random.Next(10) == 0 ? -40 : 15);
                var number = random.Next(20);
                if (number == 0)
                    BreakLine();
                told += $"\n{number} {move(number, random)}";
                Host.StepFor(random.Next(3) * 0.2);
                if (random.Next(3) == 0)
                    AwaitPushes();
                if (random.Next(4) == 0)
                    PushesWait = !PushesWait;
            }
            PushesWait = false;
            ReplyTakes = () => 0;
            AwaitPushes();
            Host.StepFor(2);
            check(told);
        }
    }

    protected void Until(Func<bool> condition) => Assert.True(Host.StepWhileWaiting(condition));

    protected T Get<T>(Task<T> task)
    {
        Until(() => task.IsCompleted);
        return task.Result;
    }
}
