/*
 * Starts a game server in the background, points the client settings at it once it answers, and
 * stops it at the end. The constructor begins the start, Open waits for it and then starts the
 * game, and Stop comes last. They share the task of the running start, which is null when there is
 * no server to wait for.
 */
using System.Security.Cryptography;
using Engine;
using Velmora.Server;

namespace Velmora.Desktop;

/// <summary>The game server that runs inside the program. Not started when the settings name another server.</summary>
internal sealed class OwnServer
{
    private readonly ServerOptions _options;
    private Task<GameServer>? _running;

    public OwnServer(AppFolders folders)
    {
        // Only this process knows the key. The test launcher needs it to request the experiments.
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
        // Not awaited here; a failure kept in the task comes out in Open.
        _running = GameServer.Start(_options);
    }

    /// <summary>Shows the splash screen until the server answers, then starts the game.</summary>
    public async Task Open(Action startGame)
    {
        if (_running == null)
        {
            startGame();
            return;
        }
        LoaderScreen? splash = null;
        // The next line uses splash, so this relies on Load running the callback before it
        // returns.
        App.Scenes.Load("Splash", () => splash = new Node("Splash").Add<LoaderScreen>());
        splash!.ShowSplash();
        try
        {
            // The address is known only now, and the settings must hold it before the game starts.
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
            // Leaves Stop nothing to wait for if the player quits instead of trying again.
            _running = null;
            splash.ShowClosed(
                e,
                () =>
                {
                    // Must be set before Open, which would otherwise start the game without a
                    // server. The options are the same, so the key in the settings still fits.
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
            // A server that is still starting is awaited first, then stopped.
            await (await running).Stop();
        }
        catch (Exception e)
        {
            Log.Error("The game's own server could not be stopped", e);
        }
    }
}
