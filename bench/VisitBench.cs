using System.Diagnostics;
using System.Numerics;
using System.Runtime;
using System.Runtime.InteropServices;
using Engine;
using Microsoft.Data.Sqlite;
using SkiaSharp;
using Velmora.Server;

namespace Velmora.Bench;

/// <summary>
/// Measures the slowest frame after each tap on the way through the whole game, including the server. Runs once for a new player and once
/// for an experienced one.
/// </summary>
internal static class VisitBench
{
    internal const string Reflex = "prev_avail_0_reflex_BT",
        Counting = "prev_avail_0_counting_BT",
        Back = "NavigateBefore";
    private const double Frame = 1000 / 60.0;

    [Bench("visit", "every tap of a new player", Published = true)]
    public static void Run()
    {
        var home = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        using var surface = SKSurface.Create(new SKImageInfo(WindowDrawing.Width, WindowDrawing.Height));
        using var host = new AppHost();
        var watch = new ScreenWatch();
        host.Draw += () => watch.Draw(surface);
        var server = Serve(home);
        _ = Sprites.Warm(["logo"]);
        using (var game = new VelmoraApp(new AppFolders(home)))
        {
            game.LoadLoader();
            Watch(host, "(start)", 0.5, () => App.Scenes.All<Welcome>().Count > 0 && App.Scenes.All<VelmoraLoader>().Count == 0);
            // Players need at least this long to read the terms.
            Watch(host, "(the terms)", 2);
            host.Tap(App.Scenes.All<Welcome>()[0].Node.FindChildren<Toggle>()[1].Node);
            Tap(host, "Let's start", Reflex, Back, Reflex, Back, Counting, "Play");
        }
        App.Scenes.Load("Nothing", static () => { });
        host.Step();
        Favour(Path.Combine(home, "server", "game.db"));
        Console.WriteLine("An experienced player:");
        using (var game = new VelmoraApp(new AppFolders(home)))
        {
            game.LoadLoader();
            Watch(host, "(home)", 0.5, () => App.Scenes.All<AsyncGamesPanel>().Count > 0 && App.Scenes.All<VelmoraLoader>().Count == 0);
            Watch(host, "(the day's reward)", 1, () => App.Scenes.All<DailyRewardsPopup>().Count > 0);
            Tap(host, "Claim", "Friends", "Store", "Duels", "Games", Reflex, "Play", "Play");
            // Let the round run out without answers. Game time passes faster than real time here.
            host.StepUntil(() => App.Scenes.All<SoloModeGameController>().Count == 0, 200);
            Watch(host, "(result)", 3);
        }
        Task.Run(server.Stop).Wait();
        Directory.Delete(home, recursive: true);
    }

    /// <summary>Starts a server for the game, with its data in this folder.</summary>
    internal static GameServer Serve(string home)
    {
        var server = Task.Run(() => GameServer.Start(new() { DataFolder = Path.Combine(home, "server") })).GetAwaiter().GetResult();
        NakamaSettings.Instance = new()
        {
            useCustomClientSettings = true,
            customClientSettings = new(server.Address.Host, server.Address.Scheme, server.Address.Port, server.ServerKey),
        };
        return server;
    }

    private static void Tap(AppHost host, params string[] names)
    {
        foreach (var name in names)
        {
            var finger = PointerSystem.ToScreen(WaitFor(host, name));
            host.Pointers.PressAt(0, finger);
            host.Step();
            host.Pointers.ReleaseAt(0, finger);
            Watch(host, name, 1.5);
        }
    }

    /// <summary>Gives the player some rounds and enough experience to change the options of games.</summary>
    internal static void Favour(string file)
    {
        using var database = new SqliteConnection($"Data Source={file};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        command.CommandText = """
            UPDATE player SET xp = 150, name = 'Mei';
            INSERT OR REPLACE INTO player_game (player, game, tutorial_seen, played) SELECT id, 'reflex', 1, 1 FROM player;
            INSERT INTO round_count SELECT id, 'all', 'all', 5 FROM player;
            """;
        command.ExecuteNonQuery();
    }

    /// <summary>The position of the button, as soon as it has stopped moving and nothing covers it.</summary>
    internal static Vector2 WaitFor(AppHost host, string name)
    {
        var before = new Vector2(float.NaN);
        bool Ready()
        {
            if (App.Scenes.All<ClickReaction>().FirstOrDefault(button => button.Node.Name == name)?.Node is not { } button)
                return false;
            var (last, now) = (before, button.ToWorld(button.Box.Area.Center));
            before = now;
            var top = HitTest.Topmost(now);
            while (top != null && top != button)
                top = top.Parent;
            return now == last && top == button;
        }
        return host.StepWhileWaiting(Ready)
            ? before
            : throw new TimeoutException(
                $"The button '{name}' did not come, {HitTest.Topmost(before)?.Path} lies over it; there are "
                    + $"{string.Join(", ", App.Scenes.All<ClickReaction>().Select(button => button.Node.Name))}"
            );
    }

    /// <summary>Processor time of this thread in milliseconds. Not affected by other programs.</summary>
    internal static double ThreadTime()
    {
        if (!OperatingSystem.IsLinux())
            return Stopwatch.GetTimestamp() * 1000.0 / Stopwatch.Frequency;
        _ = clock_gettime(3, out var time);
        return time.Seconds * 1000.0 + time.Nanoseconds / 1e6;
    }

    /// <summary>Processor time of the action in milliseconds.</summary>
    internal static double Time(Action action)
    {
        var start = ThreadTime();
        action();
        return ThreadTime() - start;
    }

    private record struct ClockTime(nint Seconds, nint Nanoseconds);

    [DllImport("libc")]
    private static extern int clock_gettime(int clock, out ClockTime time);

    /// <param name="ready">Continues to measure until this returns true. Null to measure only for the given seconds.</param>
    private static void Watch(AppHost host, string name, double seconds, Func<bool>? ready = null)
    {
        var times = new List<double>();
        var own = new List<(double Time, long Compiled)>();
        for (
            var watch = Stopwatch.StartNew();
            watch.Elapsed.TotalSeconds < seconds || ready?.Invoke() == false;
            Thread.Sleep((int)Math.Max(1, Frame - times[^1]))
        )
        {
            var (start, worked, compiled) = (Stopwatch.GetTimestamp(), ThreadTime(), JitInfo.GetCompiledMethodCount(currentThread: true));
            host.Step();
            own.Add((ThreadTime() - worked, JitInfo.GetCompiledMethodCount(currentThread: true) - compiled));
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        var (longest, methods) = own.Max();
        Console.WriteLine(
            $"{name, -26} most work in a frame {longest.Within(name == "(start)" || name == "(home)" ? 100 : Frame)} ({methods, 3} methods compiled), {own.Count(frame => frame.Time > Frame)} of {own.Count} "
                + $"too long; by the clock {times.Max(), 4:N0} ms, median {times.Order().ElementAt(times.Count / 2):N1} ms"
        );
    }
}
