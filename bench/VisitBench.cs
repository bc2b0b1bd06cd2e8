using System.Diagnostics;
using Engine;
using SkiaSharp;
using Velmora.Server;

namespace Velmora.Bench;

/// <summary>
/// A new player's way through the whole game, server included: the longest frame after each tap, the first time and again.
/// </summary>
internal static class VisitBench
{
    private const string Reflex = "prev_avail_0_reflex_BT", Counting = "prev_avail_0_counting_BT", Back = "NavigateBefore";
    private const double Frame = 1000 / 60.0;

    public static void Run()
    {
        var home = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var server = Task.Run(() => GameServer.Start(new() { DataFolder = Path.Combine(home, "server") })).GetAwaiter().GetResult();
        NakamaSettings.Instance = new()
        {
            useCustomClientSettings = true,
            customClientSettings = new(server.Address.Host, server.Address.Scheme, server.Address.Port, server.ServerKey),
        };
        using (var game = new VelmoraApp(new AppFolders(home)))
        {
            VelmoraApp.ReadAhead();
            game.LoadLoader();
            Watch(host, "(start)", 3);
            host.Tap(App.Scenes.All<Welcome>()[0].Node.AllBelow<Toggle>()[1].Node);
            foreach (var name in new[] { "Let's start", Reflex, Back, Reflex, Back, Counting, "Play" })
            {
                var button = App.Scenes.All<ClickReaction>().First(button => button.Node.Name == name).Node;
                var finger = PointerSystem.ToScreen(button.ToWorld(button.Box.Area.Center));
                host.Pointers.PressAt(0, finger);
                host.Step();
                host.Pointers.ReleaseAt(0, finger);
                Watch(host, name, 1.5);
            }
        }
        Task.Run(server.Stop).Wait();
        Directory.Delete(home, recursive: true);
    }

    private static void Watch(AppHost host, string name, double seconds)
    {
        var times = new List<double>();
        for (var watch = Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < seconds; Thread.Sleep((int)Math.Max(1, Frame - times[^1])))
        {
            var start = Stopwatch.GetTimestamp();
            host.Step();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        Console.WriteLine(
            $"{name,-26} longest frame {times.Max(),4:N0} ms, {times.Count(time => time > Frame)} of {times.Count} late, "
                + $"median {times.Order().ElementAt(times.Count / 2):N1} ms"
        );
    }
}
