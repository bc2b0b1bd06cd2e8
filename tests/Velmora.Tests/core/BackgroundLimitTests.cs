namespace Velmora.Tests;

public sealed class BackgroundLimitTests : StageTests
{
    [Fact]
    public void A_long_stay_in_the_background_starts_the_app_again()
    {
        var heard = new List<string>();
        Signals.Subscribe<ZingwellPauseSignal>(pause => heard.Add(pause.paused ? "asleep" : "awake"));
        Signals.Subscribe<ZingwellReloadSignal>(() => heard.Add("reload"));
        Main.Add<BackgroundLimit>(new Node("main"));
        Host.Step();

        Host.Background(900);
        Assert.Equal(0, Server.Disconnects);
        Host.Background(900.5);
        Assert.Equal(["asleep", "awake", "asleep", "reload"], heard);
        Assert.Equal(1, Server.Disconnects);
        Prefs.Set("maxBackgroundSeconds", 60);
        Host.Background(120);
        Assert.Equal(2, Server.Disconnects);
    }

    /// <summary>The turn of a duel would be given up, and the entry fee of a cup lost.</summary>
    [Fact]
    public void A_round_is_ended_and_its_result_seen_before_the_restart()
    {
        Main.Add<BackgroundLimit>(new Node("main"));
        Screens.SetRootPanelGeneric<SoloModeGameController>(animate: false);
        Host.StepFor(0.5);
        Host.Background(2000);
        Host.StepFor(0.5);
        Screens.SwapGeneric<GameDetailsPanel>();
        Host.StepFor(5);
        Assert.Equal(0, Server.Disconnects);
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(0.5);
        Assert.Equal(1, Server.Disconnects);
    }

    /// <summary>The computer sleeps with the game open, or its clock is put right: no frame knows of the time between.</summary>
    [Theory]
    [InlineData(14, 0)]
    [InlineData(-14, 0)]
    [InlineData(16, 1)]
    [InlineData(-365 * 24 * 60, 1)]
    public void A_long_jump_of_the_clock_does_so_too_but_in_no_round(int minutes, int starts)
    {
        Main.Add<BackgroundLimit>(new Node("main"));
        Screens.SetRootPanelGeneric<SoloModeGameController>(animate: false);
        Host.StepFor(0.5);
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
