/*
 * Plays a game in preview, browse, deep link and tutorial mode and checks what each mode reports
 * when the player leaves. Each test pushes the controller screen of its mode, calls Run with its
 * callbacks and, if the game exists, waits in Play until it runs. It then goes back or gives up.
 * The outcome is read from _completed, from the rounds that FinishedRoundSignal adds to _finished,
 * and from the requests the server was asked.
 */
namespace Velmora.Tests;

/// <summary>Tests rounds that do not count. Each must close its screen, call its callback and send no score.</summary>
public sealed class PassingRoundTests : StageTests
{
    private const string Game = "knivesout";

    private readonly List<GameRound> _finished = [];
    private int _completed;

    public PassingRoundTests()
    {
        Player.Ready();
        Signals.Subscribe<FinishedRoundSignal>(signal => _finished.Add(signal.round));
        var games = Main.Get<MiniGameManager>();
        // Rounds are started only after the manager is ready, so a failure to start later is due
        // to the mode under test.
        Assert.True(Host.StepWhileWaiting(() => games.initComplete));
    }

    protected override void Bind(Bindings bindings)
    {
        Server.Answer = _ => "{}";
        (Player.iq, Player.basicMinigameStats) = (5, new() { allTime = new() { roundCount = 7 } });
    }

    private void Play(BaseGameController host) => Assert.True(Host.StepWhileWaiting(() => host.MgController is { GamePlaying: true }));

    /// <summary>
    /// Presses the back button and gives the screen a second to close. Besides the screen change,
    /// it checks that the host has let go of its game and that no score was sent.
    /// </summary>
    private void GoBack(BaseGameController host)
    {
        host.View.BackButton.Click.OnPointerClick(null);
        Host.StepFor(1);
        Assert.NotEqual<object?>(host, Screens.CurrentPanel);
        Assert.Null(host.MgController);
        Assert.DoesNotContain(Server.Asked, json => json.Contains("SubmitPracticeEntry"));
    }

    [Fact]
    public void A_preview_uses_its_settings_for_one_round_only()
    {
        // The first pass sets 3 questions and a mod configuration, the second sets nothing. The 13
        // expected then is the count without custom settings, which shows that nothing is left
        // over from the first pass.
        foreach (var questions in (ReadOnlySpan<int>)[3, 13])
        {
            var host = Screens.PushGeneric<PreviewModeGameController>(animate: false);
            // The settings must be in place before Run is called.
            if (questions == 3)
                (host.customConfigJson, host.modConfigJson) = ("""{"questions": 3}""", """{"period": 9.0}""");
            List<MinigameScreenshot>? pictures = null;
            host.Run(Game, taken => pictures = taken);
            Play(host);
            var round = host.MgController!.currentRound!;
            Assert.Equal((questions, MiniGameModes.Preview), (host.MgController.MG_numberOfQuestions, round.mode));
            Assert.Equal(questions == 3, round.modConfigJSON != null);
            Assert.True(((IPreviewScreenshotTaker)host.MgController).ScreenshotsEnabled);
            GoBack(host);
            // The callback must be called even when the player leaves early, here with an empty
            // list. If it stayed null, this check would fail too.
            Assert.Empty(pictures!);
            Assert.True(host.Completed);
        }
        Assert.Equal(2, _finished.Count);
    }

    [Fact]
    public void Browsing_reports_when_the_game_is_loaded_and_when_the_player_gives_up()
    {
        var loaded = 0;
        var host = Screens.PushGeneric<BrowseModeGameController>(animate: false);
        host.Run(Game, () => loaded++, () => _completed++);
        Play(host);
        var view = host.Node.Get<AppGameControllerView>()!;
        Assert.True(view.optionsButton.Node.On);
        view.surrenderButton.Click.OnPointerClick(null);
        Host.StepFor(1);
        // Giving up calls the second callback, but the host does not count as completed.
        Assert.Equal((1, 1, false), (loaded, _completed, host.Completed));
        Assert.True(Assert.Single(_finished).isSurrender);
        Assert.NotEqual<object?>(host, Screens.CurrentPanel);
    }

    [Fact]
    public void Leaving_a_linked_game_early_shows_no_result()
    {
        var host = Screens.PushGeneric<DeepLinkGameController>(animate: false);
        host.Run(Game, () => _completed++);
        Host.StepFor(0.5);
        Play(host);
        GoBack(host);
        // The callback runs so that the caller can go on, but no FinishedRoundSignal is sent.
        Assert.Equal((1, 0), (_completed, _finished.Count));
    }

    [Fact]
    public void A_tutorial_has_no_time_limit_and_can_be_left_without_a_result()
    {
        var host = Screens.PushGeneric<TutorialGameController>(animate: false);
        host.Run(Game, () => _completed++);
        Play(host);
        Assert.IsType<TutorialPopup>(Screens.CurrentPopup);
        // In 20 s with the tutorial open, no question may run out, so the penalty count stays at
        // 0.
        Host.StepFor(20);
        Assert.Equal(0, ((MG_KnivesOut)host.MgController!).penaltyCount);
        Screens.CurrentPopup!.Close(false);
        Host.StepFor(0.5);
        GoBack(host);
        // Unlike a linked game, a tutorial that is left early does not call its callback either.
        Assert.Equal((0, 0), (_completed, _finished.Count));
    }

    [Fact]
    public void An_unknown_game_closes_its_screen()
    {
        var host = Screens.PushGeneric<BrowseModeGameController>(animate: false);
        host.Run("no such game", null, () => _completed++);
        // Nothing is tapped here. The screen has to close by itself within 6 s and call the
        // callback exactly once.
        Host.StepFor(6);
        Assert.Equal(1, _completed);
        Assert.NotEqual<object?>(host, Screens.CurrentPanel);
    }
}
