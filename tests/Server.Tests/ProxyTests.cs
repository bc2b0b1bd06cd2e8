using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Server.Tests;

/// <summary>The proxy that the guide gives to whoever runs a server, without its certificate.</summary>
public sealed partial class ProxyTests : IAsyncLifetime
{
    private const string Program = "/usr/sbin/nginx";

    // Where it listens, and what it needs for that.
    [GeneratedRegex(@"^ *(user|listen|ssl_\w+|error_log) .*$", RegexOptions.Multiline)]
    private static partial Regex OfThePlace { get; }

    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-proxy-").FullName;
    private TestServer _server = null!;
    private Process? _proxy;
    private int _port;

    public async ValueTask InitializeAsync()
    {
        Assert.SkipUnless(File.Exists(Program), "nginx is not installed.");
        _server = await TestServer.Start();
        using (var free = new TcpListener(IPAddress.Loopback, 0))
        {
            free.Start();
            _port = ((IPEndPoint)free.LocalEndpoint).Port;
        }
        var settings = OfThePlace.Replace(await File.ReadAllTextAsync("guide/nginx.conf"), "");
        await File.WriteAllTextAsync(
            Path.Combine(_folder, "nginx.conf"),
            "daemon off; pid nginx.pid; error_log stderr crit; user root;\n"
                + settings
                    .Replace(
                        "http {",
                        """
                        http {
                            client_body_temp_path kept/sent; proxy_temp_path kept/answered;
                            fastcgi_temp_path other; uwsgi_temp_path other; scgi_temp_path other;
                        """
                    )
                    .Replace("server {", $"server {{ listen 127.0.0.1:{_port};")
                    .Replace("127.0.0.1:7350", _server.Address.Authority)
        );
        Directory.CreateDirectory(Path.Combine(_folder, "kept"));
        // As many files as a service usually has.
        _proxy = Process.Start("/bin/sh", ["-c", $"ulimit -Sn 1024; exec {Program} -p {_folder} -c nginx.conf"]);
        while (true)
        {
            try
            {
                using var _ = await Connect();
                return;
            }
            catch (SocketException) when (!_proxy.HasExited)
            {
                await Task.Delay(20);
            }
        }
    }

    public async ValueTask DisposeAsync()
    {
        _proxy?.Kill(entireProcessTree: true);
        if (_server != null)
            await _server.DisposeAsync();
        Directory.Delete(_folder, recursive: true);
    }

    private async Task<TcpClient> Connect()
    {
        var line = new TcpClient { ReceiveBufferSize = 4096 };
        await line.ConnectAsync(IPAddress.Loopback, _port);
        return line;
    }

    /// <summary>A full disk stops everybody, and anybody can do both.</summary>
    [Fact]
    public async Task What_nobody_reads_and_what_strangers_send_takes_no_room_on_the_disk()
    {
        var player = await _server.Join("phone");
        var call = new JsonObject { ["configList"] = new JsonArray("minigamesInventory") }.ToJsonString();
        call = JsonValue.Create(call).ToJsonString();
        var asks = $"POST /v2/rpc/UpdateClientConfigurations HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer {player.Session.AuthToken}\r\n";
        var sends =
            $"POST /v2/account/authenticate/device HTTP/1.1\r\nHost: x\r\nContent-Length: 7000000\r\n\r\n{new string('x', 6_999_999)}";
        var lines = new List<TcpClient>();
        foreach (var text in new[] { $"{asks}Content-Length: {call.Length}\r\n\r\n{call}", sends })
        {
            for (var i = 0; i < 4; i++)
            {
                lines.Add(await Connect());
                // Whoever sends too much is cut off.
                _ = lines[^1].GetStream().WriteAsync(Encoding.ASCII.GetBytes(text)).AsTask();
            }
        }

        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}") };
        for (var i = 0; i < 50; i++)
        {
            Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
            await Task.Delay(20, TestContext.Current.CancellationToken);
        }

