using Microsoft.Data.Sqlite;

namespace Velmora.Play;

[AttributeUsage(AttributeTargets.Method)]
internal sealed class PlayAttribute : Attribute
{
    /// <summary>Takes a minute or more: it begins before the others, so that nobody waits for it at the end.</summary>
    public bool Long { get; set; }
}

/// <summary>What one play needs: a screen, a folder for what is saved, and the programs started on it.</summary>
internal sealed class Table : IDisposable
{
    private static readonly string Root = FindRoot();

    private Host? _host;

    /// <summary>Everything that the programs save lies below it.</summary>
    public string Home { get; } = Directory.CreateTempSubdirectory("velmora-home-").FullName;

    public Display Display { get; } = new(1280, 1160);
    public List<Player> Players { get; } = [];

    /// <summary>Starts the game; a second start in one play finds what the first one saved.</summary>
    public Player Game(params string[] arguments) => Start("src/Desktop", "VelmoraGame", arguments);

    /// <summary>Starts a server for everybody; the games of its guests join it.</summary>
    public Host Host() => _host ??= new(Path.Combine(Home, "server"), ProgramOf("src/Server", "Velmora.Server"));

    /// <summary>Starts the game of somebody who has a device of his own, beside the windows that are open.</summary>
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

    /// <summary>Opens one page of the gallery.</summary>
    public Player Exhibit(string name, params string[] further) => Start("tools/Gallery", "Gallery", ["show", name, .. further]);

    /// <summary>What no player can do: time that passes, points that others earn. The game must be closed.</summary>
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
