using System.Text;
using Microsoft.AspNetCore.Server.Kestrel.Core;

namespace Velmora.Server;

/// <summary>A running game server: inside the game's own process, or alone.</summary>
public sealed class GameServer
{
    private readonly WebApplication _web;
    private readonly Database _database;
    private readonly Sockets _sockets;

    private GameServer(WebApplication web, Database database, Sockets sockets, string serverKey)
    {
        _web = web;
        _database = database;
        _sockets = sockets;
        ServerKey = serverKey;
        Address = new Uri(web.Urls.First());
    }

    public Uri Address { get; }

    /// <summary>What a client must know to sign in here. Never log it.</summary>
    public string ServerKey { get; }

    public static Task<GameServer> Start(ServerOptions options) => Start(options, TimeProvider.System);

    internal static Task<GameServer> Start(ServerOptions options, TimeProvider clock) =>
        // The caller may be a game's main thread, which has frames to draw and may wait for the end without drawing any.
        Task.Run(() => Run(options, clock));

    public Task Stop() => Task.Run(async () =>
    {
        _sockets.CloseAll();
        await _web.StopAsync();
        await _web.DisposeAsync();
        _database.Dispose();
    });

    private static async Task<GameServer> Run(ServerOptions options, TimeProvider clock)
    {
        PrivateFiles.CreateFolder(options.DataFolder);
        var web = Web(options);
        string serverKey, tokenKey;
        Database database;
        using (await PrivateFiles.Lock(options.DataFolder))
        {
            serverKey = PrivateFiles.Key(Path.Combine(options.DataFolder, "server.key"));
            tokenKey = PrivateFiles.Key(Path.Combine(options.DataFolder, "token.key"));
            database = Database.Open(Path.Combine(options.DataFolder, "game.db"), options.StartAnewWhenDamaged, web.Logger);
        }
        try
        {
            var sockets = new Sockets(clock);
            var sessions = new Sessions(database, clock, Encoding.UTF8.GetBytes(tokenKey));
            var outbox = new Outbox(options.OutboxFolder ?? Path.Combine(options.DataFolder, "outbox"));
            var accounts = new Accounts(database, sessions, new AppleTokens(options.AppleClientId), outbox, clock);
            var functions = new Functions(database, sockets, clock, web.Logger);
            AddFeatures(functions, accounts, options, sockets);

            // Players whose connection broke without a word are not online for ever.
            web.UseWebSockets(new() { KeepAliveInterval = TimeSpan.FromSeconds(20), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
            web.Run(new Http(options, serverKey, accounts, sessions, functions, sockets, new Images(options, clock)).Handle);
            await web.StartAsync();
            return new(web, database, sockets, serverKey);
        }
        catch
        {
            database.Dispose();
            throw;
        }
    }

    private static WebApplication Web(ServerOptions options)
    {
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().UseUrls($"http://{options.Host}:{options.Port}");
        builder.Services.Configure<KestrelServerOptions>(kestrel => kestrel.Limits.MaxRequestBodySize = Http.LargestRequest);
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(3));
        builder.Services.AddSingleton<IHostLifetime, NoLifetime>();
        builder.Logging.AddSimpleConsole(console => console.SingleLine = true).SetMinimumLevel(LogLevel.Warning)
            // A failed start is thrown at the caller, who says what it means.
            .AddFilter("Microsoft.Extensions.Hosting", LogLevel.None);
        return builder.Build();
    }

    private static void AddFeatures(Functions functions, Accounts accounts, ServerOptions options, Sockets sockets)
    {
        var records = new Records(options.RecordFolder);
        var levels = new Levels(records);
        var wallet = new Wallet(levels);
        var catalogue = new Catalogue(records, wallet);
        var profiles = new Profiles(levels, sockets);
        var rounds = new Rounds(catalogue);

        accounts.AddTo(functions);
        records.AddTo(functions);
        Leagues.AddTo(functions);
        catalogue.AddTo(functions);
        profiles.AddTo(functions);
        new AccountDetails(options, records, profiles).AddTo(functions);
        new Discovery(catalogue).AddTo(functions);
        new Scores(catalogue, rounds, wallet, new Leagues(records)).AddTo(functions);
        rounds.AddTo(functions);
        Competition.AddTo(functions);
    }

    /// <summary>Leaves the process's signals alone: the usual lifetime would keep Ctrl+C from ending the game.</summary>
    private sealed class NoLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }
}
