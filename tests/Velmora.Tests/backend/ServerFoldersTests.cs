namespace Velmora.Tests;

/// <summary>The device's own id signs a player in, and whoever runs a server reads it there.</summary>
public sealed class ServerFoldersTests : IDisposable
{
    private static readonly ClientSettings Own = new("localhost", "https", 443, ""),
        School = new("play.example.org", "https", 443, "key"),
        Home = new("192.168.1.7", "http", 7350, "home key");

    private readonly string _root = Directory.CreateTempSubdirectory("velmora-test-").FullName;

    public void Dispose() => Directory.Delete(_root, recursive: true);

    private string DeviceAt(ClientSettings server) => ServerFolders.Choose(new(_root), server).DeviceId;

    [Fact]
    public void Whoever_runs_a_server_learns_nothing_that_signs_its_players_in_at_others()
    {
        var device = DeviceAt(School);
        ClientSettings[] others =
        [
            Home,
            // Its players know a server's key.
            new("192.168.1.7", "http", 7350, "key"),
            new("his.example.org", "https", 443, "key"),
            new("play.example.org", "https", 8443, "key"),
            new("203.0.113.5", "https", 443, "key"),
            new("203.0.113.6", "https", 443, "key"),
        ];
        var there = others.Select(DeviceAt).ToArray();
        Assert.Equal(1 + others.Length, there.Append(device).Distinct().Count());

        Assert.Equal(device, DeviceAt(School));
        Assert.Equal(there, others.Select(DeviceAt));
    }

    [Fact]
    public void Nobody_becomes_a_new_player_at_her_own_server_or_the_one_that_she_knows()
    {
        // From before servers were kept apart.
        var device = new AppFolders(_root).DeviceId;
        Assert.Equal([device, device, device], [DeviceAt(Own), DeviceAt(Home), DeviceAt(Own)]);

        // The router gave it another number.
        Assert.Equal(device, DeviceAt(new("192.168.1.8", "http", 7350, "home key")));

        var atSchool = DeviceAt(School);
        foreach (var damaged in new[] { "", new string('\0', 20) })
        {
            File.WriteAllText(Path.Combine(_root, "first-server"), damaged);
            Assert.Equal((device, atSchool), (DeviceAt(Home), DeviceAt(School)));
        }
    }
}
