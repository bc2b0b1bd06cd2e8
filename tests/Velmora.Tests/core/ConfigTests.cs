/*
 * Checks how server values fill a Config, how RLConfig managers wait for each other and start
 * again after a reload, and how content addresses are adapted to the build. The host supplies the
 * clock and the steps for delayed work. Two small managers expose the protected parts of RLConfig
 * to the tests, which drive them through Ready, Wait and the reload signal.
 */
namespace Velmora.Tests;

public class ConfigTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly SignalBus _bus = new();

    public ConfigTests()
    {
        _host.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
        _bus.Declare<ZingwellReloadSignal>();
    }

    public void Dispose() => _host.Dispose();

    [Fact]
    public void The_servers_values_replace_the_defaults_one_by_one()
    {
        var config = new Config();
        var json = """{"iqToUnlockLeagues":9,"pingPongPlayReward":{"coins":1},"botIds":["a"],"unknown":1}""";
        Assert.True(Json.Fill(json, config));
        // Filling twice shows the difference between kinds of values: numbers are replaced, nested
        // objects keep what the JSON omits, such as xp 10, and lists grow, so botIds holds a
        // twice.
        Assert.True(Json.Fill(json, config));
        Assert.Equal((9, 5), (config.iqToUnlockLeagues, config.iqToUnlockGameLab));
        Assert.Equal((10, 1), (config.pingPongPlayReward.xp, config.pingPongPlayReward.coins));
        Assert.Equal(["a", "a"], config.botIds);
    }

    [Fact]
    public void The_server_clock_continues_from_the_time_that_the_server_sent()
    {
        var config = new Config();
        var device = _host.Clock.UtcNow.ToUnixTimeMilliseconds();
        // Until the server has sent a time, the clock of the device is used.
        Assert.Equal(device, config.serverTime);
        Json.Fill($$"""{"serverTime":{{device + 5000}}}""", config);
        _host.Background(60);
        // The lead of 5000 ms is kept while 60 seconds pass: 5000 + 60000 = 65000.
        Assert.Equal(device + 65000, config.serverTime);
    }

    private sealed class Manager(SignalBus bus) : RLConfig(bus)
    {
        public int Resets;

        public void Ready() => RLInitComplete();

        public void Wait(Action callback, params IRLConfig[] configs) => WaitForRequiredConfigs(configs, callback);

        /// <summary>
        /// Counts how often the delayed start after a reload really runs.
        /// </summary>
        public override void Reset() => InitAgainSoon(() => Resets++);
    }

    /// <summary>
    /// Does not override Reset, so a reload also meets a manager without a restart of its own.
    /// </summary>
    private sealed class Unprepared(SignalBus bus) : RLConfig(bus);

    [Fact]
    public void A_manager_waits_until_all_others_are_ready()
    {
        Manager a = new(_bus),
            b = new(_bus),
            c = new(_bus);
        var calls = 0;
        c.Wait(() => calls++, a, b);
        a.Ready();
        // A repeated signal from a must not be counted in place of b.
        a.Ready();
        Assert.Equal(0, calls);
        b.Ready();
        Assert.Equal(1, calls);
        // With all managers ready, or with none to wait for, the callback runs within the call.
        c.Wait(() => calls++, a, b);
        Assert.Equal(2, calls);
        c.Wait(() => calls++);
        Assert.Equal(3, calls);
    }

    [Fact]
    public void A_second_wait_replaces_the_first()
    {
        Manager a = new(_bus),
            b = new(_bus),
            c = new(_bus);
        int first = 0,
            second = 0;
        c.Wait(() => first++, a, b);
        // Replaces the callback although the managers are the same, so the first one is dropped
        // and never runs.
        c.Wait(() => second++, a, b);
        a.Ready();
        Assert.Equal((0, 0), (first, second));
        b.Ready();
        Assert.Equal((0, 1), (first, second));
    }

    [Fact]
    public void A_reload_restarts_managers_unless_their_scope_has_ended()
    {
        Manager manager = new(_bus);
        Unprepared unprepared = new(_bus);
        manager.Ready();
        _bus.Fire<ZingwellReloadSignal>();
        Assert.False(manager.initComplete);
        _host.StepFor(0.2);
        Assert.Equal(1, manager.Resets);

        _bus.Fire<ZingwellReloadSignal>();
        // Disposed between the reload and its delayed restart, which must therefore be cancelled.
        // The later reload must not reach the manager either.
        manager.Dispose();
        unprepared.Dispose();
        _host.StepFor(0.2);
        _bus.Fire<ZingwellReloadSignal>();
        _host.StepFor(0.2);
        Assert.Equal(1, manager.Resets);
    }

    [Fact]
    public void Each_callback_is_called_only_once()
    {
        Manager manager = new(_bus);
        var calls = new List<bool>();
        manager.NotifyOnInitComplete(calls.Add);
        manager.NotifyOnInitComplete(null);
        manager.Ready();
        // The reload makes the manager start over, but the callback was used up by the first Ready
        // and does not run again.
        _bus.Fire<ZingwellReloadSignal>();
        manager.Ready();
        Assert.Equal([true], calls);
        manager.NotifyOnInitComplete(calls.Add);
        Assert.Equal([true, true], calls);
    }

    [Theory]
    [InlineData(true, "https://content.example/ENVIRONMENT_NAME/BUCKET_ID/a", "https://content.example/production/p/a")]
    [InlineData(false, "https://content.example/ENVIRONMENT_NAME/BUCKET_ID/a", "https://content.example/production/l/a")]
    [InlineData(true, "file:///BUCKET_ID/a", "file:///BUCKET_ID/a")]
    public void Content_addresses_contain_the_bucket_of_the_stage(bool preview, string address, string expected)
    {
        var (build, before) = (HardConfig.Current, NakamaSettings.PreviewBuild);
        (build.previewBucket, build.liveBucket, NakamaSettings.PreviewBuild) = ("p", "l", preview);
        // BUCKET_ID becomes p for a preview build and l for a live one, while an address of a
        // local file stays unchanged.
        Assert.Equal(expected, AddressableDynamicURL.ModifyURLByEnvironment(address));
        // The setting is static and would otherwise carry over into other tests.
        NakamaSettings.PreviewBuild = before;
    }
}
