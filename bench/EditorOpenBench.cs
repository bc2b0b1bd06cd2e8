using Engine;
using SkiaSharp;
using Velmora.Gallery;

namespace Velmora.Bench;

/// <summary>Measures the first opening of a level editor, from the tap until the level can be edited. Lists the slowest frames.</summary>
internal static class EditorOpenBench
{
    [Bench("edit", "the first and second opening of a level editor, such as: edit bubbleshooter")]
    public static void Run(string[] words)
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var game = words.FirstOrDefault() ?? "brickbreaker";
        // Simulate a player who has used the app for a while and comes from the Game Lab.
        VelmoraApp.ReadyPages([]);
        Thread.Sleep(30_000);
        foreach (var before in (ReadOnlySpan<string>)["lab/home", "lab/create"])
        {
            Exhibits.All[before].Build(new Node("Screen"));
            host.StepWhileWaiting(() => false, 3);
        }
        foreach (var time in new[] { "first", "second" })
        {
            var built = false;
            var frames = new List<(double Work, double Bytes)>();
            var open = EditorExhibits.Ready(new MinigameAssetList().Locations.First(location => location.key == game), _ => built = true);
            host.Step(60);
            Watch(open);
            while (!built)
                Watch(() => host.Step());
            for (var i = 0; i < 30; i++)
                Watch(() => host.Step());
            // The usual time of a frame now. It shows whether other programs slow down the machine.
            var resting = frames.TakeLast(20).Select(frame => frame.Work).Order().ElementAt(10);
            Console.WriteLine($"{game}, {time} time: {frames.Count} frames, a resting one {resting:N1} ms, slowest (within 16 ms)");
            foreach (var (frame, (work, bytes)) in frames.Index().OrderByDescending(one => one.Item.Work).Take(12))
                Console.WriteLine($"  frame {frame, 4}: {work, 6:N1} ms, {bytes / 1024, 8:N0} KB");

            void Watch(Action step)
            {
                var (start, before) = (VisitBench.ThreadTime(), GC.GetAllocatedBytesForCurrentThread());
                step();
                frames.Add((VisitBench.ThreadTime() - start, GC.GetAllocatedBytesForCurrentThread() - before));
                Thread.Sleep(8);
            }
        }
    }
}
