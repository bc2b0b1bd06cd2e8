using System.Diagnostics;
using Engine;
using SkiaSharp;
using Velmora.Gallery;

namespace Velmora.Bench;

/// <summary>How long the frame takes in which a screen appears: the first time, and when its pictures are known.</summary>
internal static class OpenBench
{
    public static void Run()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        foreach (var entry in Exhibits.All.Values)
        {
            var times = new List<double>();
            for (var i = 0; i < 2; i++)
            {
                using var host = new AppHost();
                host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
                var screen = new Node("Screen");
                screen.Box.Size = new(Look.Width, Look.Height);
                var start = Stopwatch.GetTimestamp();
                entry.Build(screen.Fill("Page"));
                times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
                host.Step();
                times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            }
            Console.WriteLine($"{entry.Name,-50} build {times[0],6:N0} + draw {times[1] - times[0],6:N0} ms, again {times[2],6:N0} + {times[3] - times[2],6:N0} ms");
        }
    }
}
