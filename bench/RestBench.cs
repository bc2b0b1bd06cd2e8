using Engine;
using SkiaSharp;
using Velmora.Gallery;

namespace Velmora.Bench;

/// <summary>
/// Measures how much work a screen causes while the player only looks at it. Draws like the window: only the part that has changed.
/// </summary>
internal static class RestBench
{
    private const int Frames = 1200;

    /// <param name="only">
    /// Names of exhibits, or the beginnings of names. Empty for the screens on which players spend the most time.
    /// </param>
    [Bench("rest", "the work of resting screens, or of the exhibits whose names begin with an argument")]
    public static void Run(string[] only)
    {
        if (only.Length == 0)
            only = ["home/duels", "discovery/home", "lab/page", "boards/", "chat/talk", "economy/store", "lab/home", "duels/your-turn"];
        using var surface = SKSurface.Create(new SKImageInfo(WindowDrawing.Width, WindowDrawing.Height));
        foreach (var entry in Exhibits.All.Values.Where(entry => only.Any(name => entry.Name.StartsWith(name, StringComparison.Ordinal))))
        {
            using var host = new AppHost();
            var (watch, drawn, points) = (new ScreenWatch(), 0, 0.0);
            host.Draw += () =>
            {
                var changes = watch.Draw(surface);
                drawn += changes.IsEmpty ? 0 : 1;
                points += (double)changes.Width * changes.Height;
            };
            var screen = new Node("Screen");
            screen.Box.Size = new(Look.Width, Look.Height);
            entry.Build(screen.Fill("Page"));
            host.StepWhileWaiting(() => false, 1);
            host.StepFor(entry.After + 6);
            (drawn, points) = (0, 0);
            var garbage = GC.GetAllocatedBytesForCurrentThread();
            var work = VisitBench.Time(() => host.Step(Frames));
            garbage = GC.GetAllocatedBytesForCurrentThread() - garbage;
            const double minute = 3600.0 / Frames;
            Console.WriteLine(
                $"{entry.Name, -34} {work / 1000 * minute, 5:N1} s of a processor and {garbage / 1e6 * minute, 5:N1} MB of garbage a minute, "
                    + $"{100.0 * drawn / Frames, 3:N0}% of the frames drawn, "
                    + $"{100 * points / Math.Max(1, drawn) / WindowDrawing.Width / WindowDrawing.Height, 3:N0}% of the screen each"
            );
        }
    }
}
