using System.Security.Cryptography;
using Engine;
using Velmora.Server;

namespace Velmora.Desktop;

/// <summary>The game server inside the program. It stays out of the way when the settings name one elsewhere.</summary>
internal sealed class OwnServer
{
    private readonly ServerOptions _options;
    private Task<GameServer>? _running;

    public OwnServer(AppFolders folders)
    {
        // Known to this process only: the test launcher asks for the experiments with it.
        var httpKey = RandomNumberGenerator.GetHexString(32);
        _options = new()
        {
            DataFolder = Path.Combine(folders.Root, "server"),
            IsPlayersOwn = true,
            HttpKey = httpKey,
        };
        if (NakamaSettings.ClientSettings.serverKey.Length > 0)
            return;
        NakamaSettings.Instance.httpKey = httpKey;
        _running = GameServer.Start(_options);
    }

    /// <summary>Shows the splash until the server answers, then goes on with the game.</summary>
    public async Task Open(Action startGame)
    {
        if (_running == null)
        {
            startGame();
            return;
        }
        LoaderScreen? splash = null;
        App.Scenes.Load("Splash", () => splash = new Node("Splash").Add<LoaderScreen>());
        splash!.ShowSplash();
        try
        {
            var server = await _running;
            (NakamaSettings.Instance.useCustomClientSettings, NakamaSettings.Instance.servesItself) = (true, true);
            NakamaSettings.Instance.customClientSettings = new(
                server.Address.Host,
                server.Address.Scheme,
                server.Address.Port,
                server.ServerKey
            );
            startGame();
        }
        catch (Exception e)
        {
            Log.Error("The game's own server did not start", e);
            _running = null;
            splash.ShowClosed(
                e,
                () =>
                {
                    _running = GameServer.Start(_options);
                    _ = Open(startGame);
                }
            );
        }
    }

    public async Task Stop()
    {
        if (_running is not { } running)
            return;
        try
        {
            await (await running).Stop();
        }
        catch (Exception e)
        {
            Log.Error("The game's own server did not end well", e);
        }
    }
}
