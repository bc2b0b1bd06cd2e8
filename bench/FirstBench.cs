/*
 * Starts one process after another, each of which plays a known game and then opens the game to be
 * measured. With one key Run measures in the current process; with none or several it starts
 * itself again for each game, which leads back to the first case. Play is used for both games, but
 * the result of the first is dropped.
 */
using System.Diagnostics;
using System.Runtime;
using Engine;
using SkiaSharp;

namespace Velmora.Bench;

/// <summary>
/// Measures the first opening of a game after another game was played. Each game runs in its own process and published build, without
/// preloaded code.
/// </summary>
internal static class FirstBench
{
    private const string Known = "reflex";

    /// <param name="only">Keys of the games. Empty for all.</param>
    [Bench("first", "the first opening of every game, or of those given", Published = true)]
    public static void Run(string[] only)
    {
        if (only is [var key])
        {
            Open(key);
            return;
        }
        // The known game is left out of the full list because it is played before each
        // measurement.
        foreach (var game in only.Length > 0 ? only : new MinigameAssetList().Keys.Where(game => game != Known))
        {
            // Waits for each process, so that the games do not compete for the processor.
            using var opening = Process.Start(Environment.ProcessPath!, ["first", game, Published.Here]);
            opening.WaitForExit();
        }
    }

    private static void Open(string key)
    {
        using var surface = SKSurface.Create(new SKImageInfo(WindowDrawing.Width, WindowDrawing.Height));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        // Loads what the games have in common, so the second call shows what the new game adds.
        Play(Known);
        var (frames, methods) = Play(key);
        Console.WriteLine(
            $"{key, -20} {frames.Sum(), 6:N0} ms until it is played, the longest frame {frames.Max(), 5:N0} ms, {methods, 5} methods compiled"
        );

        (List<double> Frames, int Methods) Play(string game)
        {
            var frames = new List<double>();
            // Counts for this thread, and the difference at the end gives the methods compiled
            // during this game alone.
            var compiled = JitInfo.GetCompiledMethodCount(currentThread: true);
            var node = scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!;
            var controller = node.Get<BaseGameController>()!;
            node.On = true;
            frames.Add(VisitBench.Time(() => controller.Run(game)));
            // Gives up after 20 seconds of real time if the game does not start. The pause between
            // frames lies outside the timed action and is not part of the sum.
            for (
                var watch = Stopwatch.StartNew();
                watch.Elapsed.TotalSeconds < 20 && controller.MgController is not { GamePlaying: true };

            )
            {
                frames.Add(VisitBench.Time(() => host.Step()));
                Thread.Sleep(1);
            }
            // Include the first second of play.
            for (var i = 0; i < 60; i++)
                frames.Add(VisitBench.Time(() => host.Step()));
            // Removes the game and runs one more frame before the next one is created.
            node.Destroy();
            host.Step();
            return (frames, (int)(JitInfo.GetCompiledMethodCount(currentThread: true) - compiled));
        }
    }
}
