namespace Velmora.Tests;

public class ConfigLoaderTests : TestApp
{
    private readonly StandInServer _service = new();
    private readonly SignalBus _bus = new();
    private readonly RecordCache _records;
    private readonly Logging _logging;
    private readonly ConfigLoader _loader;
    private readonly string _builtIn;

    public ConfigLoaderTests()
    {
        _bus.Declare<AppInitComplete>();
        _bus.Declare<ZingwellReloadSignal>();
        // The folder starts empty, so a key has a built-in record only if the test writes one.
        _builtIn = Directory.CreateDirectory(Path.Combine(Folders.Root, "builtin")).FullName;
        _records = new(Path.Combine(Folders.Persistent, "cache"), _builtIn);
        _logging = new(Folders, new WebClient());
        _loader = new(_service, _bus, new Config(), _records, _logging);
    }

    public override void Dispose()
    {
        // The loader uses the logging, so it goes first. Some tests have already disposed the
        // loader, so a second call must do no harm.
        _loader.Dispose();
        _logging.Dispose();
        base.Dispose();
    }

    private T? Load<T>(string key, int version)
        where T : class
    {
        T? record = null;
        // Kept apart from the record, because null is a valid result and would otherwise look like
        // a callback that never came.
        var done = false;
        _loader.GetBlob<T>(key, version, loaded => (record, done) = (loaded, true));
        Assert.True(Host.StepWhileWaiting(() => done), "no record was handed over");
        return record;
    }

    private void Serve(int version, string data) =>
        _service.Answer = request =>
        {
            var key = request.GetStringList("configList")![0];
            // The reply repeats the requested key, so it fits any record. The spaces between the
            // last braces keep those of the JSON apart from those that end the inserted value.
            return $$"""{"scriptData":{"{{key}}":{"version":{{version}},"data":{{data}} } } }""";
        };

    [Fact]
    public void The_built_in_record_is_used_without_asking_the_server()
    {
        File.WriteAllText(Path.Combine(_builtIn, "giftList.json"), "[1,2]");
        // Version 0 is satisfied by the built-in file.
        Assert.Equal([1, 2], Load<int[]>("giftList", 0)!);
        Assert.Empty(_service.Asked);
    }

    [Fact]
    public void The_version_of_a_built_in_record_depends_on_its_content()
    {
        File.WriteAllText(Path.Combine(_builtIn, "giftList.json"), """{"a":1}""");
        var version = new ShippedRecords(_builtIn, _ => { }).Read("giftList")!.Value.Version;
        Assert.Equal(1, Load<Dictionary<string, int>>("giftList", version)!["a"]);
        Assert.Empty(_service.Asked);

        // A server with other content has another version, which may also be lower.
        foreach (var other in new[] { version - 1, version })
        {
            Serve(other, $$"""{"a":{{other}}}""");
            // The second round asks for the version of the built-in file itself, yet expects the
            // content from the server and not the built-in 1.
            Assert.Equal(other, Load<Dictionary<string, int>>("giftList", other)!["a"]);
        }
    }

    [Fact]
    public void A_record_that_loads_during_shutdown_is_not_saved()
    {
        File.WriteAllText(Path.Combine(_builtIn, "giftList.json"), "[1,2]");
        _loader.GetBlob<int[]>("giftList", 0, null);
        var record = _records.Of("giftList");
        // Stops in the middle of loading, so that the disposal below meets a record that is still
        // in progress.
        Assert.True(Host.StepUntil(() => record.isLoading));
        _loader.Dispose();
        // On a slow computer, the record may have been written before the end.
        var written = Directory.GetFiles(_records.Folder);
        Host.Dispose();
        // The host no longer steps here, so the loading has to finish on its own thread.
        Assert.True(SpinWait.SpinUntil(() => !record.isLoading, TimeSpan.FromSeconds(60)));
        Assert.Equal(written, Directory.GetFiles(_records.Folder));
    }

    [Fact]
    public void Another_version_is_downloaded_once_and_saved()
    {
        Serve(4, """[{"a":1},{"a":2}]""");
        Assert.Equal(2, Load<List<Dictionary<string, int>>>("giftList", 4)![1]["a"]);
        // The same version comes from the saved copy, which is why a single request remains.
        Assert.Equal(2, Load<List<Dictionary<string, int>>>("giftList", 4)!.Count);
        Assert.Single(_service.Asked);
        Serve(5, """{"b":3}""");
        // The new version has another shape, an object instead of a list, and must not be mixed
        // with the saved one.
        Assert.Equal(3, Load<Dictionary<string, int>>("giftList", 5)!["b"]);
    }

    [Fact]
    public void After_a_refusal_or_a_wrong_version_the_saved_record_is_used()
    {
        _records.Of("giftList").Write(3, "[3]");
        // Version 4 is wanted but the server offers 3, so its content 9 is discarded and the saved
        // 3 is handed over.
        Serve(3, "[9]");
        Assert.Equal([3], Load<int[]>("giftList", 4)!);
        _service.Answer = _ => """{"error":{"x":1}}""";
        Assert.Equal([3], Load<int[]>("giftList", 4)!);
        // The saved version must not be raised to 4 after a failure, or the missing version would
        // not be requested again.
        Assert.Equal(3, _records.Of("giftList").version);
    }

