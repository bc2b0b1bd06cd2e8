/*
 * Measures long lists in three parts, each with its own app: a board of local players, a player's
 * duels, and a leaderboard that asks a simulated server for more rows. Scroll moves the view by
 * fixed steps, while Throw swipes with a finger and lets the list coast. Both rely on Times, which
 * the other benchmarks use too and which returns sorted times, so a position in the result is a
 * rank and not a moment.
 */
using Engine;
using SkiaSharp;
using Velmora.Gallery;
using Velmora.Tests;

namespace Velmora.Bench;

/// <summary>Measures a list of 10,000 players on the software renderer: filling, scrolling and resting.</summary>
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
        // Fills the same board with the same players 20 times, so the first filling above is not
        // part of the value.
        Console.WriteLine($"Filling {Rows:N0} rows anew: {Median(20, () => board.Init(players)):N2} ms");

        Scroll(host, board.ScrollRect!, () => board.ListItems!.Count);

        // Lets the list come to rest after scrolling, so that the next 1000 frames show a list
        // that does nothing.
        host.Step(100);
        var before = GC.GetAllocatedBytesForCurrentThread();
        host.Step(1000);
        Console.WriteLine(
            $"Resting list: {(GC.GetAllocatedBytesForCurrentThread() - before) / 1000.0:N0} bytes of garbage a frame (below 1024)"
        );
    }

    /// <summary>Measures a player with hundreds of duels: the home screen and the page with all duels, scrolled by swipes.</summary>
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
        // Opens the page with all duels. The list of cards measured so far is no longer the one to
        // scroll.
        App.Scenes.All<AsyncGamesPanel>().First().OnClick_SeeAll();
        host.Step(60);
        Throw(host, "Duels as rows", Shown().ScrollRect!);

        // Looks for the active list at each call, because the home screen and the page have
        // different ones.
        PingPongRelationshipList Shown() => App.Scenes.All<PingPongRelationshipList>().First(l => l.ActiveAndEnabled);
    }

    private static void Throw(AppHost host, string what, ScrollView view)
    {
        // Repeat the second measurement and use the fastest one, because other programs may have slowed down the others.
        foreach (var (time, throws) in new[] { ("the first time", 1), ("again", 3) })
        {
            // The times are sorted, so the last is the slowest frame of a throw. The throw whose
            // slowest frame is shortest counts.
            var (work, garbage) = Enumerable.Range(0, throws).Select(_ => ThrowToEnd(host, view)).MinBy(t => t.Work[^1]);
            Console.WriteLine(
                $"{what}, {time}: {work[work.Count / 2]:N2} ms a frame, slowest {work[^1].Within(16)}, "
                    + $"{garbage[garbage.Count / 2]:N0} KB of garbage"
            );
        }
    }

    /// <summary>
    /// Swipes from the top until the list is within 1 of its end. The list must be longer than its
    /// view, or no frame is measured and the caller has no slowest time to read.
    /// </summary>
    private static (List<double> Work, List<double> Garbage) ThrowToEnd(AppHost host, ScrollView view)
    {
        var (work, garbage) = (new List<double>(), new List<double>());
        view.Offset = default;
        host.Step(30);
        for (var frame = 0; view.Offset.Y < view.Range.Y - 1; frame++)
        {
            // Swipe for ten frames in every half second.
            var swipe = frame % 30;
            // The finger moves 90 a frame, from -500 in frame 0 to 310 in frame 9. It is lifted in
            // frame 10, and the list coasts until frame 30 begins the next swipe.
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
        // Each list is sorted on its own, so the same index in both does not mean the same frame.
        work.Sort();
        garbage.Sort();
        return (work, garbage);
    }

    /// <summary>
    /// Measures a leaderboard that loads more rows while it scrolls. The frames in which it moves its rows on are the slowest.
    /// </summary>
    private static void RunBoard()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var screens = ScreenStage.Open();
        ScreenStage.Player.Ready();
        // Answers each request with just the rows asked for. Offset 100 and a count of 50 give
        // ranks 101 to 150, and rank 101 has 999,899 XP, so the order by XP matches the rank.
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
        // The last loaded row shows how far the scrolling got. Fewer rows than expected mean that
        // loading did not keep up.
        Console.WriteLine($"Reached place {list.Data![^1].Rank:N0}");
    }

    /// <summary>
    /// Scrolls from the top at three speeds, 600 frames each. The callback for the rows is asked
    /// after each speed, because the number of rows may change.
    /// </summary>
    private static void Scroll(AppHost host, ScrollView view, Func<int> alive, bool grows = false)
    {
        foreach (var (name, speed) in new[] { ("slowly", 12f), ("fast", 90f), ("a screen a frame", 1500f) })
        {
            view.Offset = default;
            host.Step(30);
            var step = speed;
            var times = Times(
                600,
                () =>
                {
                    // A short list is scrolled up and down. A list from the server continues when more rows have loaded.
                    if (!grows && (view.Offset.Y + step > view.Range.Y || view.Offset.Y + step < 0))
                        step = -step;
                    // Stops at the current end. When a growing list has loaded more rows, its
                    // range is larger and the next frame moves on.
                    view.Offset = new(0, MathF.Min(view.Offset.Y + step, view.Range.Y));
                    host.Step();
                }
            );
            // Of 600 sorted times, index 300 is the median and 594 the 99% value.
            Console.WriteLine(
                $"Scrolling {name}: {times[300]:N2} ms a frame, 99% within {times[594]:N2} ms, slowest {times[^1].Within(16)}, "
                    + $"{alive()} rows alive"
            );
        }
    }

    /// <summary>
    /// For an even count this is the upper of the two middle values: of 20 times, the eleventh.
    /// </summary>
    private static double Median(int count, Action action) => Times(count, action)[count / 2];

    /// <summary>Processor times of this thread in milliseconds, sorted from the shortest. Not affected by other programs.</summary>
    internal static List<double> Times(int count, Action action)
    {
        var times = new List<double>(count);
        for (var i = 0; i < count; i++)
        {
            // The action runs once for each time, in order, so it may keep its own counter of
            // frames.
            times.Add(VisitBench.Time(action));
        }
        // Callers read the median and the slowest by index and depend on this order.
        times.Sort();
        return times;
    }
}
