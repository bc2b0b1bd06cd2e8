/*
 * Plays each chosen game in an app of its own and times its frames, with taps at a fixed interval.
 * Start runs the game and is called again after each finished round, so the measurement goes on
 * across rounds. Warm-up frames are played like the others but not recorded. The times are sorted
 * at the end to read the median, the 99% value and the slowest.
 */
using Engine;
using SkiaSharp;

namespace Velmora.Bench;

/// <summary>Measures all minigames on the software renderer, with a player who taps very often.</summary>
internal static class GamesBench
{
    private const float Scale = 0.72f;
    /// <summary>
    /// The frame number starts at -240, and taps fall on multiples of 40: six chances in the
    /// warm-up and 45 in the measured frames.
    /// </summary>
    private const int Frames = 1800,
        Warmup = 240,
        FramesPerTap = 40;

    /// <param name="only">Keys of the games. Empty for all.</param>
    [Bench("games", "a round of every minigame, or of those given", Published = true)]
    public static void Run(string[] only)
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        foreach (var key in only.Length > 0 ? only : new MinigameAssetList().Keys)
        {
            using var host = new AppHost();
            host.Draw += () => Renderer.Draw(surface.Canvas, Scale);
            Play(host, key);
        }
    }

    private static void Play(AppHost host, string key)
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var node = scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!;
        var controller = node.Get<BaseGameController>()!;
        Start();
        // Without the new start, the rest of the frames would show a finished game.
        scope.Signals.Subscribe<FinishedRoundSignal>(() => App.Timers.After(1.5, Start));

        var random = new Random(1);
        var times = new List<double>();
        long garbage = 0;
        for (var frame = -Warmup; frame < Frames; frame++)
        {
            // Taps need a running game with at least one part that reacts to a pointer. Otherwise
            // the frame passes without a tap.
            if (
                frame % FramesPerTap == 0
                && controller.MgController is { GamePlaying: true } game
                && game.Node.FindChildren<Component>().FindAll(part => part is IPointerClick or IPointerDown) is { Count: > 0 } things
            )
            {
                // Calls the chosen part directly, without looking for what lies under a finger.
                // The fixed seed repeats the choices as long as the parts are the same.
                var touched = things[random.Next(things.Count)];
                var pointer = new PointerEvent { RawPressed = touched.Node };
                (touched as IPointerDown)?.OnPointerDown(pointer);
                (touched as IPointerUp)?.OnPointerUp(pointer);
                (touched as IPointerClick)?.OnPointerClick(pointer);
            }
            // Read after the tap, so the time and garbage cover the frame and not the handlers
            // called above.
            var before = GC.GetAllocatedBytesForCurrentThread();
            var work = VisitBench.Time(() => host.Step());
            if (frame < 0)
                continue;
            times.Add(work);
            garbage += GC.GetAllocatedBytesForCurrentThread() - before;
        }
        times.Sort();
        // With 1800 sorted times, the median is at index 900 and the 99% value at 1782.
        Console.WriteLine(
            $"{key, -12} {times[Frames / 2], 6:N2} ms a frame, 99% {times[Frames * 99 / 100], 6:N2} ms, slowest {times[^1].Within(16)}, "
                + $"{garbage / Frames, 7:N0} bytes of garbage a frame"
        );

        void Start()
        {
            node.On = true;
            controller.Run(key);
        }
    }
}