    [Fact]
    public void Without_a_reply_the_saved_record_is_used_or_the_request_is_repeated()
    {
        _records.Of("giftList").Write(3, "[3]");
        Assert.Equal([3], Load<int[]>("giftList", 4)!);

        var asked = 0;
        // Nothing is saved or built in for this key, so the loader has to keep asking. Two
        // requests stay unanswered and the third succeeds.
        _service.Answer = _ => ++asked < 3 ? null : """{"scriptData":{"emojiList":{"version":1,"data":{"a":1}}}}""";
        Assert.NotNull(Load<Dictionary<string, int>>("emojiList", 1));
        Assert.Equal(3, asked);

        // A slow connection never loads the record. The built-in one is used, and the next start tries again.
        File.WriteAllText(Path.Combine(_builtIn, "store.json"), """{"a":1}""");
        _service.Answer = _ => null;
        Assert.Equal(1, Load<Dictionary<string, int>>("store", 4)!["a"]);
        Serve(4, """{"a":2}""");
        Assert.Equal(2, Load<Dictionary<string, int>>("store", 4)!["a"]);
    }

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("{\"a\":")]
    [InlineData("{\"a\":7}")]
    public void A_damaged_or_missing_file_is_downloaded_again(string? left)
    {
        var file = Path.Combine(Folders.Persistent, "cache", "giftList.cache");
        _records.Of("giftList").Write(4, """{"a":4}""");
        if (left == null)
            File.Delete(file);
        else
            File.WriteAllText(file, left);
        // The served 1 differs from the saved 4 and from the 7 of the altered file, so the result
        // proves that the download was used.
        Serve(4, """{"a":1}""");
        Assert.Equal(1, Load<Dictionary<string, int>>("giftList", 4)!["a"]);
    }

    [Fact]
    public void A_file_without_read_permission_is_downloaded_again()
    {
        _records.Of("giftList").Write(4, """{"a":4}""");
        // The exclusive lock lasts until the end of the test and makes other attempts to open the
        // file fail.
        using var locked = new FileStream(
            Path.Combine(Folders.Persistent, "cache", "giftList.cache"),
            FileMode.Open,
            FileAccess.ReadWrite,
            FileShare.None
        );
        Serve(4, """{"a":1}""");
        Assert.Equal(1, Load<Dictionary<string, int>>("giftList", 4)!["a"]);
    }

    [Fact]
    public void A_download_that_a_reload_has_interrupted_does_not_block_the_next_one()
    {
        // So long a delay that no reply arrives during the test.
        _service.Delay = 1e6;
        _loader.GetBlob<int[]>("giftList", 4, null);
        Host.StepFor(1);
        _loader.Dispose();
        _service.Delay = 0;
        Serve(4, "[4]");
        // The new loader shares the record cache with the disposed one, so a record still marked
        // as loading there would block it.
        using var next = new ConfigLoader(_service, _bus, new Config(), _records, _logging);
        int[]? loaded = null;
        next.GetBlob<int[]>("giftList", 4, record => loaded = record);
        Assert.True(Host.StepWhileWaiting(() => loaded != null));
    }

    [Fact]
    public void An_unknown_record_gives_null()
    {
        Assert.Null(Load<int[]>("nowhere", 0));
        Serve(4, """{"a":"not a list"}""");
        // The reply arrives but does not fit a list of numbers, so the caller gets null.
        Assert.Null(Load<int[]>("giftList", 4));
        Assert.Null(Load<int[]>("../../secrets", 4));
        // The download of the wrong type was still saved, while the other two keys left no file
        // here.
        Assert.Equal(["giftList.cache"], Directory.GetFiles(Path.Combine(Folders.Persistent, "cache")).Select(Path.GetFileName));
    }

    [Fact]
    public void A_record_is_available_even_if_it_cannot_be_saved()
    {
        // A folder with the name of the file blocks all writes, even for an administrator.
        var file = Path.Combine(Folders.Persistent, "cache", "giftList.cache");
        // The inner folder keeps the outer one from being empty, so it cannot simply be replaced
        // by a file.
        Directory.CreateDirectory(Path.Combine(file, "full"));
        Serve(4, """{"a":1}""");
        Assert.Equal(1, Load<Dictionary<string, int>>("giftList", 4)!["a"]);
    }

    [Fact]
    public void Records_wait_for_the_sign_in_and_end_with_the_scope()
    {
        // The record is already saved, so the missing sign-in is what holds the callback back.
        _records.Of("giftList").Write(0, "[3]");
        _service.authenticated = false;
        var calls = 0;
        _loader.GetBlob<int[]>("giftList", 0, _ => calls++);
        Host.Step(10);
        Assert.Equal(0, calls);
        _loader.Dispose();
        _service.authenticated = true;
        var before = Host.Routines.Count;
        Host.Step(10);
        // The count falls by one because the waiting routine has ended, although the sign-in came
        // after the disposal.
        Assert.Equal((0, before - 1), (calls, Host.Routines.Count));
    }

    private sealed class Manager(SignalBus bus) : RLConfig(bus)
    {
        public void Ready() => RLInitComplete();
    }

    [Fact]
    public void The_app_is_complete_when_the_last_required_manager_is_ready()
    {
        Manager a = new(_bus),
            b = new(_bus);
        var calls = 0;
        // Ready before the list is handed over, so b alone is still pending.
        a.Ready();
        _loader.ListenForAppInitComplete(() => calls++);
        _loader.RequiredConfigList([a, b]);
        Assert.Equal(0, calls);
        Assert.Equal([b], _loader.GetPendingConfigs()!);
        b.Ready();
        Assert.Equal(1, calls);
        // A late listener is called at once. The sum is 1 + 10 = 11, so the first listener was not
        // called again.
        _loader.ListenForAppInitComplete(() => calls += 10);
        Assert.Equal(11, calls);
    }
}
