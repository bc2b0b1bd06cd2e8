/*
 * Starts the complete VelmoraApp against a GameServer in the same process and checks that the
 * player survives restarts, reloads and a missing server. InitializeAsync starts the server and
 * points the static NakamaSettings at it, which must happen before Open creates an app. Each test
 * then opens the app and steps the host until the main scene is active. App and server keep their
 * data in separate subfolders of one temporary folder, so either can be restarted with its old
 * data.
 */
using Velmora.Server;

namespace Velmora.Tests;

/// <summary>Tests the whole app without a window, on a real game server that is stopped and started.</summary>
public sealed class WholeAppTests : IAsyncLifetime
{
    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-app-").FullName;
    /// <summary>
    /// The preferences store is static. It is remembered before any app runs and put back at the
    /// end.
    /// </summary>
    private readonly IPreferences _before = VelmoraPrefs.Store;
    private AppHost _host = null!;
    private GameServer? _server;
    private VelmoraApp? _app;
    /// <summary>
    /// Zero at first, which lets the system choose a free port. StartServer stores the chosen one,
    /// so a restarted server has the same address and a running app can find it again.
    /// </summary>
    private int _port;

    public async ValueTask InitializeAsync()
    {
        await StartServer();
        _host = new AppHost();
    }

    public async ValueTask DisposeAsync()
    {
        _app?.Dispose();
        _host.Dispose();
        VelmoraPrefs.Store = _before;
        NakamaSettings.Instance = new();
        if (_server is not null)
            await _server.Stop();
        TestFolder.Delete(_folder);
    }

    [Fact]
    public void A_restart_keeps_the_player_and_reloads_leak_nothing()
    {
        Open();
        Until(InMainScene);
        var player = LocalUser.VelmoraId;
        Assert.NotEqual("-1", player);

        _app!.Dispose();
        Open();
        Until(InMainScene);
        Assert.Equal(player, LocalUser.VelmoraId);

        // Counted once the scene is fully loaded. A listener that is not removed on leaving the
        // scene would raise this number with each reload.
        var listeners = Listeners();
        for (var reload = 0; reload < 5; reload++)
        {
            AppControl.LoadScene(AppControl.Loader);
            _host.Step(2);
            // Makes sure that the old scene has been left. Otherwise the next wait would end at
            // once and test nothing.
            Assert.False(InMainScene());
            Until(InMainScene);
            Assert.Equal(player, LocalUser.VelmoraId);
            Assert.Equal(listeners, Listeners());
        }
    }

    [Fact]
    public void A_start_without_a_server_continues_as_the_same_player_later()
    {
        Open();
        Until(InMainScene);
        var player = LocalUser.VelmoraId;
        _app!.Dispose();
        Wait(_server!.Stop());
        _server = null;

        Open();
        _host.StepFor(8);
        Assert.False(InMainScene());
        // The app stays open and is not told about the server. It has to find it by its own
        // retries.
        Wait(StartServer());
        Until(InMainScene);
        Assert.Equal(player, LocalUser.VelmoraId);
    }

    [Fact]
    public void Secrets_are_never_written_to_logs_or_files()
    {
        using var log = new LogLines();
        Open();
        Until(InMainScene);
        _app!.Dispose();

        var folder = Path.Combine(_folder, "app");
        var secrets = new FileSecrets(folder);
        string[] hidden = [secrets.Get("nakama.authToken")!, secrets.Get("nakama.refreshToken")!, _server!.ServerKey];
        // A very short secret could occur in other text by chance and would make the search below
        // meaningless.
        Assert.All(hidden, secret => Assert.True(secret.Length > 8));
        var written = Directory.GetFiles(folder, "*", SearchOption.AllDirectories).Select(File.ReadAllText).Concat(log.All).ToList();
        // Proves that the search covers real request logs, because an empty log would pass the
        // next check as well.
        Assert.Contains(written, text => text.Contains("AccountDetailsRequest"));
        Assert.DoesNotContain(written, text => hidden.Any(text.Contains));
    }

    private async Task StartServer()
    {
        _server = await GameServer.Start(new ServerOptions { DataFolder = Path.Combine(_folder, "server"), Port = _port });
        _port = _server.Address.Port;
        NakamaSettings.Instance = new()
        {
            useCustomClientSettings = true,
            customClientSettings = new("127.0.0.1", "http", _port, _server.ServerKey),
        };
    }

    private void Open()
    {
        // Uses the same folder each time, so a second app finds the stored session of the first.
        _app = new VelmoraApp(new AppFolders(Path.Combine(_folder, "app")));
        _app.LoadLoader();
        _host.Step(2);
    }

    private static bool InMainScene() => App.Scenes.Active.Name == "Main";

    /// <summary>
    /// Adds up the listeners of four static delegates, which outlive scenes and apps. A delegate
    /// without listeners is null and counts as 0.
    /// </summary>
    private static int Listeners() =>
        (NakamaService.NakamaAuthenticated?.GetInvocationList().Length ?? 0)
        + (ScriptMessage_WalletUpdate.Listener?.GetInvocationList().Length ?? 0)
        + (ScriptMessage_PlayerMinigameInfoUpdate.Listener?.GetInvocationList().Length ?? 0)
        + (ScriptMessage_MinigameRecord.Listener?.GetInvocationList().Length ?? 0);

    private void Wait(Task task) => Until(() => task.IsCompleted);

    private void Until(Func<bool> condition) => Assert.True(_host.StepWhileWaiting(condition));
}
