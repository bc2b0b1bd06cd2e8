/*
 * Drives the game through simulated taps in one process, with its server and an off-screen
 * surface, and prints memory figures after each round so that growth shows up from line to line.
 * Run first opens and leaves one page repeatedly, then taps at random places. After that it
 * disposes the app, stops the server and plays the minigames directly in scopes of their own. The
 * phases share one host, and its Draw event repaints the changed part of the surface, so drawing
 * costs are included.
 */
using System.Diagnostics;
using System.Numerics;
using Engine;
using SkiaSharp;

namespace Velmora.Bench;

/// <summary>Measures how much memory remains in use after the player has left pages and games.</summary>
internal static class StayBench
{
    /// <summary>
    /// Times counts both the page rounds and the game rounds: 5 rounds of 40 make 200 pages. The
    /// random part makes 20 rounds of 1000 taps, with Escape after every 20th tap, so 50 times a
    /// round.
    /// </summary>
    private const int Times = 5,
        Pages = 40,
        Taps = 1000,
        TapTimes = 20,
        TapsBeforeEscape = 20;

    [Bench("stay", "memory and threads after two hundred pages, thousands of random taps, and rounds of all games", Published = true)]
    public static void Run()
    {
        // Without a PATH, a random tap on a link cannot open a browser.
        Environment.SetEnvironmentVariable("PATH", "");
        // A fresh folder holds the data of both game and server, so the run begins with the
        // welcome screen of a new player.
        var home = Directory.CreateTempSubdirectory("velmora-bench-").FullName;
        using var surface = SKSurface.Create(new SKImageInfo(WindowDrawing.Width, WindowDrawing.Height));
        using var host = new AppHost();
        var watch = new ScreenWatch();
        host.Draw += () => watch.Draw(surface);
        // Serve also points the static NakamaSettings at this server, so it comes before the app
        // is created.
        var server = VisitBench.Serve(home);
        using (var game = new VelmoraApp(new AppFolders(home)))
        {
            game.LoadLoader();
            host.StepWhileWaiting(() => App.Scenes.All<Welcome>().Count > 0 && App.Scenes.All<VelmoraLoader>().Count == 0, 60);
            host.Tap(App.Scenes.All<Welcome>()[0].Node.FindChildren<Toggle>()[1].Node);
            Tap("Let's start");
            // These visits are not counted. What the first visits load is thus already part of the
            // "0 pages" line.
            Visit(5);
            Say("0 pages");
            for (var time = 1; time <= Times; time++)
            {
                Visit(Pages);
                Say($"{time * Pages} pages");
            }
            // Random taps find fewer and fewer new pages, so the memory must stop growing.
            var random = new Random(3);
            var halfway = 0.0;
            for (var time = 1; time <= TapTimes; time++)
            {
                for (var i = 1; i <= Taps; i++)
                {
                    TapAt(new(random.NextSingle() * Renderer.Width, random.NextSingle() * Renderer.Height));
                    // Go back regularly. Otherwise the taps would stay on the first page without an easy way back.
                    if (i % TapsBeforeEscape == 0)
                        host.Press(Key.Escape);
                }
                Say($"{time * Taps} taps");
                // Taken after 10,000 of the 20,000 taps. Like the final reading, it directly
                // follows Say, which has just forced a full collection.
                if (time == TapTimes / 2)
                    halfway = BesidesPaintings();
            }
            Console.WriteLine(
                $"the second half of the taps adds {(BesidesPaintings() - halfway).Within(60, "MB", tolerance: 1.15)} besides paintings"
            );
        }
        Task.Run(server.Stop).Wait();
        App.Scenes.Load("Nothing", static () => { });
        host.Step();
        var games = new MinigameAssetList().Keys.ToList();
        for (var time = 1; time <= Times; time++)
        {
            foreach (var key in games)
                Play(key);
            Say($"{time * games.Count} games");
        }
        // The server's data lies in this folder, so it goes only after the server has stopped.
        Directory.Delete(home, recursive: true);

        void Play(string key)
        {
            var screen = new Node("Screen");
            screen.Box.Size = new(Look.Width, Look.Height);
            using (var scope = new Scope(null, DevSceneInstaller.InstallBindings))
            {
                var node = scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!;
                node.On = true;
                var controller = node.Get<BaseGameController>()!;
                controller.Run(key);
                host.StepWhileWaiting(() => controller.MgController is { GamePlaying: true }, 5);
                host.StepFor(2);
            }
            // The scope has already been disposed here. The two steps run before the next game or
            // measurement.
            screen.Destroy();
            host.Step(2);
        }

        // Each pass ends on the page where it began, so passes can follow one another.
        void Visit(int pages)
        {
            for (var i = 0; i < pages; i++)
            {
                Tap(VisitBench.Reflex);
                Tap("NavigateBefore");
            }
        }

        void Tap(string name) => TapAt(PointerSystem.ToScreen(VisitBench.WaitFor(host, name)));

        // The step between press and release gives the game a frame with the finger down.
        void TapAt(Vector2 finger)
        {
            host.Pointers.PressAt(0, finger);
            host.Step();
            host.Pointers.ReleaseAt(0, finger);
            host.StepFor(0.5);
        }
    }

    // Leaves out the cache of drawn pictures, which has its own limit and changes by tens of megabytes.
    private static double BesidesPaintings() => (Environment.WorkingSet - PaintCache.Bytes) / 1e6;

    /// <summary>
    /// The forced collection comes first, so the figures after it leave out garbage. A new Process
    /// object is needed each time because it caches its values.
    /// </summary>
    private static void Say(string when)
    {
        var objects = GC.GetTotalMemory(forceFullCollection: true);
        using var process = Process.GetCurrentProcess();
        Console.WriteLine(
            $"after {when, 9}: {(process.WorkingSet64 / 1e6).Within(600, "MB", tolerance: 1.15)} in all, {process.Threads.Count} threads, {App.Scenes.All<Component>().Count, 4} components; "
                + $"objects {objects / 1e6, 3:N0} MB (sounds {SoundClip.Bytes / 1e6:N0}) in {GC.GetGCMemoryInfo().TotalCommittedBytes / 1e6:N0}, "
                + $"paintings {PaintCache.Bytes / 1e6, 3:N0}, turning ones {TurningPicture.Bytes / 1e6:N0}, "
                + $"Skia's own {(SKGraphics.GetResourceCacheTotalBytesUsed() + SKGraphics.GetFontCacheUsed()) / 1e6:N0}"
        );
    }
}
