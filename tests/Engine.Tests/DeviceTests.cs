/*
 * Tests the app's dealings with the system around it: outgoing links and mails, remote settings,
 * the single running instance, notifications, rewarded videos and the desktop entry. Delegates
 * that record their input stand in for the browser, the server and the screen. Where something
 * must survive a restart, a test builds a second object on the same temporary file or folder.
 * AppHost supplies the frames and the clock, so waiting is mostly a matter of stepping.
 */
namespace Engine.Tests;

public sealed class DeviceTests
{
    [Theory]
    [InlineData("https://host/a b?x=1", "https://host/a%20b?x=1")]
    [InlineData("velmora://game/1", "velmora://game/1")]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("--version", null)]
    [InlineData("javascript:alert(1)", null)]
    public void Only_addresses_with_allowed_schemes_are_opened(string address, string? opened)
    {
        // Stays null unless the opener is called, so a refused address must not even reach it.
        string? seen = null;
        var links = new Links(
            "velmora",
            text =>
            {
                seen = text;
                return true;
            }
        );
        Assert.Equal(opened != null, links.Open(address));
        Assert.Equal(opened, seen);
    }

    [Fact]
    public void Mail_texts_cannot_add_other_fields()
    {
        var seen = "";
        new Links(open: text =>
        {
            seen = text;
            return true;
        }).Mail("help@host", "Hi & bye?", "1\n&cc=x");
        // The line break becomes %0A and the ampersand %26, so "&cc=x" stays part of the body
        // instead of starting a new field.
        Assert.Equal("mailto:help@host?subject=Hi%20%26%20bye%3F&body=1%0A%26cc%3Dx", seen);
    }

    [Fact]
    public async Task Remote_settings_fall_back_to_the_last_fetched_ones()
    {
        var cache = Path.Combine(Directory.CreateTempSubdirectory("velmora-test").FullName, "settings");
        var text = (string?)null;
        // The lambda reads text at the time of the fetch, so each assignment below decides what
        // the next start receives. Null means no answer.
        RemoteSettings Start() => new(() => Task.FromResult(text), cache);

        var first = Start();
        await first.Fetch();
        Assert.Equal((SettingsOrigin.Default, "{}"), (first.Origin, first.GetJson("state")));

        // The note is a string that itself contains JSON; GetJson must return its content, just as
        // it does for the plain object.
        text = """{"state":{"open":true},"note":"{\"a\":1}"}""";
        var second = Start();
        await second.Fetch();
        Assert.Equal(
            (SettingsOrigin.Fresh, """{"open":true}""", """{"a":1}"""),
            (second.Origin, second.GetJson("state"), second.GetJson("note"))
        );

        // An answer that is not JSON must neither be used nor replace the settings that the second
        // start has cached.
        text = "<html>";
        var third = Start();
        await third.Fetch();
        Assert.Equal((SettingsOrigin.Cached, """{"open":true}"""), (third.Origin, third.GetJson("state")));
        Directory.Delete(Path.GetDirectoryName(cache)!, true);
    }

    [Fact]
    public void A_second_start_passes_its_link_to_the_running_app()
    {
        using var host = new AppHost();
        var folders = new AppFolders(Directory.CreateTempSubdirectory("velmora-test").FullName);
        var seen = new List<string>();
        using (var running = new OpeningLinks(folders, "velmora"))
        {
            // The first start becomes the running app. It skips "--fast" and turns the link's
            // query into JSON, decoding %20 to a space.
            Assert.True(running.Start(["--fast", "velmora://open?game=a%20b&by=p1"]));
            // The handler is added after Start, yet the first link must still arrive, so it has to
            // be kept until then.
            running.Opened += seen.Add;
            Assert.False(new OpeningLinks(folders, "velmora").Start(["velmora://open?game=c"]));
            // A start without a link also gives way, but must not add an entry: exactly two are
            // expected.
            Assert.False(new OpeningLinks(folders, "velmora").Start([]));
            Assert.True(host.StepWhileWaiting(() => seen.Count == 2));
        }
        Assert.Equal(["""{"game":"a b","by":"p1"}""", """{"game":"c"}"""], seen);
        // A start while the old app is closing waits for its end and then runs.
        using (var closing = new OpeningLinks(folders, "velmora"))
        {
            Assert.True(closing.Start([]));
            closing.Leave();
            using var next = new OpeningLinks(folders, "velmora");
            var starting = Task.Run(() => next.Start([]), TestContext.Current.CancellationToken);
            // The next app must still be waiting after 300 ms, because the closing one has left
            // but is not yet disposed.
            Assert.False(starting.Wait(300, TestContext.Current.CancellationToken));
            closing.Dispose();
            Assert.True(starting.Result);
        }
        Directory.Delete(folders.Root, true);
    }

    [Fact]
    public void A_start_fails_at_once_when_the_folder_is_not_writable()
    {
        if (OperatingSystem.IsWindows())
            return;
        using var host = new AppHost();
        var folders = new AppFolders(Directory.CreateTempSubdirectory("velmora-test").FullName);
        // No user, not even root, can write to the file of a running program.
        File.CreateSymbolicLink(Path.Combine(folders.Root, "running"), Environment.ProcessPath!);
        var failure = Assert.ThrowsAny<IOException>(() => new OpeningLinks(folders, "velmora").Start([]));
        // An unusable folder must not be reported as another running instance.
        Assert.DoesNotContain("running already", failure.Message);
        Directory.Delete(folders.Root, true);
    }

    [Fact]
    public async Task One_of_many_simultaneous_starts_runs_and_receives_all_links()
    {
        using var host = new AppHost(takeThread: false);
        var folders = new AppFolders(Directory.CreateTempSubdirectory("velmora-test").FullName);
        var starts = Enumerable.Range(0, 8).Select(_ => new OpeningLinks(folders, "velmora")).ToList();
        // Holds all eight threads until the last is ready, so that they compete for the folder at
        // the same moment. LongRunning asks for separate threads, since a busy pool could delay
        // the blocked ones.
        var together = new Barrier(starts.Count);
        var runs = await Task.WhenAll(
            starts.Select(
                (start, i) =>
                    Task.Factory.StartNew(
                        () =>
                        {
                            together.SignalAndWait();
                            return start.Start([$"velmora://open?n={i}"]);
                        },
                        TaskCreationOptions.LongRunning
                    )
            )
        );
        var seen = new List<string>();
        starts[Array.IndexOf(runs, true)].Opened += seen.Add;
        Assert.Single(runs, true);
        // The winner must receive its own link and those of the seven others. Distinct allows a
        // link to arrive more than once.
        Assert.True(host.StepWhileWaiting(() => seen.Distinct().Count() == starts.Count));
        foreach (var start in starts)
            start.Dispose();
        Directory.Delete(folders.Root, true);
    }

    [Fact]
    public void Notifications_are_shown_when_due_even_after_a_restart_and_limited_to_sixteen()
    {
        using var host = new AppHost();
        host.Clock.SetCalendar(new(2026, 12, 22, 0, 0, 0, TimeSpan.Zero));
        var file = Path.Combine(Directory.CreateTempSubdirectory("velmora-test").FullName, "notes");
        var shown = new List<string>();
        // Each call acts as a restart: a new object that knows only what is in the file.
        DesktopNotifications Open() => new(file, (_, text) => shown.Add(text), host.Timers);

        using (var notes = Open())
        {
            notes.Schedule("t", "early", TimeSpan.FromSeconds(1));
            var cancelled = notes.Schedule("t", "cancelled", TimeSpan.FromSeconds(2));
            notes.Schedule("t", "late", TimeSpan.FromSeconds(3));
            notes.Cancel(cancelled);
            host.StepFor(1.1);
            Assert.Equal(["early"], shown);
        }
        using (var notes = Open())
        {
            // 3.1 seconds have now passed in total, so "late" is due from the file, and the
            // cancelled note must not return.
            host.StepFor(2);
            Assert.Equal(["early", "late"], shown);
            var ids = Enumerable.Range(0, 17).Select(_ => notes.Schedule("t", "x", TimeSpan.FromDays(40))).ToList();
            Assert.Equal(-1, ids[16]);
            // Sixteen different ids and one -1 make 17 distinct values, so no accepted note has
            // received -1.
            Assert.Equal(17, ids.Distinct().Count());
        }
        // Removes the sixteen pending notes, which would otherwise use up the limit for the next
        // part.
        File.Delete(file);
        shown.Clear();
        using (var notes = Open())
        {
            // The computer sleeps for 72 hours.
            foreach (var (text, hours) in new[] { ("first", 24), ("second", 48), ("last", 70), ("now", 72) })
                notes.Schedule("t", text, TimeSpan.FromHours(hours));
            host.Clock.SetCalendar(host.Clock.UtcNow.AddHours(72));
            notes.Schedule("t", "soon", TimeSpan.FromSeconds(1));
            host.StepFor(1.1);
            // After the sleep, "last" is 2 hours late and "now" is just due, so both appear.
            // "first" and "second", 48 and 24 hours late, are dropped, and "soon" is the third.
            Assert.Equal(["last", "now"], shown[..2]);
            Assert.Equal(3, shown.Count);
        }
        Directory.Delete(Path.GetDirectoryName(file)!, true);
    }

    [Fact]
    public void A_video_is_rewarded_only_when_watched_to_the_end()
    {
        using var host = new AppHost();
        var screen = new TaskCompletionSource<bool>();
        // The lambda reads the variable at each show, so assigning a new source below gives the
        // next video its own result.
        var ads = new OwnAds(_ => screen.Task);
        var events = new List<string>();
        ads.RewardedAvailable += () => events.Add("ready");
        ads.Rewarded += reward => events.Add(reward.Placement);
        ads.RewardedClosed += () => events.Add("closed");
        ads.RewardedFailed += _ => events.Add("failed");
        ads.ShowRewarded("too early");
        ads.Start("p1");
        host.Step();
        ads.ShowRewarded("coins");
        ads.ShowRewarded("twice");
        screen.SetResult(true);
        host.Step();
        screen = new();
        ads.ShowRewarded("gems");
        screen.SetResult(false);
        host.Step();
        // "too early" fails before Start and "twice" fails while "coins" is playing. The watched
        // video gives its reward before closing; "gems", stopped early, only closes. Each closing
        // makes the next video ready.
        Assert.Equal(["failed", "ready", "failed", "coins", "closed", "ready", "closed", "ready"], events);
    }

    [Fact]
    public void A_desktop_entry_escapes_special_characters_in_the_program_path()
    {
        var entry = LinkProgram.DesktopEntry("velmora", "Velmora", "/games/100% \"fair\"/$me/Game", "/games/icon.svg");
        // Exec is a command line in which % starts a code such as %u, so a literal one is doubled,
        // and quotes and $ are escaped. TryExec is a bare path and stays unchanged.
        Assert.Contains("""Exec="/games/100%% \\"fair\\"/\\$me/Game" %u""", entry);
        Assert.Contains("""TryExec=/games/100% "fair"/$me/Game""", entry);
        Assert.Contains("MimeType=x-scheme-handler/velmora;", entry);
        // Without a desktop, a simple script reads the entry and takes quotes as part of the name.
        Assert.Contains("\nExec=/opt/velmora-1.0/Game %u\n", LinkProgram.DesktopEntry("velmora", "Velmora", "/opt/velmora-1.0/Game", ""));
    }
}
