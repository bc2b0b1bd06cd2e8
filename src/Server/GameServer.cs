using System.Reflection;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;

namespace Velmora.Server;

/// <summary>A running game server, in the game's own process or in one of its own.</summary>
public sealed class GameServer
{
    private readonly WebApplication _web;

    private GameServer(WebApplication web)
    {
        _web = web;
        ServerKey = web.Services.GetRequiredService<Keys>().Server;
        Address = new Uri(web.Urls.First());
    }

    public Uri Address { get; }

    /// <summary>The key that clients need to sign in. Never log it.</summary>
    public string ServerKey { get; }

    internal ILoggerFactory Logs => _web.Services.GetRequiredService<ILoggerFactory>();

    public static Task<GameServer> Start(ServerOptions options) => Start(options, TimeProvider.System);

    /// <param name="more">Assemblies with further features.</param>
    public static Task<GameServer> Start(ServerOptions options, TimeProvider clock, params Assembly[] more) =>
        // The caller may be the game's main thread.
        Task.Run(() => Run(options, clock, [typeof(GameServer).Assembly, .. more]));

    public Task Stop() =>
        Task.Run(async () =>
        {
            _web.Services.GetRequiredService<Sockets>().CloseAll();
            await _web.StopAsync();
            await _web.DisposeAsync();
        });

    private static async Task<GameServer> Run(ServerOptions options, TimeProvider clock, Assembly[] assemblies)
    {
        // Several megabytes: read them in the background.
        var records = Task.Run(() => new Records(options));
        PrivateFiles.CreateFolder(options.DataFolder);
        var web = Web(options, clock, assemblies, records);
        try
        {
            using (await PrivateFiles.Lock(options.DataFolder))
            {
                web.Services.GetRequiredService<Keys>();
                web.Services.GetRequiredService<Database>();
                web.Services.GetRequiredService<Images>().Sweep();
            }
            var functions = web.Services.GetRequiredService<Functions>();
            foreach (var feature in web.Services.GetServices<ICalls>())
                feature.AddTo(functions);

            // Notices broken connections: their players are not online.
            web.UseWebSockets(new() { KeepAliveInterval = TimeSpan.FromSeconds(20), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
            // The client's address behind a proxy on this machine.
            web.UseForwardedHeaders(new() { ForwardedHeaders = ForwardedHeaders.XForwardedFor });
            web.UseRateLimiter();
            web.Run(web.Services.GetRequiredService<Http>().Handle);
            await web.StartAsync();
            return new(web);
        }
        catch
        {
            await web.DisposeAsync();
            throw;
        }
    }

    private static WebApplication Web(ServerOptions options, TimeProvider clock, Assembly[] assemblies, Task<Records> records)
    {
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().UseUrls($"http://{options.Host}:{options.Port}");
        builder.Services.Configure<KestrelServerOptions>(kestrel =>
        {
            kestrel.Limits.MaxConcurrentConnections = kestrel.Limits.MaxConcurrentUpgradedConnections = 10_000;
            kestrel.Limits.MaxRequestBodySize = Http.LargestFromStranger;
            // Closes connections that stand still: unfinished requests and unread answers take memory.
            kestrel.Limits.MinRequestBodyDataRate = new(bytesPerSecond: 240, gracePeriod: Http.Patience);
            kestrel.Limits.MinResponseDataRate = new(bytesPerSecond: 10_000, gracePeriod: Http.Patience);
        });
        builder.Services.Configure<SocketTransportOptions>(sockets =>
        {
            // A school of 500 players connects at once.
            sockets.Backlog = 4096;
            // Maximum bytes that are read of a request while it waits.
            sockets.MaxReadBufferSize = 64 * 1024;
            sockets.CreateBoundListenSocket = address =>
            {
                var socket = SocketTransportOptions.CreateDefaultBoundListenSocket(address);
                // The system's own buffer holds megabytes. On a slow connection a ping would wait behind them, and the player seem offline.
                socket.SendBufferSize = 64 * 1024;
                return socket;
            };
        });
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(3));
        builder.Services.AddSingleton<IHostLifetime, NoLifetime>();
        builder
            .Logging.AddSimpleConsole(console => (console.SingleLine, console.TimestampFormat) = (true, "yyyy-MM-dd HH:mm:ss "))
            .SetMinimumLevel(LogLevel.Warning)
            // A failed start is thrown at the caller.
            .AddFilter("Microsoft.Extensions.Hosting", LogLevel.None)
            // Kestrel would log each broken connection. Exceptions in requests are logged by Faults.
            .AddFilter("Microsoft.AspNetCore.Server.Kestrel", LogLevel.Critical);

        // Services that need a setting or a file. All others have the attribute [Service].
        builder
            .Services.AddSingleton(options)
            .AddSingleton(clock)
            .AddSingleton<ILogger>(made => made.GetRequiredService<ILogger<GameServer>>())
            .AddSingleton(_ => new Keys(options))
            .AddSingleton(made =>
                Database.Open(
                    Path.Combine(options.DataFolder, "game.db"),
                    options.IsPlayersOwn,
                    Schema.StepsOf(assemblies),
                    made.GetRequiredService<ILogger>()
                )
            )
            .AddSingleton(_ => new AppleTokens(options.AppleClientId))
            .AddSingleton(typeof(Lazy<>), typeof(Services.Later<>))
            .AddHostedService(made => made.GetRequiredService<Timetable>());
        RateLimits.AddTo(builder.Services);
        foreach (var assembly in assemblies)
            builder.Services.AddMarked(assembly);
        builder.Services.AddSingleton(_ => records.GetAwaiter().GetResult());
        return builder.Build();
    }

    /// <summary>Leaves Ctrl+C to the game: the usual lifetime would catch it, and the game would go on.</summary>
    private sealed class NoLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }
}
