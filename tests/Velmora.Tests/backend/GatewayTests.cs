using Velmora.Server;

namespace Velmora.Tests;

/// <summary>The gateway against the real game server, through the real client library.</summary>
public sealed class GatewayTests : IAsyncLifetime
{
    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-gateway-").FullName;
    private readonly MemorySecrets _secrets = new();
    private AppHost _host = null!;
    private GameServer _server = null!;
    private string? _signedIn;

    public async ValueTask InitializeAsync()
    {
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
        NakamaService.NakamaAuthenticated = null;
        await _server.Stop();
        TestFolder.Delete(_folder);
    }

    [Fact]
    public void A_device_signs_in_calls_and_is_the_same_player_at_the_next_start()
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
        Until(() => task.IsCompleted);
        task.GetAwaiter().GetResult();
    }

    private T Run<T>(Task<T> task)
    {
        Run((Task)task);
        return task.Result;
    }
}
