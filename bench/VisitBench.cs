using System.Diagnostics;
using System.Numerics;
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
            Watch(host, "(start)", 0.5, () => App.Scenes.All<Welcome>().Count > 0 && App.Scenes.All<VelmoraLoader>().Count == 0);
            host.Tap(App.Scenes.All<Welcome>()[0].Node.AllBelow<Toggle>()[1].Node);
            foreach (var name in new[] { "Let's start", Reflex, Back, Reflex, Back, Counting, "Play" })
            {
                var finger = PointerSystem.ToScreen(WaitFor(host, name));
                host.Pointers.PressAt(0, finger);
                host.Step();
                host.Pointers.ReleaseAt(0, finger);
                Watch(host, name, 1.5);
            }
        }
        Task.Run(server.Stop).Wait();
        Directory.Delete(home, recursive: true);
    }

    /// <summary>Where the button is, as soon as it stands still and nothing lies over it.</summary>
    private static Vector2 WaitFor(AppHost host, string name)
    {
        var before = new Vector2(float.NaN);
        bool Ready()
        {
            if (App.Scenes.All<ClickReaction>().FirstOrDefault(button => button.Node.Name == name)?.Node is not { } button) return false;
            var (last, now) = (before, button.ToWorld(button.Box.Area.Center));
            before = now;
            var top = HitTest.Topmost(now);
            while (top != null && top != button) top = top.Parent;
            return now == last && top == button;
        }
        return host.StepWhileWaiting(Ready) ? before : throw new TimeoutException($"The button '{name}' did not come");
    }

    /// <param name="ready">The watch goes on until this holds.</param>
    private static void Watch(AppHost host, string name, double seconds, Func<bool>? ready = null)
    {
        var times = new List<double>();
        for (
            var watch = Stopwatch.StartNew();
            watch.Elapsed.TotalSeconds < seconds || ready?.Invoke() == false;
            Thread.Sleep((int)Math.Max(1, Frame - times[^1]))
        )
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
