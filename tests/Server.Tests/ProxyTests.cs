/*
 * Puts a real nginx in front of a test server and checks that stalled or heavy traffic does not
 * fill the disk or keep others waiting. Before a test, InitializeAsync adapts the guide's
 * configuration, starts the proxy in a temporary folder and waits until it accepts a connection.
 * The tests load it through raw sockets from Connect or through HttpClient, and ask for
 * /healthcheck to see that it still answers. DisposeAsync stops the proxy, then the server, and
 * deletes the folder last.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Server.Tests;

/// <summary>Runs a proxy with the settings of the operator's guide, but without a certificate.</summary>
public sealed partial class ProxyTests : IAsyncLifetime
{
    private const string Program = "/usr/sbin/nginx";

    // Settings that depend on the machine.
    [GeneratedRegex(@"^ *(user|listen|ssl_\w+|error_log) .*$", RegexOptions.Multiline)]
    private static partial Regex OfTheMachine { get; }

    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-proxy-").FullName;
    private TestServer _server = null!;
    /// <summary>
    /// The shell replaces itself through exec and nginx stays in the foreground, so this is the
    /// nginx master, whose children are the workers.
    /// </summary>
    private Process? _proxy;
    private int _port;

    public async ValueTask InitializeAsync()
    {
        Assert.SkipUnless(File.Exists(Program), "nginx is not installed.");
        _server = await TestServer.Start();
        // Port 0 lets the system choose a free port. The listener must be closed before nginx can
        // bind to the same one.
        using (var free = new TcpListener(IPAddress.Loopback, 0))
        {
            free.Start();
            _port = ((IPEndPoint)free.LocalEndpoint).Port;
        }
        var settings = OfTheMachine.Replace(await File.ReadAllTextAsync("guide/nginx.conf"), "");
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
        // nginx creates the last folder of a temporary path, but not its parent.
        Directory.CreateDirectory(Path.Combine(_folder, "kept"));
        // The usual limit of open files for a service.
        _proxy = Process.Start("/bin/sh", ["-c", $"ulimit -Sn 1024; exec {Program} -p {_folder} -c nginx.conf"]);
        // nginx needs a moment until it listens. Once it has exited, the filter no longer matches
        // and the exception ends the wait, which would otherwise go on forever.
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
        // A killed master cannot stop its workers, so they are killed with it.
        _proxy?.Kill(entireProcessTree: true);
        if (_server != null)
            await _server.DisposeAsync();
        Directory.Delete(_folder, recursive: true);
    }

    private async Task<TcpClient> Connect()
    {
        // The small buffer leaves most of a large unread answer with the proxy, which the disk
        // test depends on.
        var line = new TcpClient { ReceiveBufferSize = 4096 };
        await line.ConnectAsync(IPAddress.Loopback, _port);
        return line;
    }

    /// <summary>They could fill the disk, and the game would stop.</summary>
    [Fact]
    public async Task Unread_answers_and_long_uploads_of_strangers_are_not_written_to_the_disk()
    {
        var player = await _server.Join("phone");
        // The body is a JSON string that itself contains JSON, hence the two serializations. The
        // result is ASCII, so its Length is also its number of bytes.
        var call = new JsonObject { ["configList"] = new JsonArray("minigamesInventory") }.ToJsonString();
        call = JsonValue.Create(call).ToJsonString();
        var asks = $"POST /v2/rpc/UpdateClientConfigurations HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer {player.Session.AuthToken}\r\n";
        // The body is one byte shorter than announced, so the upload never ends.
        var sends =
            $"POST /v2/account/authenticate/device HTTP/1.1\r\nHost: x\r\nContent-Length: 7000000\r\n\r\n{new string('x', 6_999_999)}";
        var lines = new List<TcpClient>();
        foreach (var text in new[] { $"{asks}Content-Length: {call.Length}\r\n\r\n{call}", sends })
        {
            for (var i = 0; i < 4; i++)
            {
                // The write below is not awaited, because it may stay pending for as long as the
                // proxy does not read on.
                lines.Add(await Connect());
                // This fails when the server closes the connection.
                _ = lines[^1].GetStream().WriteAsync(Encoding.ASCII.GetBytes(text)).AsTask();
            }
        }

        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}") };
        for (var i = 0; i < 50; i++)
        {
            Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
            await Task.Delay(20, TestContext.Current.CancellationToken);
        }

        // The proxy deletes its temporary files while they are open, so look for them among its open files.
        var workers = await File.ReadAllTextAsync($"/proc/{_proxy!.Id}/task/{_proxy.Id}/children");
        var open = workers
            .Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .SelectMany(worker => Directory.EnumerateFileSystemEntries($"/proc/{worker}/fd"))
            .Select(file => new FileInfo(file).LinkTarget);
        // For a deleted file that is still open, Linux adds " (deleted)" to the link target, so
        // only the start is compared. The query runs here, while the lines are still open.
        Assert.DoesNotContain(open, file => file?.StartsWith(_folder + "/kept", StringComparison.Ordinal) == true);
        lines.ForEach(line => line.Dispose());
    }

    [Fact]
    public async Task Thousands_of_idle_connections_do_not_keep_players_out()
    {
        var lines = new List<TcpClient>();
        // Two workers with 1024 open files each could hold 2048 connections at most, fewer than
        // these.
        for (var i = 0; i < 2100; i++)
            lines.Add(await Connect());
        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}"), Timeout = TimeSpan.FromSeconds(10) };
        Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
        lines.ForEach(line => line.Dispose());
    }

    [Fact]
    public async Task A_thousand_unfinished_calls_do_not_keep_out_other_players_at_the_address()
    {
        var lines = new List<TcpClient>();
        for (var i = 0; i < 1200; i++)
        {
            lines.Add(await Connect());
            await lines[i].GetStream().WriteAsync("POST /nowhere HTTP/1.1\r\nHost: x\r\nContent-Length: 9000\r\n\r\nx"u8.ToArray());
        }
        // The bodies stay unfinished, so a read ends only when the proxy answers or closes the
        // line; 0 bytes mean closed without an answer. More than 1000 of the 1200 must get one.
        var answered = await Task.WhenAll(lines.Select(line => line.GetStream().ReadAsync(new byte[9]).AsTask()));
        Assert.InRange(answered.Count(bytes => bytes > 0), 1001, lines.Count);
        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}"), Timeout = TimeSpan.FromSeconds(10) };
        Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
        lines.ForEach(line => line.Dispose());
    }

    /// <summary>A client makes about fifteen calls when it starts.</summary>
    [Fact]
    public async Task A_school_that_starts_together_is_not_slowed_down()
    {
        using var web = new HttpClient { BaseAddress = new($"http://127.0.0.1:{_port}") };
        var watch = Stopwatch.StartNew();
        // 400 clients with 15 calls in a row make 6000 requests from one address, so 15 seconds
        // allow an average of 400 per second. A refused request fails the test too, since
        // GetStringAsync throws on an error status.
        await Task.WhenAll(Enumerable.Range(0, 400).Select(_ => Start()));
        Assert.InRange(watch.Elapsed.TotalSeconds, 0, 15);

        async Task Start()
        {
            for (var i = 0; i < 15; i++)
                Assert.Equal("{}", await web.GetStringAsync("/healthcheck"));
        }
    }
}
