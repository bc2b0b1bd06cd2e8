namespace Velmora.Play;

[AttributeUsage(AttributeTargets.Method)]
internal sealed class PlayAttribute : Attribute;

/// <summary>What one play needs: a screen, a folder for what is saved, and the programs started on it.</summary>
internal sealed class Table : IDisposable
{
    private static readonly string Root = FindRoot();

    /// <summary>Everything that the programs save lies below it.</summary>
    public string Home { get; } = Directory.CreateTempSubdirectory("velmora-home-").FullName;

    // Beside the first one: nothing of this is found below that.
    private string FriendHome => Home + "-friend";

    public Display Display { get; } = new(1280, 1160);
    public List<Player> Players { get; } = [];

    /// <summary>Starts the game; a second start in one play finds what the first one saved.</summary>
    public Player Game(params string[] arguments) => Start("src/Desktop", "VelmoraGame", Home, arguments);

    /// <summary>The game of somebody else, on the same server: its own device, the first one's database.</summary>
    public Player Friend()
    {
        var server = Path.Combine(FriendHome, "Velmora", "server");
        if (!Directory.Exists(server))
        {
            Directory.CreateDirectory(Path.GetDirectoryName(server)!);
            Directory.CreateSymbolicLink(server, Path.Combine(Home, "Velmora", "server"));
        }
        return Start("src/Desktop", "VelmoraGame", FriendHome);
    }

    /// <summary>Opens one page of the gallery.</summary>
    public Player Exhibit(string name, params string[] further) => Start("tools/Gallery", "Gallery", Home, ["show", name, .. further]);

    private Player Start(string project, string program, string home, params string[] arguments)
    {
        var player = new Player(Display, home, Path.Combine(Root, project, "bin", "Release", "net10.0", program), arguments);
        Players.Add(player);
        return player;
    }

    private static string FindRoot()
    {
        var folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Velmora.slnx"))) folder = Path.GetDirectoryName(folder)!;
        return folder;
    }

    public void Dispose()
    {
        foreach (var player in Players) player.Dispose();
        Display.Dispose();
        Directory.Delete(Home, recursive: true);
        if (Directory.Exists(FriendHome)) Directory.Delete(FriendHome, recursive: true);
    }
}
