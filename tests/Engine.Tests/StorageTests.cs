/*
 * Tests what Preferences, FileSecrets, AppFolders and FileWork leave on the disk, often after a
 * file was damaged or its path blocked. Each test works in its own temporary root, which Dispose
 * deletes with everything in it. A restart is played by creating a second object on the same
 * paths, which can know only what the first one stored. The helper File hides the class of that
 * name, so calls to the class are written out as System.IO.File.
 */
using System.Text;

namespace Engine.Tests;

public sealed class StorageTests : IDisposable
{
    private readonly AppFolders _folders = new(Directory.CreateTempSubdirectory("velmora-test").FullName);

    public void Dispose() => Directory.Delete(_folders.Root, true);

    private string File(string name) => Path.Combine(_folders.Persistent, name);

    [Fact]
    public void Preferences_survive_a_kill_right_after_a_flush()
    {
        // The 7 ticks are 700 nanoseconds, so a date stored in whole milliseconds would not be
        // equal afterwards.
        var date = new DateTime(2026, 12, 22, 1, 2, 3, DateTimeKind.Utc).AddTicks(7);
        // Stays undisposed while the next instance reads the file, because a killed app does not
        // run Dispose either.
        var killed = new Preferences(File("preferences"));
        // The end looks like a date but must come back as plain text, with the quotes and the ü
        // unchanged.
        killed.Set("text", "ü \"quoted\" 2026-01-02T03:04:05Z");
        killed.Set("int", 3);
        killed.Set("float", 0.1f);
        // Has the same value as "int" but must keep its own type: GetFloat gives 3 for "whole" and
        // falls back to 8 for "int".
        killed.Set("whole", 3f);
        killed.Set("date", date);
        killed.Flush();

        // A crash during the next write leaves this behind.
        System.IO.File.WriteAllText(File("preferences.tmp"), "{\"text\": \"hal");

        using var next = new Preferences(File("preferences"));
        Assert.Equal("ü \"quoted\" 2026-01-02T03:04:05Z", next.GetString("text"));
        Assert.Equal((3, 0.1f, 3f), (next.GetInt("int"), next.GetFloat("float"), next.GetFloat("whole")));
        Assert.Equal(date, next.GetDate("date", default));
        // A value of another type counts as missing, so the given default comes back.
        Assert.Equal(8, next.GetInt("text", 8));
        Assert.Equal(8f, next.GetFloat("int", 8));
        Assert.Equal(date, next.GetDate("text", date));
        killed.Dispose();
        // Must not throw, although the preferences are already disposed.
        killed.Set("too late", 1);
    }

    [Fact]
    public void The_preference_file_is_always_complete()
    {
        using var preferences = new Preferences(File("preferences"));
        preferences.Set("a", 0);
        // Creates the file before the reader starts, which would otherwise fail on a missing file.
        preferences.Flush();
        using var done = new CancellationTokenSource();
        var reader = Task.Run(() =>
        {
            var reads = 0;
            // Reads at least once, even if the writer is done before this task begins.
            for (; !done.IsCancellationRequested || reads == 0; reads++)
                Assert.EndsWith("}", System.IO.File.ReadAllText(File("preferences")));
        });
        for (var i = 1; i <= 300; i++)
        {
            preferences.Set("a", i);
            // The file grows with every round, up to 15,000 letters, so a half-written state would
            // last longer and be easier to catch. Such a state lacks the closing brace.
            preferences.Set("long", new string('x', i * 50));
            preferences.Flush();
        }
        done.Cancel();
        // Throws a failed assertion of the reader again, which would otherwise stay unnoticed in
        // its task.
        reader.GetAwaiter().GetResult();
    }

    [Fact]
    public void Changes_reach_the_disk_without_a_flush()
    {
        using var preferences = new Preferences(File("preferences"));
        preferences.Set("a", 1);
        // Returns as soon as the file appears, so the long limit costs time only when the test
        // fails.
        Assert.True(SpinWait.SpinUntil(() => System.IO.File.Exists(File("preferences")), TimeSpan.FromSeconds(60)));
    }

    [Fact]
    public void An_unreadable_preference_file_is_kept_as_a_copy()
    {
        System.IO.File.WriteAllText(File("preferences"), "{ broken");
        using var preferences = new Preferences(File("preferences"));
        preferences.Set("a", 1);
        preferences.Flush();
        Assert.Equal("{ broken", System.IO.File.ReadAllText(File("preferences.broken")));
    }

