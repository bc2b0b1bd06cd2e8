/*
 * Runs the real NakamaService against a GameServer on the loopback address, except for one test
 * that puts a bare TCP listener in the server's place. InitializeAsync starts the server, writes
 * its port and key into the static NakamaSettings.Instance and only then creates the AppHost;
 * DisposeAsync undoes this. Start builds a service over the shared folder and secrets, so calling
 * it twice in one test imitates a restart of the game. Tests are synchronous where they use the
 * host: Run and Until step it until a task or condition is done.
 */
using System.Net;
using System.Net.Sockets;
using Velmora.Server;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

/// <summary>Tests the gateway with the real client library and the real game server.</summary>
public sealed class GatewayTests : IAsyncLifetime
{
    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-gateway-").FullName;
    /// <summary>
    /// Start hands this same object to each service, so what one service keeps here is there for
    /// the next.
    /// </summary>
    private readonly MemorySecrets _secrets = new();
    private AppHost _host = null!;
    private GameServer _server = null!;
    private string? _signedIn;

    public async ValueTask InitializeAsync()
    {
        // The server has to run first, because its port and key go into the settings below.
        _server = await GameServer.Start(new ServerOptions { DataFolder = Path.Combine(_folder, "server") });
        NakamaSettings.Instance = new()
        {
            useCustomClientSettings = true,
            customClientSettings = new("127.0.0.1", "http", _server.Address.Port, _server.ServerKey),
        };
        _host = new AppHost();
    }

    public async ValueTask DisposeAsync()
    {
        _host.Dispose();
        // This callback is static and would otherwise stay set for later tests. The server stops
        // before the folder is deleted because its data lies inside.
        NakamaService.NakamaAuthenticated = null;
        await _server.Stop();
        TestFolder.Delete(_folder);
    }

    /// <summary>Anyone who controls the network could send such a reply and fill the memory.</summary>
    [Fact]
    public async Task An_endless_reply_is_rejected()
    {
        // Answer adds to this from another flow of control; the test reads it only after awaiting
        // answers.
        var sent = 0L;
        using var line = new TcpListener(IPAddress.Loopback, 0);
        line.Start();
        var port = ((IPEndPoint)line.LocalEndpoint).Port;
        var answers = Answer();
        using var web = new WebClient();
        Assert.False((await web.GetBytes($"http://127.0.0.1:{port}/")).Answered);
        var client = Start().NewClient(new("127.0.0.1", "http", port, "key"));
        await Assert.ThrowsAsync<HttpRequestException>(() => client.AuthenticateDeviceAsync("phone"));
        await answers;
        Assert.InRange(sent, 1, 150_000_000);

        async Task Answer()
        {
            for (var i = 0; i < 2; i++)
            {
                using var game = await line.AcceptTcpClientAsync();
                var stream = game.GetStream();
                await stream.ReadAtLeastAsync(new byte[1000], 1);
                // With neither a content length nor chunked encoding, the body lasts until the
                // connection closes, so the client can't learn its size beforehand.
                await stream.WriteAsync("HTTP/1.1 200 OK\r\n\r\n"u8.ToArray());
                try
                {
                    // Only the IOException from a closed connection ends this loop. A block counts
                    // once its write has completed.
                    for (var much = new byte[100_000]; ; sent += much.Length)
                        await stream.WriteAsync(much);
                }
                catch (IOException)
                {
                    // The game has closed the connection.
                }
            }
        }
    }

    [Fact]
    public void A_device_signs_in_as_the_same_player_after_a_restart()
    {
        var service = Start();
        Run(service.Connect());
        Assert.False(service.authenticated);

        AuthenticationResponse? reply = null;
        service.AuthWithDevice(r => reply = r);
        Until(() => reply is not null);
        Assert.False(reply!.HasErrors);
        Assert.True(service.authenticated && service.socketConnected);
        var player = service.userId;
        Assert.Equal(player, _signedIn);

        var details = Run(service.Ask(new AccountDetailsRequest()));
        Assert.False(details!.HasErrors);
        Assert.NotNull(details.ScriptData?.GetObject("config"));
        Run(service.SendRTRequest("processEvent", "{}"));
        service.Dispose();

        var next = Start();
        // Cleared so that the comparison below can succeed only if the second service reports the
        // sign-in itself.
        _signedIn = null;
        Run(next.Connect());
        Assert.True(next.authenticated);
        Assert.Equal(player, _signedIn);
        next.Dispose();
    }

    private NakamaService Start()
    {
        var signals = new SignalBus();
        signals.Declare<ProfileListSignal>();
        var device = new Device(new AppFolders(_folder), "com.velmora.test", "1.0.0");
        var service = new NakamaService(
            signals,
            new NakamaCallbackInvoker(),
            _secrets,
            device,
            new LocalAttribution("install", ""),
            new WebClient()
        );
        service.OnServiceAuthenticate = id => _signedIn = id;
        NakamaSender.Init(service);
        return service;
    }

    private void Until(Func<bool> condition) => Assert.True(_host.StepWhileWaiting(condition));

    private void Run(Task task)
    {
        // Once the task has completed, GetResult doesn't block and rethrows its original
        // exception, not an AggregateException.
        Until(() => task.IsCompleted);
        task.GetAwaiter().GetResult();
    }

    private T Run<T>(Task<T> task)
    {
        // The cast selects the overload for Task. Without it this method would call itself
        // forever.
        Run((Task)task);
        return task.Result;
    }
}
