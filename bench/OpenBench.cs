/*
 * Builds each exhibit twice, each time in a new AppHost, and draws it to an offscreen surface. The
 * first pass also finds the slowest of the 60 frames after the opening; the second lets the screen
 * settle and then averages time and garbage over 100 frames. Both passes add two readings to the
 * same list, and the printed line picks them by index, so their order matters.
 */
using Engine;
using SkiaSharp;
using Velmora.Gallery;

namespace Velmora.Bench;

/// <summary>
/// Measures the frame in which a screen opens, for the first time and with its pictures in the cache, and the frames after it.
/// </summary>
internal static class OpenBench
{
    private const int Frames = 100;

    [Bench("open", "the frame in which a screen appears")]
    public static void Run()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        foreach (var entry in Exhibits.All.Values)
        {
            var times = new List<double>();
            double frame = 0,
                garbage = 0,
                worst = 0;
            for (var i = 0; i < 2; i++)
            {
                using var host = new AppHost();
                host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
                var screen = new Node("Screen");
                screen.Box.Size = new(Look.Width, Look.Height);
                // The start is not reset before the first frame, so the drawing time is a
                // difference: readings of 30 and 42 ms mean 30 to build and 12 to draw.
                var start = VisitBench.ThreadTime();
                entry.Build(screen.Fill("Page"));
                times.Add((VisitBench.ThreadTime() - start));
                host.Step();
                times.Add((VisitBench.ThreadTime() - start));
                if (i == 0)
                {
                    for (var k = 0; k < 60; k++)
                    {
                        start = VisitBench.ThreadTime();
                        host.Step();
                        worst = Math.Max(worst, (VisitBench.ThreadTime() - start));
                    }
                    continue;
                }
                // Runs past the exhibit's own delay first, so that the opening does not count in
                // the averages.
                host.StepFor(entry.After + 4);
                var before = GC.GetAllocatedBytesForCurrentThread();
                start = VisitBench.ThreadTime();
                host.Step(Frames);
                frame = (VisitBench.ThreadTime() - start) / Frames;
                garbage = (double)(GC.GetAllocatedBytesForCurrentThread() - before) / Frames;
            }
            Console.WriteLine(
                $"{entry.Name, -50} build {times[0], 6:N0} + draw {times[1] - times[0], 6:N0} ms, then at most {worst.Within(16)}, "
                    + $"again {times[2], 6:N0} + {times[3] - times[2], 6:N0} ms, later {frame, 5:N1} ms and {garbage, 6:N0} bytes a frame"
            );
        }
    }
}
