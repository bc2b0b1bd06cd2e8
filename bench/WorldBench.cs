/*
 * Measures how long frames take under heavy load and prints the results. Run first does its own
 * measurements of bodies and trails, then finds the scenes by their attribute and calls them one
 * after another. A scene makes its own AppHost, starts a round with Play, and lets Frames step and
 * time it. A new host replaces the old one, so scenes must not overlap.
 */
using System.Numerics;
using System.Reflection;
using Engine;
using SkiaSharp;
using Velmora.Tests;

namespace Velmora.Bench;

/// <summary>Marks a scene of a game at its busiest moment. Each scene has its own file and is part of the "world" benchmark.</summary>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class BusyWorldAttribute : Attribute;

/// <summary>Measures the physics of many bodies, and the drawing of trails that grow for minutes.</summary>
internal static class WorldBench
{
    private const float Scale = 0.72f;
    private static readonly SKSurface Surface = SKSurface.Create(new SKImageInfo(540, 1109));

    /// <param name="only">Parts of the names of scenes, such as "Slopes". Empty for everything.</param>
    [Bench("world", "physics, trails and the busiest scenes of games, or only the scenes given")]
    public static void Run(string[] only)
    {
        // These have no scene name to match, so any word given leaves them out.
        if (only.Length == 0)
        {
            Bodies();
            Trails("fading trails", life: 0.4f);
            Trails("tracks that stay", life: 1e6f);
        }
        // The flags find static methods that are not public, and each must fit Action: no
        // parameters and no result. Part of a name is enough, so "slo" runs Slopes.
        var scenes = typeof(WorldBench)
            .Assembly.GetTypes()
            .SelectMany(type => type.GetMethods(BindingFlags.Static | BindingFlags.NonPublic))
            .Where(method => method.IsDefined(typeof(BusyWorldAttribute)))
            .Where(method => only.Length == 0 || only.Any(word => method.Name.Contains(word, StringComparison.OrdinalIgnoreCase)));
        foreach (var scene in scenes)
            scene.CreateDelegate<Action>()();
    }

    private static Node World(AppHost host, bool draw)
    {
        if (draw)
        {
            host.Draw += () =>
            {
                Surface.Canvas.Clear();
                Renderer.Draw(Surface.Canvas, Scale);
            };
        }
        var page = new Node("Screen");
        page.Box.Size = new(Look.Width, Look.Height);
        var world = new Node("World", page);
        new Node("Camera", world).Add<Camera>();
        return world;
    }

    private static void Bodies()
    {
        using var host = new AppHost();
        var world = World(host, draw: false);
        // The fixed seed repeats the same places and speeds in every run, so that timings can be
        // compared.
        var random = new Random(1);
        for (var i = 0; i < 1000; i++)
        {
            // A grid of 40 columns and 25 rows, 100 apart: box 41 is at (100, 100).
            var box = new Node("Box", world) { Position = new(i % 40 * 100, i / 40 * 100) };
            box.Box.Size = new(50, 50);
            (box.Add<Collider>().Bounce, box.Get<Collider>()!.Friction) = (1, 0);
        }
        for (var i = 0; i < 300; i++)
        {
            // Half a step off the boxes on both axes, so balls start between them. Two balls may
            // get the same place.
            var ball = new Node("Ball", world) { Position = new(50 + random.Next(39) * 100, 50 + random.Next(24) * 100) };
            ball.Box.Size = new(30, 30);
            var body = ball.Add<Body>();
            (body.Kind, body.Upright) = (BodyKind.Free, true);
            body.Velocity = new(random.Next(-500, 500), random.Next(-500, 500));
            var collider = ball.Add<Collider>();
            (collider.Form, collider.Bounce, collider.Friction) = (ColliderForm.Circle, 1, 0);
        }
        Console.WriteLine($"300 balls and 1000 boxes: {Frames(host, 600)}");
    }

    private static void Trails(string name, float life)
    {
        using var host = new AppHost();
        var world = World(host, draw: true);
        var sleds = Enumerable.Range(0, 5).Select(i => new Node("Sled", world)).ToArray();
        foreach (var sled in sleds)
            sled.Add<Trail>().Life = life;
        world.Get<WorldRoot>()!.Camera!.Node.Add<CameraFollow>().Target = sleds[0];
        void Go(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                for (var k = 0; k < sleds.Length; k++)
                {
                    // The position depends on the frame clock alone, not on the last position: at
                    // 2 s, sled 1 is at y = -1500.
                    var time = (float)App.Clock.Time;
                    sleds[k].Position = new Vector2(MathF.Sin(time * (1 + k * 0.3f)) * 300, time * -700 - k * 100);
                }
                host.Step();
            }
        }
        Go(120);
        var first = VisitBench.Time(() => Go(120)) / 120;
        // One minute at 60 frames a second. Comparing the averages before and after shows whether
        // a frame costs more as the trail ages.
        Go(3600);
        Console.WriteLine($"{name}: {first:0.00} ms a frame after 2 s, {VisitBench.Time(() => Go(120)) / 120:0.00} ms after a minute");
    }

    /// <summary>Starts a round of a game and draws it.</summary>
    internal static T Play<T>(AppHost host, Scope scope, string key, string config)
        where T : class, IMiniGameController
    {
        host.Draw += () =>
        {
            Surface.Canvas.Clear();
            Renderer.Draw(Surface.Canvas, Scale);
        };
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        var node = scope.Instantiate(DevSceneInstaller.HostTemplate, screen)!;
        node.On = true;
        // Result blocks the thread that runs the frames, so the details must arrive without the
        // help of a frame. The config is set before Run starts the round.
        scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!.ApplyTheme(new() { config = config });
        var round = node.Get<BaseGameController>()!;
        round.Run(key);
        // Loading takes real time, so frames go on for up to 30 real seconds. The pattern is also
        // false while there is no controller yet.
        host.StepWhileWaiting(() => round.MgController is { GamePlaying: true }, 30);
        return (T)round.MgController!;
    }

    internal static string Frames(AppHost host, int count)
    {
        // Warm-up frames, which are not measured.
        host.Step(60);
        var times = new double[count];
        Action step = () => host.Step();
        var garbage = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < count; i++)
        {
            times[i] = VisitBench.Time(step);
        }
        // Read before the sorting and formatting, whose allocations would otherwise count. Covers
        // this thread only.
        garbage = GC.GetAllocatedBytesForCurrentThread() - garbage;
        Array.Sort(times);
        // Of 600 sorted times these are entries 300 and 570; 30 frames are at or after the latter.
        // The count must be above zero.
        return $"{times[count / 2]:0.00} ms a frame, the slowest in twenty {times[count * 95 / 100]:0.00} ms, "
            + $"{garbage / count:N0} bytes of garbage a frame";
    }
}
