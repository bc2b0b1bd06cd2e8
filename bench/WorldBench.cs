using System.Diagnostics;
using System.Numerics;
using Engine;
using SkiaSharp;
using Velmora.Tests;

namespace Velmora.Bench;

/// <summary>What a game's world costs: the step of many bodies, and the drawing of trails that grow for minutes.</summary>
internal static class WorldBench
{
    private const float Scale = 0.72f;
    private static readonly SKSurface Surface = SKSurface.Create(new SKImageInfo(540, 1109));

    public static void Run()
    {
        Bodies();
        Trails("fading trails", life: 0.4f);
        Trails("tracks that stay", life: 1e6f);
        Bricks();
        Survivor();
        Bubbles();
        Squid();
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
        var random = new Random(1);
        for (var i = 0; i < 1000; i++)
        {
            var box = new Node("Box", world) { Position = new(i % 40 * 100, i / 40 * 100) };
            box.Box.Size = new(50, 50);
            (box.Add<Collider>().Bounce, box.Get<Collider>()!.Friction) = (1, 0);
        }
        for (var i = 0; i < 300; i++)
        {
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
        foreach (var sled in sleds) sled.Add<Trail>().Life = life;
        world.Get<WorldRoot>()!.Camera!.Node.Add<CameraFollow>().Target = sleds[0];
        void Go(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                for (var k = 0; k < sleds.Length; k++)
                {
                    var time = (float)App.Clock.Time;
                    sleds[k].Position = new Vector2(MathF.Sin(time * (1 + k * 0.3f)) * 300, time * -700 - k * 100);
                }
                host.Step();
            }
        }
        Go(120);
        var first = Time(() => Go(120)) / 120;
        Go(3600);
        Console.WriteLine($"{name}: {first:0.00} ms a frame after 2 s, {Time(() => Go(120)) / 120:0.00} ms after a minute");
    }

    /// <summary>A round of a game, drawn.</summary>
    private static T Play<T>(AppHost host, Scope scope, string key, string config) where T : class, IMiniGameController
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
        scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!.ApplyTheme(new() { config = config });
        var round = node.Get<BaseGameController>()!;
        round.Run(key);
        host.StepWhileWaiting(() => round.MgController is { GamePlaying: true }, 30);
        return (T)round.MgController!;
    }

    /// <summary>A brick breaker with more of everything than a level can hold.</summary>
    private static void Bricks()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var rows = Enumerable.Range(0, 24).Select(row => row % 4 == 1 ? "cgAAmcgAAmcgm" : row % 2 == 0 ? "cgmcgmcgmcgmc" : "gmcgmcgmcgmcg");
        var level = BrickLevel.Read("c = #FF6D63 5\ng = #FFC53D 5\nm = #3BDCC0 4\n" + string.Join('\n', rows));
        var game = Play<MG_brickBreaker>(host, scope, "brickbreaker", Json.Write(level));
        var player = new BrickPlayer(host, game);
        host.Input += () =>
        {
            player.Play();
            player.Storm(balls: 5);
        };
        host.StepUntil(() => game.ActiveBallsCount >= 5);
        Console.WriteLine($"brick breaker, {level.levelAssets.Count} bricks, {game.ActiveBallsCount} balls, lasers: {Frames(host, 600)}");
    }

    /// <summary>The arcade survivor in its worst moment: as many hazards as there may be, and all powers at once.</summary>
    private static void Survivor()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var game = Play<MG_ArcadeSurvivor>(host, scope, "arcadesurvivor", "{}");
        var player = new SurvivorPlayer(host, game);
        var (hazards, shots, frames) = (0, 0, 0);
        host.Input += () =>
        {
            player.Play();
            player.Storm(hazards: 50);
            (hazards, shots, frames) = (hazards + game._hazardManager.Active.Count, shots + game._bulletManager.Flying, frames + 1);
        };
        var times = Frames(host, 600);
        Console.WriteLine($"arcade survivor, {hazards / frames} hazards, {shots / frames} shots, sparks: {times}");
    }

    /// <summary>A wall of 300 bubbles, most of which fall at once.</summary>
    private static void Bubbles()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        // All of them hang on the few in the middle of the top row.
        var rows = Enumerable.Range(0, 31).Select(row => row % 2 == 0 ? "gmsgmsgms" : "gmsgmsgmsg").Prepend("....c.....").Prepend("...cc....");
        var level = BubbleLevel.Read($"c = #FF6D63\ng = #FFC53D\nm = #3BDCC0\ns = #6BDEF9\npowers: 10\n{string.Join('\n', rows)}");
        var game = Play<MG_BubbleShooter>(host, scope, "bubbleshooter", Json.Write(level));
        host.StepUntil(() => game.CanShoot);
        Console.WriteLine($"bubble shooter, {game.PlacedBubbles.Count} bubbles at rest: {Frames(host, 300)}");
        game.AddToBubbleDeletionQueue([.. game.PlacedBubbles.Take(2).Select(entry => entry.Value)], BubbleRemoval.Popped);
        var times = Frames(host, 300);
        Console.WriteLine($"bubble shooter, all but {game.PlacedBubbles.Count} of them falling: {times}");
    }

    /// <summary>A course as full as one can still swim, with walls that move and plants that sway.</summary>
    private static void Squid()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var things = Enumerable.Range(1, 40).Select(i => $"Rings_Gap {i * 400} 0 420 moves\nPuffer {i * 400 + 200} 360 200\nItem_Pearl {i * 400 + 200} -20 100");
        var level = SquidLevel.Read("weight = Medium\nplants = 5\nend = 17000\n" + string.Join('\n', things));
        var game = Play<MG_RereRazov>(host, scope, "rererazov", Json.Write(level));
        var player = new SquidPlayer(host, game);
        host.Input += player.Play;
        Console.WriteLine($"swimming squid, {level.LevelAssets.Count} things: {Frames(host, 600)}, {game.LastCheckpoint} sections swum");
    }

    private static string Frames(AppHost host, int count)
    {
        host.Step(60);
        var times = Enumerable.Range(0, count).Select(_ => Time(() => host.Step())).Order().ToArray();
        return $"{times[count / 2]:0.00} ms a frame, the slowest in twenty {times[count * 95 / 100]:0.00} ms";
    }

    private static double Time(Action action)
    {
        var clock = Stopwatch.StartNew();
        action();
        return clock.Elapsed.TotalMilliseconds;
    }
}