        // They have no names any more, only the program still has them open.
        var workers = await File.ReadAllTextAsync($"/proc/{_proxy!.Id}/task/{_proxy.Id}/children");
        var open = workers
            .Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .SelectMany(worker => Directory.EnumerateFileSystemEntries($"/proc/{worker}/fd"))
            .Select(file => new FileInfo(file).LinkTarget);
        Assert.DoesNotContain(open, file => file?.StartsWith(_folder + "/kept", StringComparison.Ordinal) == true);
        lines.ForEach(line => line.Dispose());
    }

    /// <summary>Five of them may open as many at once.</summary>
    [Fact]
    public async Task A_few_addresses_that_hold_connections_keep_nobody_out()
    {
        var lines = new List<TcpClient>();
        for (var i = 0; i < 2100; i++)
            lines.Add(await Connect());
        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}"), Timeout = TimeSpan.FromSeconds(10) };
        Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
        lines.ForEach(line => line.Dispose());
    }

    /// <summary>Each is answered at once, and the proxy waits for the rest of what it said it would send.</summary>
    [Fact]
    public async Task Whoever_leaves_a_thousand_calls_unfinished_keeps_no_neighbour_out()
    {
        var lines = new List<TcpClient>();
        for (var i = 0; i < 1200; i++)
        {
            lines.Add(await Connect());
            await lines[i].GetStream().WriteAsync("POST /nowhere HTTP/1.1\r\nHost: x\r\nContent-Length: 9000\r\n\r\nx"u8.ToArray());
        }
        var answered = await Task.WhenAll(lines.Select(line => line.GetStream().ReadAsync(new byte[9]).AsTask()));
        Assert.InRange(answered.Count(bytes => bytes > 0), 1001, lines.Count);
        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}"), Timeout = TimeSpan.FromSeconds(10) };
        Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
        lines.ForEach(line => line.Dispose());
    }

    /// <summary>
    /// Whoever makes room at the server would ask again at once on the same connection: thousands of them keep the server busy with nothing else.
    /// </summary>
    [Fact]
    public async Task Whoever_the_server_cuts_off_has_to_open_a_connection_again()
    {
        await _server.Stop();
        using var line = await Connect();
        await line.GetStream().WriteAsync("GET /healthcheck HTTP/1.1\r\nHost: x\r\n\r\n"u8.ToArray());
        await Assert.ThrowsAnyAsync<IOException>(async () => await line.GetStream().ReadExactlyAsync(new byte[1]));
    }

    /// <summary>Each game calls for some fifteen things.</summary>
    [Fact]
    public async Task A_school_that_starts_the_game_together_hardly_waits_at_the_proxy()
    {
        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}") };
        var watch = Stopwatch.StartNew();
        await Task.WhenAll(Enumerable.Range(0, 400).Select(_ => Start()));
        Assert.InRange(watch.Elapsed.TotalSeconds, 0, 15);

        async Task Start()
        {
            for (var i = 0; i < 15; i++)
                Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
        }
    }

    /// <summary>
    /// With one wrong word in it the machine has no firewall at all. And each connection that says one letter and no more keeps a place at the
    /// proxy for seconds, whatever letter it is.
    /// </summary>
    [Fact]
    public async Task The_firewall_lets_an_address_begin_only_so_much()
    {
        File.Copy("guide/nftables.conf", Path.Combine(_folder, "rules"));
        await File.WriteAllTextAsync(
            Path.Combine(_folder, "door.conf"),
            """
            user root; daemon off; master_process off; pid door.pid; error_log stderr crit;
            events { worker_connections 5000; }
            http {
                client_body_temp_path other; proxy_temp_path other; fastcgi_temp_path other; uwsgi_temp_path other; scgi_temp_path other;
                access_log off;
                server { listen 443 backlog=4096; }
            }
            """
        );
        // In a network of its own, which not every machine lets a program have.
        using var knocks = Process.Start(
            new ProcessStartInfo(
                "unshare",
                [
                    "--map-root-user",
                    "--net",
                    "/bin/bash",
                    "-c",
                    """
                    nft list tables && ip link set lo up || exit 77
                    nft --file rules || exit 1
                    ulimit -n 6000
                    nginx -p . -c door.conf &
                    until (: <>/dev/tcp/127.0.0.1/443) 2>/dev/null; do kill -0 $! || exit 1; sleep 0.1; done
                    # One says that 130,000 letters will follow, one does so in two pieces, and the last says two hundred.
                    for hello in '\xce\x01\x01\xff\xb8' '\x02\x01\x00\x16\x03\x01\x00\x07\xff\xff' '\xce\x01\x00\x00\xca'; do
                        exec {line}<>/dev/tcp/127.0.0.1/443; printf "\x16\x03\x01\x00$hello" >&$line
                    done
                    ss -Htn state established '( dport = :443 )' | awk '$2 > 0' | wc -l
                    for i in {1..4000}; do exec {line}<>/dev/tcp/127.0.0.1/443; printf G >&$line; done
                    # Of what came in nothing waits to be sent again.
                    ss -Htn state established '( dport = :443 )' | awk '$2 == 0' | wc -l
                    kill $!
                    """,
                ]
            )
            {
                WorkingDirectory = _folder,
                RedirectStandardOutput = true,
            }
        )!;
        var said = (await knocks.StandardOutput.ReadToEndAsync(TestContext.Current.CancellationToken)).Split('\n');
        await knocks.WaitForExitAsync(TestContext.Current.CancellationToken);
        Assert.SkipWhen(knocks.ExitCode == 77, "There is no firewall to try.");
        Assert.Equal(0, knocks.ExitCode);
        Assert.Equal("2", said[^3]);
        Assert.InRange(int.Parse(said[^2]), 1000, 3000);
    }
}
