using System.Reflection;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;

namespace Velmora.Server;

/// <summary>A running game server: inside the game's own process, or alone.</summary>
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

    /// <summary>What a client must know to sign in here. Never log it.</summary>
    public string ServerKey { get; }

    internal ILoggerFactory Logs => _web.Services.GetRequiredService<ILoggerFactory>();

    public static Task<GameServer> Start(ServerOptions options) => Start(options, TimeProvider.System);

    /// <param name="more">Where features lie besides the server's own.</param>
    public static Task<GameServer> Start(ServerOptions options, TimeProvider clock, params Assembly[] more) =>
        // The caller may be a game's main thread, which has frames to draw and may wait for the end without drawing any.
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
        // Some megabytes, read while all else is made.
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

            // Players whose connection broke without a word are not online for ever.
            web.UseWebSockets(new() { KeepAliveInterval = TimeSpan.FromSeconds(20), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
            // A proxy on this machine says for whom it asks.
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
            // Each connection keeps those of its last request, however long it says nothing more.
            kestrel.Limits.MaxRequestHeadersTotalSize = 8 * 1024;
            // Slow lines have time enough for each of an answer's small parts: the rate only keeps what went quickly from being saved up.
            kestrel.Limits.MinResponseDataRate = new(bytesPerSecond: 1024 * 1024, gracePeriod: Http.Patience);
            // A crowded line may stand still right after a call's first letters.
            kestrel.Limits.MinRequestBodyDataRate = new(bytesPerSecond: 240, gracePeriod: Http.Patience);
        });
        builder.Services.Configure<SocketTransportOptions>(sockets =>
        {
            // What is sent before its turn to be read waits at the sender's. And of tiny things that somebody sends without end only some are
            // understood before it is another one's turn.
            sockets.MaxReadBufferSize = 8 * 1024;
            // A school comes back at once, and whoever finds no room here tries again only seconds later.
            sockets.Backlog = 4096;
            // The system would take megabytes at once, and the next part only when many of them have arrived: on a slow line that looks as
            // if nobody were there.
            sockets.MaxWriteBufferSize = 16 * 1024;
            sockets.CreateBoundListenSocket = address =>
            {
                var socket = SocketTransportOptions.CreateDefaultBoundListenSocket(address);
                socket.SendBufferSize = 64 * 1024;
                return socket;
            };
        });
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(3));
        builder.Services.AddSingleton<IHostLifetime, NoLifetime>();
        builder
            .Logging.AddSimpleConsole(console => (console.SingleLine, console.TimestampFormat) = (true, "yyyy-MM-dd HH:mm:ss "))
            .SetMinimumLevel(LogLevel.Warning)
            // A failed start is thrown at the caller, who says what it means.
            .AddFilter("Microsoft.Extensions.Hosting", LogLevel.None)
            // Whoever hangs up in the middle of a call has it say so each time. What fails in a request is logged as one of the faults.
            .AddFilter("Microsoft.AspNetCore.Server.Kestrel", LogLevel.Critical);

        // What needs a setting or a file. All else is found by its mark.
        builder
            .Services.AddSingleton(options)
            .AddSingleton(clock)
            .AddRequestLimits()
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
        foreach (var assembly in assemblies)
            builder.Services.AddMarked(assembly);
        builder.Services.AddSingleton(_ => records.GetAwaiter().GetResult());
        return builder.Build();
    }

    /// <summary>Leaves the process's signals alone: the usual lifetime would keep Ctrl+C from ending the game.</summary>
    private sealed class NoLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }
}
