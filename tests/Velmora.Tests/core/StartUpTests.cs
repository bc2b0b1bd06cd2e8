namespace Velmora.Tests;

public class StartUpTests : TestApp
{
    private readonly StandInServer _service = new() { authenticated = false };
    private readonly MemorySecrets _secrets = new();
    private readonly ILocalUser _user = StandIns.Player();
    private readonly IConnectionManager _connection = Substitute.For<IConnectionManager>();
    private readonly IIQXPManager _levels = Substitute.For<IIQXPManager>();
    private readonly Scope _process;
    private Scope? _app;
    private string? _remote = """{"serviceStatus":{"available":true}}""";

    public StartUpTests()
    {
        _service.Answer = _ => """{"scriptData":{}}""";
        (_user.iq, _user.velmoraID) = (1, "b07000000000000000000099");
        _connection.WhenForAnyArgs(account => account.UpdateDetails(null, null, null, null, null)).Do(call => call.Arg<Action>()());
        _process = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            process =>
            {
                process.Instance(Folders);
                process.Instance(new WebClient());
                process.Instance<ISecrets>(_secrets);
                process.Instance(new RecordCache(Path.Combine(Folders.Persistent, "cache")));
                process.Instance(new RemoteSettings(() => Task.FromResult<string?>(_remote), Path.Combine(Folders.Root, "remote.json")));
                process.Instance(Substitute.For<ILinks>());
                process.Instance(Substitute.For<ILocalNotifications>());
                process.Instance(Substitute.For<IPushMessages>());
                process.Instance<IAttribution>(new LocalAttribution("install", ""));
                process.Instance<IAds>(new OwnAds(_ => Task.FromResult(true)));
            }
        );
    }

    public override void Dispose()
    {
        _process.Dispose();
        base.Dispose();
    }

    private VelmoraLoader Open()
    {
        _app?.Dispose();
        _app = LoaderScene.Open(
            _process,
            app =>
            {
                app.Instance<IService>(_service);
                app.Instance(_user);
                app.Instance(_connection);
                app.Instance(_levels);
            }
        );
        return Loader!;
    }

    private static VelmoraLoader? Loader => App.Scenes.All<VelmoraLoader>(inactiveToo: true).FirstOrDefault();

    private IEnumerable<string> Funnel =>
        _service.SocketCalls.Select(call => (string)RLObject.FromJson(call.Data)!.GetRLData("data")!.GetString("objectiveName")!);

    [Fact]
    public void The_app_does_not_connect_while_the_service_is_closed()
    {
        foreach (
            var remote in new[]
            {
                null,
                """{"serviceStatus":{"available":false}}""",
                """{"serviceStatus":"soon"}""",
                """{"serviceStatus":{"available":[]}}""",
                """{"serviceStatus":{"available":true},"versionInfo":{"Android":99999}}""",
            }
        )
        {
            _remote = remote;
            Open();
            Host.Step(5);
            Assert.Equal(0, _service.Connects);
            Assert.Single(App.Scenes.All<RaisedButton>());
        }
        Assert.Equal(99999, Prefs.GetInt("NeedToUpgradeToVersion"));
    }

    [Fact]
    public void Without_a_network_the_last_known_settings_are_used()
    {
        Open();
        Host.Step(5);
        _remote = null;
        Open();
        Host.Step(5);
        Assert.Equal(2, _service.Connects);
    }

    /// <summary>A high frame rate shortens the start. On a slow connection, it would only make the fan run.</summary>
    [Fact]
    public void A_slow_start_returns_to_the_normal_frame_rate()
    {
        var usual = Host.FrameRate;
        Open();
        Host.Step(5);
        Assert.True(Host.FrameRate > usual);
        Host.StepFor(4);
        Assert.Equal((1, usual), (_service.Connects, Host.FrameRate));
    }

    [Fact]
    public void Sessions_on_the_first_day_after_a_required_update_are_counted()
    {
        var version = VelmoraPrefs.thisVersion;
        Prefs.Set("NeedToUpgradeToVersion", version);
        foreach (double hours in new[] { 0, 1, 24 })
        {
            Host.Background(hours * 3600);
            Open();
            Host.Step(5);
        }
        Assert.Equal(3, Prefs.GetInt($"postUpgradeSessionCount24h{version}"));
        Assert.False(Prefs.Has("NeedToUpgradeToVersion"));
        Assert.Equal(3, _service.Connects);
    }

    [Fact]
    public void The_shutdown_notice_ends_the_session_and_is_shown_once()
    {
        _remote = """{"serviceStatus":{"available":true},"Sunset":{"active":true,"title":"Bye"}}""";
        _secrets.Set("nakama.authToken", "x");
        Open();
        Host.Step(5);
        Assert.Null(_secrets.Get("nakama.authToken"));
        Assert.Equal(0, _service.Connects);
        Prefs.Set("SunsetShown", 1);
        Open();
        Host.Step(5);
        Assert.Equal(1, _service.Connects);
    }

    [Fact]
    public void The_main_scene_waits_for_every_required_manager()
    {
        Open();
        Host.Step(5);
        _service.authenticated = true;
        _service.OnServiceAuthenticate!("me");
        _user.Ready();
        _connection.Ready();
        Assert.True(Host.StepWhileWaiting(() => Funnel.Any()));
        Host.Step(30);
        Assert.Equal(["localuser-init"], Funnel);
        var pending = _app!.Get<IConfigLoader>().GetPendingConfigs()!;
        Assert.Contains(_app.Get<TournamentManager>(), pending);
    }

    [Fact]
    public void A_reload_ends_the_loader_and_everything_it_has_started()
    {
        for (var i = 0; i < 10; i++)
        {
            Open();
            Host.Step(5);
            _process.Signals.Fire<ZingwellReloadSignal>();
            Assert.Null(Loader);
        }
        Assert.Null(_service.OnServiceAuthenticate);
        Assert.Equal(10, _service.Connects);
    }

    [Fact]
    public void A_new_player_accepts_the_terms_and_sees_the_games()
    {
        Open().Node.DestroyNow();
        _service.authenticated = true;
        _app!.Get<Config>().currentTOSVersion = 1;
        _user.Ready();
        _connection.Ready();
        Host.Routines.Start(MainScene.Load(_app));
        var screen = App.Scenes.Loaded.Single(scene => scene.Name == "Main").Roots[0];
        T? Shown<T>()
            where T : Component => screen.FindChild<T>();

        Assert.True(Host.StepWhileWaiting(() => Shown<Welcome>() != null), "no first screen");
        Host.StepFor(1);
        var (agreement, start) = (Shown<Welcome>()!.Node.FindChildren<Toggle>()[1], Shown<Welcome>()!.Node.FindChild<RaisedButton>()!);
        Host.Tap(start.Node);
        Assert.False(start.Busy);

        Host.Tap(agreement.Node);
        _service.Answer = _ => null;
        Host.Tap(start.Node);
        Assert.True(Host.StepWhileWaiting(() => Shown<AlertPopup>() != null), "nobody said that the server is away");
        Assert.False(start.Busy);
        Assert.True(Host.StepUntil(() => Shown<AlertPopup>() == null));

        _service.Answer = _ => """{"scriptData":{}}""";
        Host.Tap(start.Node);
        Assert.True(Host.StepWhileWaiting(() => Shown<PvpGameSelectorPanel>() != null), "the games did not open");
        Host.StepFor(1);
        Assert.Null(Shown<Welcome>());
    }
}
