using System.Text.Json.Nodes;
using System.Threading.Channels;
using Microsoft.Data.Sqlite;
using Nakama;
using Velmora.Server;

namespace Server.Tests;

/// <summary>A server for one test, in a folder that is deleted after it.</summary>
public sealed class TestServer : IAsyncDisposable
{
    /// <summary>The timeout of all waits. It is long because the machine may be busy.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(60);

    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-server-").FullName;
    private readonly ServerLog _log = new();
    private GameServer? _server;

    public Clock Clock { get; } = new();

    public string Folder => _folder;

    /// <summary>How often the server has logged something with these words.</summary>
    public int Logged(string words) => _log.Entries.Count(entry => entry.Contains(words));

    /// <summary>A game's usual score of a careful round, and its highest possible score.</summary>
    public static (int Usual, int Highest) Pays(string game)
    {
        var record = JsonNode.Parse(File.ReadAllText(Path.Combine(Velmora.ShippedRecords.Folder, "minigamesInventory", game + ".json")))!;
        return ((int)record["usualScore"]!, (int)record["highestScore"]!);
    }

    /// <summary>Copies the shipped records, so that a test can change them and restart the server.</summary>
    /// <returns>The folder of the copies.</returns>
    public string CopyRecords()
    {
        var (shipped, copies) = (Velmora.ShippedRecords.Folder, Path.Combine(_folder, "records"));
        foreach (var file in Directory.EnumerateFiles(shipped, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(copies, Path.GetRelativePath(shipped, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
        return copies;
    }

    /// <summary>Waits until the database's log is empty, because everything was moved into its file.</summary>
    public async Task HasEmptiedLog()
    {
        using var patience = new CancellationTokenSource(Patience);
        while (new FileInfo(Path.Combine(_folder, "data", "game.db-wal")).Length > 0)
            await Task.Delay(10, patience.Token);
    }

    public Uri Address => _server!.Address;

    public string Key => _server!.ServerKey;

    public static async Task<TestServer> Start(Func<ServerOptions, ServerOptions>? change = null)
    {
        var test = new TestServer();
        await test.Restart(change);
        return test;
    }

    /// <summary>Starts a server whose boards show only the players of the test.</summary>
    public static async Task<TestServer> StartWithoutRobots()
    {
        var test = await Start();
        using var database = test.OpenDatabase();
        database.Run("DELETE FROM robot");
        return test;
    }

    public async Task Restart(Func<ServerOptions, ServerOptions>? change = null)
    {
        await Stop();
        var options = new ServerOptions { DataFolder = Path.Combine(_folder, "data") };
        _server = await GameServer.Start(change?.Invoke(options) ?? options, Clock, typeof(TestServer).Assembly);
        _server.Logs.AddProvider(_log);
    }

    /// <param name="gigabytes">Disk space for pictures. Below 0 the server refuses them.</param>
    public Task RestartWithLeft(long gigabytes) => Restart(options => options with { Left = options.KeptFree + gigabytes * 1_000_000_000 });

    public async Task Stop()
    {
        if (_server is { } running)
        {
            _server = null;
            await running.Stop();
        }
    }

    /// <summary>Makes all accounts a day older and gives them enough XP to unlock chats, comments and the Game Lab.</summary>
    public void Grow(int xp = 180)
    {
        using var database = OpenDatabase();
        database.Run($"UPDATE player SET xp = max(xp, {xp}), created = created - 86400000");
    }

    /// <summary>Opens the database, for checks and for changes that no call can make.</summary>
    public SqliteConnection OpenDatabase()
    {
        var database = new SqliteConnection($"Data Source={Path.Combine(_folder, "data", "game.db")};Pooling=False");
        database.Open();
        return database;
    }

    /// <param name="from">The client's network address, as a proxy reports it; null for this machine.</param>
    public Client Client(string? from = null)
    {
        var web = new HttpClient();
        if (from != null)
            web.DefaultRequestHeaders.Add("X-Forwarded-For", from);
        return new(_server!.Address, _server.ServerKey, new HttpRequestAdapter(web))
        {
            GlobalRetryConfiguration = new(1, 0),
            Timeout = (int)Patience.TotalSeconds,
        };
    }

    public async Task<Player> Join(string device, string? from = null)
    {
        var client = Client(from);
        return new(client, await client.AuthenticateDeviceAsync(device));
    }

    public async ValueTask DisposeAsync()
    {
        await Stop();
        Directory.Delete(_folder, recursive: true);
        // Clients only read "Something went wrong". The output of a failed test shows the server's log.
        foreach (var entry in _log.Entries)
            TestContext.Current.TestOutputHelper?.WriteLine(entry);
    }
}

public static class Sql
{
    /// <summary>The first value of the first row.</summary>
    public static object? Value(this SqliteConnection database, string sql)
    {
        using var command = database.CreateCommand();
        command.CommandText = sql;
        return command.ExecuteScalar();
    }

    public static void Run(this SqliteConnection database, string sql)
    {
        using var command = database.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }
}

/// <summary>The real time plus <see cref="Ahead"/>, which tests set.</summary>
public sealed class Clock : TimeProvider
{
    public TimeSpan Ahead { get; set; }

    public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Ahead;
}

/// <summary>A signed-in player who calls the server the way the game does.</summary>
public sealed class Player(Client client, ISession session)
{
    private readonly string _run = Guid.NewGuid().ToString("N")[..8];
    private readonly Channel<IApiNotification> _pushes = Channel.CreateUnbounded<IApiNotification>();
    private int _calls;

    public Client Client => client;

    public ISession Session { get; set; } = session;

    public string Id => Session.UserId;

    public ISocket? Socket { get; private set; }

    public async Task<JsonObject> Call(string name, JsonObject? request = null)
    {
        request ??= [];
        request["requestId"] ??= $"d_{_run}_{_calls++}";
        var reply = await client.RpcAsync(Session, name, request.ToJsonString());
        return JsonNode.Parse(reply.Payload)!.AsObject();
    }

    /// <summary>Calls and returns the reply's data; a refusal fails the test.</summary>
    public async Task<JsonObject> Ask(string name, JsonObject? request = null)
    {
        var reply = await Call(name, request);
        Assert.Null(reply["error"]?.ToJsonString());
        return reply["scriptData"] as JsonObject ?? [];
    }

    public async Task<string?> Refused(string name, JsonObject? request = null) => (await Call(name, request))["error"]?.ToJsonString();

    /// <summary>The HTTP status of a failed call; 0 when it was answered.</summary>
    public static async Task<long> Failure(Func<Task> call)
    {
        try
        {
            await call();
            return 0;
        }
        catch (Exception failure) when ((failure as ApiResponseException ?? failure.InnerException) is ApiResponseException answer)
        {
            return answer.StatusCode;
        }
    }

    public Task<JsonObject> Play(string game, int score) => Ask("SubmitPracticeEntry", Round(game, score, Guid.NewGuid().ToString()));

    public Task<JsonObject> Follow(Player other) =>
        Ask("UpdateFavoritePlayers", new() { ["action"] = "add", ["playerIds"] = new JsonArray(other.Id) });

    public static JsonObject Round(string game, int score, string id) =>
        new()
        {
            ["minigameKey"] = game,
            ["msTaken"] = score,
            ["roundId"] = id,
        };

    /// <summary>A request whose arguments are in "params".</summary>
    public static JsonObject Action(string action, JsonObject? parameters = null) => new() { ["action"] = action, ["params"] = parameters };

    public async Task OpenSocket(bool again = false)
    {
        Socket = Nakama.Socket.From(client);
        Socket.ReceivedNotification += notification => _pushes.Writer.TryWrite(notification);
        await Socket.ConnectAsync(Session, appearOnline: true, langTag: again ? "again" : "en");
    }

    /// <summary>Waits for the next push of a kind. Others are skipped.</summary>
    public async Task<JsonObject> Pushed(string subject)
    {
        using var patience = new CancellationTokenSource(TestServer.Patience);
        while (true)
        {
            var notification = await _pushes.Reader.ReadAsync(patience.Token);
            if (notification.Subject == subject)
                return JsonNode.Parse(notification.Content)!.AsObject();
        }
    }
}