    /// <summary>Reading this Linux file fails in the same way as on a damaged disk.</summary>
    [Fact]
    public void Files_lost_by_the_disk_are_replaced()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only Linux has such a file.");
        foreach (var name in new[] { "preferences", "secrets.key" })
            System.IO.File.CreateSymbolicLink(File(name), "/proc/self/mem");
        // There is no Flush here, so the value must be written by the Dispose at the end of this
        // statement.
        using (var preferences = new Preferences(File("preferences")))
            preferences.Set("a", 1);
        // The link itself was moved aside. Copying its content would have failed, since it cannot
        // be read.
        Assert.Equal("/proc/self/mem", new FileInfo(File("preferences.broken")).LinkTarget);
        using (var preferences = new Preferences(File("preferences")))
            Assert.Equal(1, preferences.GetInt("a"));
        new FileSecrets(_folders.Persistent).Set("token", "very secret");
        Assert.Equal("very secret", new FileSecrets(_folders.Persistent).Get("token"));
    }

    /// <summary>Another user could lock the file of the running app, and the player could never start it again.</summary>
    [Fact]
    public void Other_users_cannot_access_the_app_folder()
    {
        // Unix file modes do not exist on Windows, and asking for them there throws.
        if (OperatingSystem.IsWindows())
            return;
        const UnixFileMode own = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
        Assert.Equal(own, System.IO.File.GetUnixFileMode(_folders.Root));
        // Older versions left the folder open to others.
        System.IO.File.SetUnixFileMode(_folders.Root, own | UnixFileMode.OtherRead | UnixFileMode.OtherExecute);
        // Opening an existing root must take back the rights that others were just given.
        Assert.Equal(own, System.IO.File.GetUnixFileMode(new AppFolders(_folders.Root).Root));
    }

    [Fact]
    public void Secrets_are_encrypted_private_and_deleted_with_the_preferences()
    {
        var secrets = new FileSecrets(_folders.Persistent);
        secrets.Set("token", "very secret");
        Assert.Equal("very secret", new FileSecrets(_folders.Persistent).Get("token"));
        foreach (var file in Directory.GetFiles(_folders.Persistent))
        {
            // Latin1 turns each byte into one letter, so binary data can be searched without
            // losing anything.
            Assert.DoesNotContain("secret", Encoding.Latin1.GetString(System.IO.File.ReadAllBytes(file)));
            if (!OperatingSystem.IsWindows())
                Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, System.IO.File.GetUnixFileMode(file));
        }

        // The preferences receive the secrets, so that DeleteAll can delete both. The checks below
        // ask the living instance and then a new one, as either could still hold the token.
        using var preferences = new Preferences(File("preferences"), secrets);
        preferences.DeleteAll();
        Assert.Null(secrets.Get("token"));
        Assert.Null(new FileSecrets(_folders.Persistent).Get("token"));
    }

    [Fact]
    public void Tampered_secrets_count_as_none()
    {
        new FileSecrets(_folders.Persistent).Set("token", "very secret");
        var bytes = System.IO.File.ReadAllBytes(File("secrets"));
        // Flips one bit and keeps the length, so only a check of the content can notice it.
        bytes[^1] ^= 1;
        System.IO.File.WriteAllBytes(File("secrets"), bytes);
        Assert.Null(new FileSecrets(_folders.Persistent).Get("token"));
    }

    /// <summary>For example after a start as another user. The game continues without the secrets.</summary>
    [Fact]
    public void Secrets_whose_key_cannot_be_read_count_as_none()
    {
        new FileSecrets(_folders.Persistent).Set("token", "very secret");
        System.IO.File.Delete(File("secrets.key"));
        // A directory in place of the key file cannot be read or written as a file, not even by
        // root, whom missing rights would not stop.
        Directory.CreateDirectory(File("secrets.key"));
        var secrets = new FileSecrets(_folders.Persistent);
        Assert.Null(secrets.Get("token"));
        secrets.Set("token", "a new one");
        // Asks the same instance, so nothing is demanded of a restart while the path of the key is
        // blocked.
        Assert.Equal("a new one", secrets.Get("token"));
    }

    [Fact]
    public void The_device_id_survives_a_restart() => Assert.Equal(_folders.DeviceId, new AppFolders(_folders.Root).DeviceId);

    [Fact]
    public void A_forgotten_device_id_does_not_come_back()
    {
        var old = _folders.DeviceId;
        _folders.ForgetDeviceId();
        Assert.NotEqual(old, _folders.DeviceId);
        // The new id must have been stored too, or the next start would give yet another one.
        Assert.Equal(_folders.DeviceId, new AppFolders(_folders.Root).DeviceId);
    }

    [Fact]
    public void The_device_id_survives_the_loss_of_one_copy()
    {
        // Reading the id also stores it, in the root and in the persistent folder. The directory
        // created below keeps the second copy from being read or written again.
        var id = _folders.DeviceId;
        var copy = Path.Combine(_folders.Persistent, "device");
        System.IO.File.Delete(copy);
        Directory.CreateDirectory(copy);
        Assert.Equal(id, new AppFolders(_folders.Root).DeviceId);
    }

    [Fact]
    public void A_device_id_is_created_when_a_full_disk_has_space_again()
    {
        var inTheWay = Directory.CreateDirectory(Path.Combine(_folders.Root, "device"));
        // The failure must not be remembered: the same instance has to create an id once the
        // directory is gone.
        Assert.ThrowsAny<Exception>(() => _folders.DeviceId);
        inTheWay.Delete();
        Assert.NotEmpty(_folders.DeviceId);
    }

    [Theory]
    [InlineData("")]
    [InlineData("\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0")]
    public void A_damaged_device_id_is_replaced(string damaged)
    {
        System.IO.File.WriteAllText(Path.Combine(_folders.Root, "device"), damaged);
        Assert.Equal(32, _folders.DeviceId.Count(char.IsAsciiHexDigit));
        Assert.Equal(_folders.DeviceId, new AppFolders(_folders.Root).DeviceId);
    }

    [Fact]
    public void Disposing_waits_for_the_file_that_is_being_written()
    {
        var work = new FileWork();
        using var began = new ManualResetEventSlim();
        var written = false;
        _ = work.Run(() =>
        {
            // Without this signal, Dispose could come before the work has started, and the test
            // would not cover a write in progress.
            began.Set();
            // Keeps the work running while Dispose is called. If Dispose did not wait, the flag
            // would still be false at the assertion.
            Thread.Sleep(100);
            written = true;
        });
        began.Wait(TestContext.Current.CancellationToken);
        work.Dispose();
        Assert.True(written);
    }
}
