using System.Diagnostics;
using Engine;
using Microsoft.Data.Sqlite;

namespace Velmora.Play;

[AttributeUsage(AttributeTargets.Method)]
internal sealed class PlayAttribute : Attribute;

/// <summary>What one play needs: a screen, a folder for what is saved, and the programs started on it.</summary>
internal sealed class Table : IDisposable
{
    private const string Alone = "alone";
    private static readonly string Root = FindRoot();

    private readonly string _home = Directory.CreateTempSubdirectory("velmora-home-").FullName;
    private readonly Dictionary<string, Display> _displays = [];
    private Process? _server;
    private string _serverSettings = "";

    public List<Player> Players { get; } = [];

    /// <summary>Everything that the programs save lies below it.</summary>
    public string Home => HomeOf(Alone);

    /// <summary>What each screen shows now, by whose it is.</summary>
    public IEnumerable<(string Person, SkiaSharp.SKBitmap Picture)> Pictures =>
        _displays.Select(display => (display.Key, display.Value.Picture()));

    /// <summary>Starts the game; a second start in one play finds what the first one saved.</summary>
    public Player Game(params string[] arguments) => Start(Alone, "src/Desktop", "VelmoraGame", arguments);

    /// <summary>
    /// Starts the game of one of several people. They meet on one server, and each has a screen and a folder of their own.
    /// </summary>
    public Player GameOf(string person)
    {
        if (_server == null) StartServer();
        return Start(person, "src/Desktop", "VelmoraGame");
    }

    /// <summary>Opens one page of the gallery.</summary>
    public Player Exhibit(string name, params string[] further) => Start(Alone, "tools/Gallery", "Gallery", ["show", name, .. further]);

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

    private Player Start(string person, string project, string program, params string[] arguments)
    {
        var player = new Player(DisplayOf(person), HomeOf(person), Built(project, program), _serverSettings, arguments);
        Players.Add(player);
        return player;
    }

    private void StartServer()
    {
        var data = HomeOf("server");
        _server = Process.Start(
            new ProcessStartInfo(Built("src/Server", "Velmora.Server"), ["--port", "0", "--data", data]) { RedirectStandardOutput = true }
        )!;
        var line = _server.StandardOutput.ReadLine() ?? throw new Disappointment("The server does not start");
        var address = new Uri(line.Split(' ', ',')[2]);
        var key = File.ReadAllText(Path.Combine(data, "server.key")).Trim();
        _serverSettings = Json.Write(new ClientSettings(address.Host, address.Scheme, address.Port, key));
    }

    private string HomeOf(string person) => Directory.CreateDirectory(Path.Combine(_home, person)).FullName;

    private Display DisplayOf(string person)
    {
        if (!_displays.TryGetValue(person, out var display)) _displays[person] = display = new(1280, 1160);
        return display;
    }

    private static string Built(string project, string program) => Path.Combine(Root, project, "bin", "Release", "net10.0", program);

    private static string FindRoot()
    {
        var folder = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(folder, "Velmora.slnx"))) folder = Path.GetDirectoryName(folder)!;
        return folder;
    }

    public void Dispose()
    {
        foreach (var player in Players) player.Dispose();
        if (_server != null)
        {
            _server.Kill();
            _server.WaitForExit();
            _server.Dispose();
        }
        foreach (var display in _displays.Values) display.Dispose();
        Directory.Delete(_home, recursive: true);
    }
}
