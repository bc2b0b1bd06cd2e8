using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Engine.Tests;

public sealed class PaintCacheTests
{
    [Fact]
    public void A_painting_that_comes_when_its_app_has_ended_leaves_the_next_one_alone()
    {
        var (brush, what) = (new TaskCompletionSource(), new object());
        var image = PaintCache.Paint(10, 10, 0, 1, canvas => canvas.Clear(SKColors.Red));
        Task late;
        using (new AppHost())
            late = PaintSlowly();
        using var next = new AppHost();
        brush.SetResult();
        Assert.True(next.StepWhileWaiting(() => late.IsCompletedSuccessfully));
        Assert.Null(PaintCache.Find(what, 10, 10, 0, 1));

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

        host.StepFor(2);
        Assert.False(PaintCache.IsNearlyFull);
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
