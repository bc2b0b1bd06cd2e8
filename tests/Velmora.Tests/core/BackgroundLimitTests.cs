/*
 * Checks when BackgroundLimit restarts the app, which shows as a disconnect from the server and a
 * reload signal. The tests add the component to the main scope, let simulated time pass in the
 * background or move the calendar, and then count the disconnects. Screens decide whether a due
 * restart happens at once or is put off.
 */
namespace Velmora.Tests;

public sealed class BackgroundLimitTests : StageTests
{
    [Fact]
    public void The_app_restarts_after_a_long_time_in_the_background()
    {
        var heard = new List<string>();
        Signals.Subscribe<ZingwellPauseSignal>(pause => heard.Add(pause.paused ? "asleep" : "awake"));
        Signals.Subscribe<ZingwellReloadSignal>(() => heard.Add("reload"));
        Main.Add<BackgroundLimit>(new Node("main"));
        Host.Step();

        Host.Background(900);
        Assert.Equal(0, Server.Disconnects);
        // The limit of 900 seconds is exclusive: exactly 900 only wakes the app, while 900.5 leads
        // to a reload instead of the awake signal.
        Host.Background(900.5);
        Assert.Equal(["asleep", "awake", "asleep", "reload"], heard);
        Assert.Equal(1, Server.Disconnects);
        // The stored value replaces the limit for the component that is already running, so 120
        // seconds are now too long.
        Prefs.Set("maxBackgroundSeconds", 60);
        Host.Background(120);
        Assert.Equal(2, Server.Disconnects);
    }

    /// <summary>A restart would give up the turn of a duel or lose the entry fee of a tournament.</summary>
    [Fact]
    public void A_restart_waits_for_the_end_of_the_round_and_its_result()
    {
        Main.Add<BackgroundLimit>(new Node("main"));
        Screens.SetRootPanelGeneric<SoloModeGameController>(animate: false);
        Host.StepFor(0.5);
        Host.Background(2000);
        Host.StepFor(0.5);
        Screens.SwapGeneric<GameDetailsPanel>();
        Host.StepFor(5);
        Assert.Equal(0, Server.Disconnects);
        // The restart was put off, not forgotten: leaving the result for the selector triggers it
        // without another pause.
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(0.5);
        Assert.Equal(1, Server.Disconnects);
    }

    /// <summary>In sleep mode or when the clock is changed, no frame runs in between.</summary>
    [Theory]
    [InlineData(14, 0)]
    [InlineData(-14, 0)]
    [InlineData(16, 1)]
    [InlineData(-365 * 24 * 60, 1)]
    public void The_app_restarts_after_a_large_clock_change_but_not_during_a_round(int minutes, int starts)
    {
        Main.Add<BackgroundLimit>(new Node("main"));
        Screens.SetRootPanelGeneric<SoloModeGameController>(animate: false);
        Host.StepFor(0.5);
        // Both directions count by their size. The limit is 15 minutes, so 14 either way is
        // ignored, while 16 forward or a year back calls for a restart.
        Host.Clock.SetCalendar(App.Clock.UtcNow.AddMinutes(minutes));
        Host.StepFor(0.5);
        Assert.Equal(0, Server.Disconnects);
        Screens.SwapGeneric<GameDetailsPanel>(animate: false);
        Host.StepFor(0.5);
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(0.5);
        Assert.Equal(starts, Server.Disconnects);
    }
}
