using System.Diagnostics;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;

namespace Server.Tests;

/// <summary>Who has hung up holds no place in a line.</summary>
public sealed class HangUpTests
{
    /// <param name="sent">Behind much that nobody has read yet the server does not notice that the line is down.</param>
    [Theory]
    [InlineData(0, 5)]
    [InlineData(200_000, 40)]
    public async Task Calls_whose_sender_has_hung_up_keep_no_other_call_away(int sent, int seconds)
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");

        // Two large calls that come slowly hold the turns of the session.
        using var enough = new CancellationTokenSource();
        var slow = new List<Task>();
        for (var i = 0; i < 2; i++)
        {
            var line = await Begin(0);
            slow.Add(Trickle(line));
        }
        for (var i = 0; i < 100; i++)
        {
            using var line = await Begin(sent);
            // It ends as if the connection had broken.
            line.LingerState = new(true, 0);
        }
        for (var i = 0; i < 100; i++)
        {
            using var socket = new ClientWebSocket();
            await socket.ConnectAsync(new($"ws://{server.Address.Authority}/ws?token={player.Session.AuthToken}"), default);
            await socket.SendAsync("""{"rpc":{"id":"SetXPMultiplier"}}"""u8.ToArray(), WebSocketMessageType.Text, true, default);
            await Task.Delay(20);
            socket.Abort();
        }

        var time = Stopwatch.StartNew();
        var next = Player.Failure(() => player.Call("SetXPMultiplier"));
        while (await Task.WhenAny(next, Task.Delay(1000)) == next)
        {
            Assert.Equal(429, await next);
            Assert.True(time.Elapsed < TimeSpan.FromSeconds(seconds));
            next = Player.Failure(() => player.Call("SetXPMultiplier"));
        }
        await enough.CancelAsync();
        Assert.Equal(0, await next);
        await Task.WhenAll(slow);

        async Task<TcpClient> Begin(int letters)
        {
            var line = new TcpClient();
            await line.ConnectAsync(server.Address.Host, server.Address.Port);
            var call =
                "POST /v2/rpc/SetXPMultiplier HTTP/1.1\r\nHost: fair\r\n"
                + $"Authorization: Bearer {player.Session.AuthToken}\r\nContent-Length: 900000\r\n\r\n";
            await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes(call));
            // The rest waits at the sender's for ever.
            _ = line.GetStream().WriteAsync(new byte[letters]).AsTask().ContinueWith(write => write.Exception, TaskScheduler.Default);
            await Task.Delay(20);
            return line;
        }

        async Task Trickle(TcpClient line)
        {
            using (line)
            {
                while (!enough.IsCancellationRequested)
                {
                    await line.GetStream().WriteAsync(new byte[200]);
                    await Task.Delay(200);
                }
            }
        }
    }

    /// <summary>Others at the same address send much: what is lost on the way comes again later and later.</summary>
    [Fact]
    public async Task A_call_arrives_over_a_line_that_stands_still_for_some_seconds()
    {
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        using var line = new TcpClient();
        await line.ConnectAsync(server.Address.Host, server.Address.Port);
        var head =
            "POST /v2/rpc/SetXPMultiplier HTTP/1.1\r\nHost: fair\r\n"
            + $"Authorization: Bearer {player.Session.AuthToken}\r\nContent-Length: 6\r\n\r\n";
        await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes(head + "\"{"));
        await Task.Delay(TimeSpan.FromSeconds(8));
        await line.GetStream().WriteAsync("  }\""u8.ToArray());

        using var answer = new StreamReader(line.GetStream());
        Assert.Equal("HTTP/1.1 200 OK", await answer.ReadLineAsync());
    }

    /// <summary>A password takes a tenth of a second to check: those who left would fill the server, and nobody anywhere came in.</summary>
    [Fact]
    public async Task Whoever_signs_in_and_hangs_up_again_and_again_keeps_nobody_waiting()
    {
        await using var server = await TestServer.Start();
        var ann = await server.Join("phone");
        await ann.Ask("SocialConnect", AccountTests.Email("ann@example.com", "a good password"));
        var crowd = server.Client("198.51.100.7");
        for (var i = 0; i < 5; i++)
        {
            using var over = new CancellationTokenSource();
            var calls = Enumerable
                .Range(0, 400)
                .Select(_ =>
                    Player.Failure(() =>
                        crowd.AuthenticateEmailAsync("ann@example.com", "a good password", create: false, canceller: over.Token)
                    )
                )
                .ToList();
            await Task.Delay(500);
            await over.CancelAsync();
            await Task.WhenAll(calls).ContinueWith(_ => { });
        }
        var time = Stopwatch.StartNew();
        await crowd.AuthenticateEmailAsync("ann@example.com", "a good password", create: false);
        Assert.InRange(time.Elapsed, TimeSpan.Zero, TimeSpan.FromSeconds(10));
    }

    /// <summary>During a backup each takes its time. Those who left would stay connected, until nobody anywhere came in.</summary>
    [Fact]
    public async Task Whoever_signs_out_again_and_again_keeps_nobody_waiting_and_leaves_when_he_hangs_up()
    {
        await using var server = await TestServer.Start();
        var client = (await server.Join("phone")).Client;
        var sessions = await Task.WhenAll(Enumerable.Range(0, 300).Select(_ => client.AuthenticateDeviceAsync("his")));
        using var backup = server.OpenDatabase();
        backup.Run("BEGIN");
        backup.Value("SELECT count(*) FROM player");
        using (var players = server.OpenDatabase())
        {
            players.Run("CREATE TABLE much (what)");
            players.Run(
                "WITH n AS (SELECT 1 AS i UNION ALL SELECT i + 1 FROM n WHERE i < 105) INSERT INTO much SELECT randomblob(1000000) FROM n"
            );
        }
        using var over = new CancellationTokenSource();
        var calls = sessions.Skip(1).Select(one => Player.Failure(() => client.SessionLogoutAsync(one, canceller: over.Token))).ToList();
        await Task.WhenAny(calls);

        await Soon(client.AuthenticateDeviceAsync("phone"));
        await over.CancelAsync();
        await Task.WhenAll(calls).ContinueWith(_ => { });
        // He stands behind all of his.
        await Soon(client.SessionLogoutAsync(sessions[0]));

        static Task Soon(Task call) => call.WaitAsync(TimeSpan.FromSeconds(10));
    }
}
