using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Engine.Tests;

public sealed class PaintCacheTests
{
    [Fact]
    public void A_painting_that_comes_when_its_app_has_ended_is_not_kept()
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
    public void Room_for_pictures_is_made_while_nobody_taps()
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

        // What an earlier page had ordered may still be painted beside.
        Assert.True(host.StepWhileWaiting(() => !PaintCache.IsNearlyFull));
    }

    /// <summary>They may be reading hundreds of a stranger's pictures, which took a second and more when a game opened.</summary>
    [Fact]
    public void A_frame_does_not_wait_until_other_threads_have_time_to_paint()
    {
        using var free = new ManualResetEventSlim();
        Task[] busy = [];
        var painted = false;
        // As in a window: no thread of the pool, whose own tasks would be begun by waiting for them.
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

    /// <summary>A level of somebody else's: each frame painted everything anew, which took gigabytes and many seconds.</summary>
    [Fact]
    public void More_large_things_than_there_is_room_for_are_painted_once_and_the_last_ones_coarse()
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

    /// <summary>Else memory grows with every page that was ever open.</summary>
    [Theory, InlineData(0), InlineData(30)]
    public void A_page_that_nobody_sees_lets_go_of_its_picture_and_has_it_again_when_it_opens(float angle)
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

        // Apart, so that nothing here holds it.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference Picture() => new(PaintCache.Find(look, Renderer.Width, Renderer.Height, 0, scale)!.Use());
    }
}
