/*
 * Measures how much the managed heap grows while many players hold unfinished or waiting calls.
 * The theory joins its players, takes a baseline, lets one of four senders start the calls, and
 * then compares five heap readings with the baseline. Heap readings cover the whole process, so
 * the senders' own memory counts too, and tests running in parallel would disturb them. Raw
 * connections and sockets are kept in _lines, so that they stay open during the readings and close
 * in DisposeAsync.
 */
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;

namespace Server.Tests;

/// <summary>Unfinished and waiting calls take the server's memory.</summary>
[Collection(nameof(MemoryTests)), CollectionDefinition(nameof(MemoryTests), DisableParallelization = true)]
public sealed class MemoryTests : IAsyncLifetime
{
    /// <summary>
    /// The senders share one array, so the filler costs the measured process 4.9 MB once. With a
    /// copy for each of 18 uploads it would be 88 MB, more than the 60 MB allowed.
    /// </summary>
    private static readonly byte[] Text = [.. Enumerable.Repeat((byte)'x', 4_900_000)];

    private readonly List<IDisposable> _lines = [];
    private TestServer _server = null!;

    public async ValueTask InitializeAsync() => _server = await TestServer.Start();

    public async ValueTask DisposeAsync()
    {
        _lines.ForEach(line => line.Dispose());
        await _server.DisposeAsync();
    }

    /// <summary>
    /// The declared length exceeds start and filler together, so the server keeps waiting for the
    /// rest. BeginCall declares 2,000,000 bytes and sends 1,900,001.
    /// </summary>
    private async Task Begin(Player player, string path, string type, int length, string start, int more)
    {
        var line = new TcpClient();
        _lines.Add(line);
        await line.ConnectAsync(_server.Address.Host, _server.Address.Port);
        var head =
            $"POST {path} HTTP/1.1\r\nHost: fair\r\nAuthorization: Bearer {player.Session.AuthToken}\r\n"
            + $"Content-Type: {type}\r\nContent-Length: {length}\r\n\r\n";
        try
        {
            await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes(head + start));
            await line.GetStream().WriteAsync(Text.AsMemory(..more));
        }
        catch (IOException)
        {
            // The server closed the connection.
        }
    }

    private Task BeginUpload(Player player) =>
        Begin(
            player,
            "/v1_1/zingwell/upload",
            "multipart/form-data; boundary=x",
            5_000_000,
            "--x\r\nContent-Disposition: form-data; name=\"context\"\r\n\r\n",
            Text.Length
        );

    /// <summary>Begins a long call. The server reads all of it only when its turn comes.</summary>
    private Task BeginCall(Player player) =>
        Task.WhenAny(Begin(player, "/v2/rpc/GameLabRequest", "application/json", 2_000_000, "\"", 1_900_000), Task.Delay(5000));

    /// <summary>Sends a slow call, and many more messages after it.</summary>
    private async Task AskBySocket(Player player)
    {
        var socket = new ClientWebSocket();
        _lines.Add(socket);
        await socket.ConnectAsync(
            new($"ws://{_server.Address.Authority}/ws?token={player.Session.AuthToken}"),
            TestContext.Current.CancellationToken
        );
        var call = new JsonObject { ["id"] = "ResetPassword", ["payload"] = """{ "accountEmail": "ann@example.com" }""" };
        await Send($$"""{ "rpc": {{call.ToJsonString()}}, "more": [{{string.Join(',', Enumerable.Repeat("[]", 5_000))}}] }""");
        // Twenty messages of 15,000 characters are about 300 KB for each player, or 90 MB for 300
        // players. Kept as UTF-16 strings they would take 180 MB, above the limit of 130.
        for (var i = 0; i < 20; i++)
            await Send($$"""{ "ping": {}, "cid": "{{new string('x', 15_000)}}" }""");

        Task Send(string message) =>
            socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, true, TestContext.Current.CancellationToken);
    }

    /// <summary>Sends calls that wait for a password check. Their parsed JSON would take much more memory than the text.</summary>
    private static Task AskForPassword(Player player)
    {
        var call = AccountTests.Email(player.Id + "@example.com", "some long password");
        // Each field is 110 characters of text but 55 nested arrays when parsed. With 120 fields,
        // 4 calls and 300 players that makes 7,920,000 arrays.
        for (var i = 0; i < 120; i++)
            call["x" + i] = JsonNode.Parse(new string('[', 55) + new string(']', 55));
        // The calls are not awaited, because they must still be waiting when the memory is read.
        for (var i = 0; i < 4; i++)
            _ = player.Call("SocialConnect", call.DeepClone().AsObject());
        return Task.CompletedTask;
    }

    [Theory]
    [InlineData(nameof(BeginUpload), 18, 60)]
    [InlineData(nameof(AskBySocket), 300, 130)]
    [InlineData(nameof(AskForPassword), 300, 60)]
    [InlineData(nameof(BeginCall), 300, 200)]
    public async Task Unfinished_and_waiting_calls_take_little_memory(string what, int players, int mostMegabytes)
    {
        Func<Player, Task> send = what switch
        {
            nameof(BeginUpload) => BeginUpload,
            nameof(BeginCall) => BeginCall,
            nameof(AskBySocket) => AskBySocket,
            _ => AskForPassword,
        };
        var crowd = new List<Player>();
        for (var i = 0; i < players; i++)
            crowd.Add(await _server.Join($"phone{i}", from: $"198.51.100.{i / 25}"));
        var before = GC.GetTotalMemory(forceFullCollection: true);
        // A BeginCall sender can get stuck writing while its body is left unread. Its limit of
        // five seconds lets this line finish, and the connection stays open.
        await Task.WhenAll(crowd.Select(send));
        // Each reading collects garbage first, so only memory still in use counts. A heap that
        // shrank passes too.
        for (var i = 0; i < 5; i++)
        {
            await Task.Delay(200, TestContext.Current.CancellationToken);
            Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, mostMegabytes * 1_000_000L);
        }
    }
}
