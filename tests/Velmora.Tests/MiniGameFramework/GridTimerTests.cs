/*
 * Runs a GridTimer through ordinary frames, one long frame and time in the background, and checks
 * which of these CurrentTime counts while the timer runs, is paused or is stopped.
 */
namespace Velmora.Tests;

public class GridTimerTests : TestApp
{
    [Fact]
    public void The_timer_of_a_round_includes_frames_that_hang()
    {
        var timer = new Node("Timer").Add<GridTimer>();
        timer.StartTimer();
        Host.StepFor(1);
        Host.RunFrame(4);
        Host.Background(2);
        Host.Step();
        // 1 s of frames, the 4 s frame and 2 s in the background make 7. The tolerance leaves room
        // for the single Step.
        Assert.Equal(7, timer.CurrentTime, 0.05);

        timer.StopTimer();
        Host.RunFrame(4);
        Assert.Equal(7, timer.CurrentTime, 0.05);
    }

    [Fact]
    public void Time_in_the_background_counts_for_a_paused_timer_but_not_for_a_stopped_one()
    {
        var timer = new Node("Timer").Add<GridTimer>();
        timer.StartTimer();
        Host.Step();
        timer.PauseTimer();
        Host.Background(3);
        Assert.Equal(3, timer.CurrentTime, 0.05);
        timer.StopTimer();
        Host.Background(3);
        Assert.Equal(3, timer.CurrentTime, 0.05);
        timer.ResetTimer();
        Host.Background(3);
        Assert.Equal(3, timer.CurrentTime, 0.05);
    }
}
