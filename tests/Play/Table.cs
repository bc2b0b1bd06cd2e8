using Microsoft.Data.Sqlite;

namespace Velmora.Play;

[AttributeUsage(AttributeTargets.Method)]
internal sealed class PlayAttribute : Attribute
{
    /// <summary>
    /// Set this for a play that takes a minute or more. It starts before the others, so that it does not run alone at the end.
    /// </summary>
    public bool Long { get; set; }
}

/// <summary>The environment of one play: a screen, a folder for saved data, and the programs that the play has started.</summary>
internal sealed class Table : IDisposable
{
    private static readonly string Root = FindRoot();

    private Host? _host;

    /// <summary>The temporary folder that contains everything the programs save.</summary>
    public string Home { get; } = Directory.CreateTempSubdirectory("velmora-home-").FullName;

    public Display Display { get; } = new(1280, 1160);
    public List<Player> Players { get; } = [];

    /// <summary>Starts the game. Later starts in the same play continue with the data of the first one.</summary>
    public Player Game(params string[] arguments) => Start("src/Desktop", "VelmoraGame", arguments);

    /// <summary>Starts the server that all games of <see cref="GameOf"/> share.</summary>
    public Host Host() => _host ??= new(Path.Combine(Home, "server"), ProgramOf("src/Server", "Velmora.Server"));

    /// <summary>Starts the game of another player, with its own data, to the right of the open windows.</summary>
    public Player GameOf(string guest)
    {
        var home = Path.Combine(Home, guest);
        Directory.CreateDirectory(Path.Combine(home, "Velmora"));
        File.WriteAllText(Path.Combine(home, "Velmora", "device"), Guest.DeviceOf(guest));
        var left = Players.Count(player => !player.HasEnded) * Player.WindowWidth;
        var player = new Player(Display, home, ProgramOf("src/Desktop", "VelmoraGame"), [], Host().Settings);
        player.Place(left, 0);
        Players.Add(player);
        return player;
    }

    /// <summary>Opens an exhibit of the gallery.</summary>
    public Player Exhibit(string name, params string[] further) => Start("tools/Gallery", "Gallery", ["show", name, .. further]);

    /// <summary>
    /// Changes the database to simulate what a play cannot do, such as passing time or points of other players. Close the game before.
    /// </summary>
    public void Change(string sql)
    {
        var file = Directory.GetFiles(Home, "game.db", SearchOption.AllDirectories).Single();
        using var database = new SqliteConnection($"Data Source={file};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }

    private Player Start(string project, string program, params string[] arguments)
    {
        var player = new Player(Display, Home, ProgramOf(project, program), arguments);
        Players.Add(player);
        return player;
    }

    private static string ProgramOf(string project, string program) => Path.Combine(Root, project, "bin", "Release", "net10.0", program);

    private static string FindRoot()
    {
        var folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Velmora.slnx")))
            folder = Path.GetDirectoryName(folder)!;
        return folder;
    }

    public void Dispose()
    {
        foreach (var player in Players)
            player.Dispose();
        _host?.Dispose();
        Display.Dispose();
        Directory.Delete(Home, recursive: true);
    }
}
