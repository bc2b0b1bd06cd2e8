namespace Velmora.Tests;

public class GridTimerTests : TestApp
{
    [Fact]
    public void A_stalled_program_does_not_stop_the_clock_of_a_round()
    {
        var timer = new Node("Timer").Add<GridTimer>();
        timer.StartTimer();
        Host.StepFor(1);
        Host.RunFrame(4);
        Host.Background(2);
        Host.Step();
        Assert.Equal(7, timer.CurrentTime, 0.05);

        timer.StopTimer();
        Host.RunFrame(4);
        Assert.Equal(7, timer.CurrentTime, 0.05);
    }

    [Fact]
    public void Time_away_counts_for_a_paused_clock_but_not_for_one_that_was_stopped()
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
