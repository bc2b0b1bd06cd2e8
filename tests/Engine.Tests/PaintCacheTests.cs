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
}
