using Engine;
using SkiaSharp;
using Velmora.Gallery;
using Velmora.Tests;

namespace Velmora.Bench;

/// <summary>A list of 10,000 players on the software renderer: filled, scrolled and left alone.</summary>
internal static class ListBench
{
    private const int Rows = 10_000,
        Duels = 400;

    [Bench(
        "lists",
        "scrolling through 10,000 rows, through hundreds of duels, and down a board that comes from the server",
        Published = true
    )]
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

    /// <summary>The home screen of somebody with hundreds of duels, and the page with all of them, thrown by a finger.</summary>
    private static void RunDuels()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        VelmoraApp.ReadyPages([]);
        HomeExhibits.Many(Duels);
        host.StepWhileWaiting(() => false, 6);
        var list = Shown();
        Console.WriteLine($"Filling {Duels} duels anew: {Median(20, list.RefreshList):N2} ms");
        Throw(host, "Duels as cards", list.ScrollRect!);
        App.Scenes.All<AsyncGamesPanel>().First().OnClick_SeeAll();
        host.Step(60);
        Throw(host, "Duels as rows", Shown().ScrollRect!);

        PingPongRelationshipList Shown() => App.Scenes.All<PingPongRelationshipList>().First(l => l.ActiveAndEnabled);
    }

    private static void Throw(AppHost host, string what, ScrollView view)
    {
        // What another program takes from the caches is seen in one throw, what a frame costs in all of them.
        foreach (var (time, throws) in new[] { ("the first time", 1), ("again", 3) })
        {
            var (work, garbage) = Enumerable.Range(0, throws).Select(_ => ThrowToEnd(host, view)).MinBy(t => t.Work[^1]);
            Console.WriteLine(
                $"{what}, {time}: {work[work.Count / 2]:N2} ms a frame, slowest {work[^1].Within(16)}, "
                    + $"{garbage[garbage.Count / 2]:N0} KB of garbage"
            );
        }
    }

    private static (List<double> Work, List<double> Garbage) ThrowToEnd(AppHost host, ScrollView view)
    {
        var (work, garbage) = (new List<double>(), new List<double>());
        view.Offset = default;
        host.Step(30);
        for (var frame = 0; view.Offset.Y < view.Range.Y - 1; frame++)
        {
            // Every half second a swipe of ten frames.
            var swipe = frame % 30;
            var finger = PointerSystem.ToScreen(view.Viewport.ToWorld(new(0, -500 + swipe * 90)));
            if (swipe == 0)
                host.Pointers.PressAt(0, finger);
            else if (swipe < 10)
                host.Pointers.MoveTo(0, finger);
            else if (swipe == 10)
                host.Pointers.ReleaseAt(0, finger);
            var before = GC.GetAllocatedBytesForCurrentThread();
            work.AddRange(Times(1, () => host.Step()));
            garbage.Add((GC.GetAllocatedBytesForCurrentThread() - before) / 1000.0);
        }
        work.Sort();
        garbage.Sort();
        return (work, garbage);
    }

    /// <summary>The window on the board moves on every 20 rows: those frames are the slow ones.</summary>
    private static void RunBoard()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var screens = ScreenStage.Open();
        ScreenStage.Player.Ready();
        ScreenStage.Server.On<LeaderboardDataRequest>(request =>
            Json.Write(
                new
                {
                    data = Enumerable
                        .Range((int)request.Offset! + 1, (int)request.EntryCount!)
                        .Select(rank => new
                        {
                            rank,
                            userId = "p" + rank,
                            userName = "Player " + rank,
                            xpAmount = 1_000_000 - rank,
                        }),
                }
            )
        );
        screens.SetRootPanelGeneric<TopPlayersLeaderboardPanel>(animate: false);
        host.Step(120);
        var list = App.Scenes.All<TopPlayersList>().First();
        Console.WriteLine("A board of 100,000 players:");
        Scroll(host, list.ScrollRect!, () => list.ListItems!.Count, grows: true);
        Console.WriteLine($"Reached place {list.Data![^1].Rank:N0}");
    }

    private static void Scroll(AppHost host, ScrollView view, Func<int> alive, bool grows = false)
    {
        foreach (var (name, speed) in new[] { ("slowly", 12f), ("fast", 90f), ("a screen a frame", 1500f) })
        {
            view.Offset = default;
            host.Step(30);
            var way = speed;
            var times = Times(
                600,
                () =>
                {
                    // Up and down again in a list that is shorter. One from the server goes on when more has come.
                    if (!grows && (view.Offset.Y + way > view.Range.Y || view.Offset.Y + way < 0))
                        way = -way;
                    view.Offset = new(0, MathF.Min(view.Offset.Y + way, view.Range.Y));
                    host.Step();
                }
            );
            Console.WriteLine(
                $"Scrolling {name}: {times[300]:N2} ms a frame, 99% within {times[594]:N2} ms, slowest {times[^1].Within(16)}, "
                    + $"{alive()} rows alive"
            );
        }
    }

    private static double Median(int count, Action action) => Times(count, action)[count / 2];

    /// <summary>
    /// This thread's own work in milliseconds, the least first: other programs on a busy machine do not count.
    /// </summary>
    internal static List<double> Times(int count, Action action)
    {
        var times = new List<double>(count);
        for (var i = 0; i < count; i++)
        {
            times.Add(VisitBench.Time(action));
        }
        times.Sort();
        return times;
    }
}
