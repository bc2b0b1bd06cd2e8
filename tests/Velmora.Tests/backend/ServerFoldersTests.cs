namespace Velmora.Tests;

/// <summary>Tests that each server gets a different device id. The operator could otherwise sign in with it on other servers.</summary>
public sealed class ServerFoldersTests : IDisposable
{
    private static readonly ClientSettings Own = new("localhost", "https", 443, ""),
        School = new("play.example.org", "https", 443, "key"),
        Home = new("192.168.1.7", "http", 7350, "home key");

    private readonly string _root = Directory.CreateTempSubdirectory("velmora-test-").FullName;

    public void Dispose() => Directory.Delete(_root, recursive: true);

    private AppFolders At(ClientSettings server) => ServerFolders.Choose(new(_root), server);

    [Fact]
    public void Each_server_gets_a_different_device_id()
    {
        ClientSettings[] servers =
        [
            School,
            Home,
            // A server at the same address, but with another key.
            new("192.168.1.7", "http", 7350, "key"),
            new("his.example.org", "https", 443, "key"),
            new("play.example.org", "https", 8443, "key"),
        ];
        var devices = servers.Select(server => At(server).DeviceId).ToArray();
        Assert.Equal(servers.Length, devices.Distinct().Count());
        Assert.Equal(devices, servers.Select(server => At(server).DeviceId));

        // The same server after its address has changed.
        Assert.Equal(devices[1], At(new("192.168.1.8", "http", 7350, "home key")).DeviceId);
    }

    /// <summary>Tests the update from versions in which all servers shared one folder.</summary>
    [Theory]
    [InlineData(null, true)]
    [InlineData("somebody else", true)]
    [InlineData("somebody else and c125599bc3fc76873fdc3904", false)]
    public void An_update_keeps_the_saves_for_the_server_of_the_last_player(string? onOwnServer, bool wasAtSchool)
    {
        var old = new AppFolders(_root);
        var device = old.DeviceId;
        foreach (var file in new[] { "secrets", "secrets.key", "data/round" })
            File.WriteAllText(Path.Combine(_root, file), file);
        using (var preferences = new Preferences(Path.Combine(_root, "preferences")))
            preferences.Set("LoggedInUserID", "c125599bc3fc76873fdc3904");
        if (onOwnServer != null)
            File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(_root, "server")).FullName, "game.db-wal"), onOwnServer);

        // The first start after the update was interrupted.
        if (wasAtSchool)
        {
            var half = Directory.CreateDirectory(Path.Combine(_root, "servers.new", "play.example.org-443")).FullName;
            Directory.Move(old.Persistent, Path.Combine(half, "data"));
        }

        foreach (var server in new[] { School, Own, School })
        {
            var (folders, hasAll) = (At(server), wasAtSchool == (server == School));
            Assert.Equal(device, folders.DeviceId);
            foreach (var file in new[] { "preferences", "secrets", "secrets.key", "data/round" })
                Assert.Equal(hasAll, File.Exists(Path.Combine(folders.Root, file)));
        }
        Assert.NotEqual(device, At(Home).DeviceId);
    }
}
