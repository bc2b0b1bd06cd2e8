using Microsoft.Data.Sqlite;

namespace Velmora.Play;

[AttributeUsage(AttributeTargets.Method)]
internal sealed class PlayAttribute : Attribute;

/// <summary>What one play needs: a screen, a folder for what is saved, and the programs started on it.</summary>
internal sealed class Table : IDisposable
{
    private static readonly string Root = FindRoot();

    /// <summary>Everything that the programs save lies below it.</summary>
    public string Home { get; } = Directory.CreateTempSubdirectory("velmora-home-").FullName;

    public Display Display { get; } = new(1280, 1160);
    public List<Player> Players { get; } = [];

    /// <summary>Starts the game; a second start in one play finds what the first one saved.</summary>
    public Player Game(params string[] arguments) => Start("src/Desktop", "VelmoraGame", arguments);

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
        var player = new Player(Display, Home, Path.Combine(Root, project, "bin", "Release", "net10.0", program), arguments);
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
    }
}
