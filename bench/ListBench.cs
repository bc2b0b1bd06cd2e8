using System.Diagnostics;
using Engine;
using SkiaSharp;
using Velmora.Gallery;
using Velmora.Tests;

namespace Velmora.Bench;

/// <summary>A list of 10,000 players on the software renderer: filled, scrolled and left alone.</summary>
internal static class ListBench
{
    private const int Rows = 10_000, Duels = 400;

    [Bench("lists", "scrolling through 10,000 rows, through hundreds of duels, and down a board that comes from the server")]
    public static void Run()
    {
        RunRows();
        RunDuels();
        RunBoard();
    }

    private static void RunRows()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () =>
        {
            surface.Canvas.Clear();
            Renderer.Draw(surface.Canvas, 0.72f);
        };
        Templates.RegisterAll(typeof(PlayerBoard).Assembly);
        using var scope = new Scope(null, bindings => bindings.Factory<PlayerBoard.PlayerRow.Factory>("Gallery/PlayerRow"));
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        screen.Fill("Page").Ground();
        var board = PlayerBoard.On(screen.Fill("Board"), scope);
        var players = PlayerBoard.Players(Rows).ToList();
        board.Init(players);
        host.Step(60);
        Console.WriteLine($"Filling {Rows:N0} rows anew: {Median(20, () => board.Init(players)):N2} ms");

        Scroll(host, board.ScrollRect!, () => board.ListItems!.Count);

        host.Step(100);
        var before = GC.GetAllocatedBytesForCurrentThread();
        host.Step(1000);
        Console.WriteLine(
            $"Resting list: {(GC.GetAllocatedBytesForCurrentThread() - before) / 1000.0:N0} bytes of garbage a frame (below 1024)"
        );
    }

    /// <summary>The home screen of somebody with hundreds of duels.</summary>
    private static void RunDuels()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        HomeExhibits.Many(Duels);
        PingPongRelationshipList? list;
        while ((list = App.Scenes.All<PingPongRelationshipList>().FirstOrDefault(l => l.Data is { Count: Duels })) == null)
        {
            host.Step();
            Thread.Sleep(1);
        }
        host.Step(120);
        Console.WriteLine($"Filling {Duels} duels anew: {Median(20, list.RefreshList):N2} ms");
        Scroll(host, list.ScrollRect!, () => list.ListItems!.Count);
    }

    /// <summary>The window on the board moves on every 20 rows: those frames are the slow ones.</summary>
    private static void RunBoard()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var screens = ScreenStage.Open();
        ScreenStage.Player.Ready();
        ScreenStage.Server.On<LeaderboardDataRequest>(request => Json.Write(new
        {
            data = Enumerable.Range((int)request.Offset! + 1, (int)request.EntryCount!)
                .Select(rank => new { rank, userId = "p" + rank, userName = "Player " + rank, xpAmount = 1_000_000 - rank }),
        }));
        screens.SetRootPanelGeneric<TopPlayersLeaderboardPanel>(animate: false);
        host.Step(120);
        var list = App.Scenes.All<TopPlayersList>().First();
        Console.WriteLine("A board of 100,000 players:");
        Scroll(host, list.ScrollRect!, () => list.ListItems!.Count);
        Console.WriteLine($"Reached place {list.Data![^1].Rank:N0}");
    }

    private static void Scroll(AppHost host, ScrollView view, Func<int> alive)
    {
        foreach (var (name, speed) in new[] { ("slowly", 12f), ("fast", 90f), ("a screen a frame", 1500f) })
        {
            view.Offset = default;
            host.Step(30);
            var way = speed;
            var times = Times(600, () =>
            {
                // Up and down again in a list that is shorter.
                if (view.Offset.Y + way > view.Range.Y || view.Offset.Y + way < 0) way = -way;
                view.Offset += new System.Numerics.Vector2(0, way);
                host.Step();
            });
            Console.WriteLine(
                $"Scrolling {name}: {times[300]:N2} ms a frame, 99% within {times[594]:N2} ms, slowest {times[^1]:N2} ms "
                    + $"(within 16), {alive()} rows alive"
            );
        }
    }

    private static double Median(int count, Action action) => Times(count, action)[count / 2];

    /// <param name="clock">In milliseconds; the time of day without it.</param>
    internal static List<double> Times(int count, Action action, Func<double>? clock = null)
    {
        clock ??= () => Stopwatch.GetTimestamp() * 1000.0 / Stopwatch.Frequency;
        var times = new List<double>(count);
        for (var i = 0; i < count; i++)
        {
            var start = clock();
            action();
            times.Add(clock() - start);
        }
        times.Sort();
        return times;
    }
}
