using System.Diagnostics;
using System.Net.Sockets;
using System.Text;
using System.Text.Json.Nodes;

namespace Server.Tests;

/// <summary>Connections that break or stand still.</summary>
public sealed class HangUpTests : IAsyncLifetime
{
    private TestServer _server = null!;
    private Player _player = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.Start();
        _player = await _server.Join("phone");
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    /// <summary>Begins a call on a connection with a small buffer for the answer.</summary>
    private async Task<TcpClient> Begin(string call, int length, string body)
    {
        var line = new TcpClient { ReceiveBufferSize = 8192 };
        await line.ConnectAsync(_server.Address.Host, _server.Address.Port);
        var head =
            $"POST /v2/rpc/{call} HTTP/1.1\r\nHost: fair\r\n"
            + $"Authorization: Bearer {_player.Session.AuthToken}\r\nContent-Length: {length}\r\n\r\n";
        await line.GetStream().WriteAsync(Encoding.UTF8.GetBytes(head + body));
        return line;
    }

    [Fact]
    public async Task Broken_connections_do_not_delay_other_calls()
    {
        for (var i = 0; i < 100; i++)
        {
            using var line = await Begin("SetXPMultiplier", 900_000, new string(' ', 100_000));
            // Resets the connection instead of closing it.
            line.LingerState = new(true, 0);
        }
        var time = Stopwatch.StartNew();
        while (await Player.Failure(() => _player.Call("SetXPMultiplier")) == 429)
            Assert.InRange(time.Elapsed.TotalSeconds, 0, 5);
    }

    /// <summary>Unfinished calls and unread answers take the server's memory. Without a proxy the server has to close them itself.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_connection_that_stands_still_is_closed(bool isAnswer)
    {
        var records = JsonValue.Create("""{"configList":["minigamesInventory"]}""").ToJsonString();
        using var line = isAnswer
            ? await Begin("UpdateClientConfigurations", records.Length, records)
            : await Begin("SetXPMultiplier", 900_000, "\"");
        var time = Stopwatch.StartNew();
        // The part of the answer that has arrived can still be read after the connection was closed.
        while (!line.Client.Poll(0, SelectMode.SelectError) && (isAnswer || !line.Client.Poll(0, SelectMode.SelectRead)))
        {
            Assert.InRange(time.Elapsed.TotalSeconds, 0, 90);
            await Task.Delay(500, TestContext.Current.CancellationToken);
        }
        Assert.True(time.Elapsed.TotalSeconds > 10);
    }

    /// <summary>On a busy network lost packets are sent again after longer and longer pauses.</summary>
    [Fact]
    public async Task A_call_arrives_over_a_connection_that_stands_still_for_seconds()
    {
        using var line = await Begin("SetXPMultiplier", 6, "\"{");
        await Task.Delay(TimeSpan.FromSeconds(8), TestContext.Current.CancellationToken);
        await line.GetStream().WriteAsync("  }\""u8.ToArray());

        using var answer = new StreamReader(line.GetStream());
        Assert.Equal("HTTP/1.1 200 OK", await answer.ReadLineAsync(TestContext.Current.CancellationToken));
    }

    /// <summary>Checking a password takes a tenth of a second.</summary>
    [Fact]
    public async Task Cancelled_sign_ins_do_not_delay_others()
    {
        await _player.Ask("SocialConnect", AccountTests.Email("ann@example.com", "a good password"));
        var crowd = _server.Client("198.51.100.7");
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
}
