using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Engine.Tests;

public sealed class PaintCacheTests
{
    [Fact]
    public void A_bitmap_that_arrives_after_its_app_ended_is_not_cached()
    {
        var (brush, what) = (new TaskCompletionSource(), new object());
        var image = PaintCache.Paint(10, 10, 0, 1, canvas => canvas.Clear(SKColors.Red));
        Task late;
        using (new AppHost())
            late = PaintSlowly();
        brush.SetResult();
        Assert.True(late.Wait(TimeSpan.FromSeconds(60)));
        Assert.Null(PaintCache.Find(what, 10, 10, 0, 1));

        using var next = new AppHost();
        PaintCache.Keep(what, 10, 10, 0, 1, image);
        Assert.NotNull(PaintCache.Find(what, 10, 10, 0, 1));

        async Task PaintSlowly()
        {
            await brush.Task;
            PaintCache.Keep(what, 10, 10, 0, 1, image);
        }
    }

    [Fact]
    public void Old_bitmaps_are_removed_while_the_player_rests()
    {
        using var host = new AppHost();
        host.Pointers.PressAt(0, default);
        host.Step();
        for (var i = 0; !PaintCache.IsNearlyFull; i++)
            PaintCache.Get(i, 1024, 1024, 0, 1, static canvas => canvas.Clear(SKColors.Red));
        host.StepFor(5);
        Assert.True(PaintCache.IsNearlyFull);

        host.Pointers.ReleaseAt(0, default);
        host.StepFor(1);
        Assert.True(PaintCache.IsNearlyFull);

        // Bitmaps that an earlier test has ordered may still be painted on other threads.
        Assert.True(host.StepWhileWaiting(() => !PaintCache.IsNearlyFull));
    }

    /// <summary>
    /// Other threads may be busy with hundreds of pictures of a player's level. Waiting for them took over a second when a game
    /// opened.
    /// </summary>
    [Fact]
    public void A_frame_does_not_wait_for_busy_threads()
    {
        using var free = new ManualResetEventSlim();
        Task[] busy = [];
        var painted = false;
        // Runs on its own thread, as in a window. A thread of the pool would start the tasks itself while it waits for them.
        var frame = new Thread(() =>
        {
            using var host = new AppHost();
            busy = [.. Enumerable.Range(0, 300).Select(_ => Task.Run(free.Wait))];
            PaintCache.TakeOrders(all: true);
            PaintCache.Order(free, 10, 10, 0, 1, static canvas => canvas.Clear(SKColors.Red));
            PaintCache.Deliver();
            painted = PaintCache.Find(free, 10, 10, 0, 1) != null;
        });
        frame.Start();
        var waited = !frame.Join(TimeSpan.FromSeconds(15));
        free.Set();
        frame.Join();
        Task.WaitAll(busy);
        Assert.Equal((false, true), (waited, painted));
    }

    /// <summary>In such a level of a player, each frame painted everything again, which took gigabytes and many seconds.</summary>
    [Fact]
    public void Too_many_large_things_are_painted_once_and_the_last_at_low_resolution()
    {
        using var host = new AppHost();
        using var screen = new SKBitmap((int)Renderer.Width, (int)Renderer.Height);
        using var canvas = new SKCanvas(screen);
        host.Draw += () => Renderer.Draw(canvas, 1);
        var looks = Enumerable.Range(0, 200).Select(i => new BoxStyle { Fill = "#FF0000", Corner = i }).ToList();
        foreach (var look in looks)
        {
            var thing = new Node("Thing");
            thing.Box.Size = new(700, 1000);
            thing.Add<Box>().Style = look;
        }
        host.Step(3);
        var (first, last) = (Painted(looks[0], 1), Painted(looks[^1], 1 / 16f));
        host.Step(5);
        Assert.InRange(PaintCache.Bytes, 1, 128 << 20);
        Assert.NotNull(first);
        Assert.NotNull(last);
        Assert.Equal((first, last), (Painted(looks[0], 1), Painted(looks[^1], 1 / 16f)));

        CachedBitmap? Painted(BoxStyle look, float scale) => PaintCache.Find(look, 700, 1000, 0, scale);
    }

    /// <summary>Otherwise memory would grow with every page that was ever open.</summary>
    [Theory, InlineData(0), InlineData(30)]
    public void A_hidden_page_releases_its_bitmap_and_repaints_it_when_shown(float angle)
    {
        using var host = new AppHost();
        using var screen = new SKBitmap(100, 100);
        using var canvas = new SKCanvas(screen);
        var scale = 100 / Renderer.Width;
        host.Draw += () => Renderer.Draw(canvas, scale);
        var page = new Node("Page") { Angle = angle };
        page.Box.Size = new(Renderer.Width, Renderer.Height);
        var look = new BoxStyle { Fill = "#FF0000" };
        page.Add<Box>().Style = look;
        host.Step(20);
        Assert.Equal(SKColors.Red, screen.GetPixel(50, 50));

        page.On = false;
        var picture = Picture();
        for (var i = 0; i < 50; i++)
        {
            PaintCache.Get((look, i), 1024, 1024, 0, 1, static canvas => canvas.Clear(SKColors.Blue));
            host.Step();
        }
        Assert.True(
            host.StepWhileWaiting(() =>
            {
                GC.Collect();
                return !picture.IsAlive;
            })
        );

        canvas.Clear(SKColors.Black);
        page.On = true;
        host.Step();
        Assert.Equal(SKColors.Red, screen.GetPixel(50, 50));

        // In a method of its own, so that no local variable holds the bitmap.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference Picture() => new(PaintCache.Find(look, Renderer.Width, Renderer.Height, 0, scale)!.Use());
    }
}
