/*
 * Tests the flow of a round in MiniGameController with two minimal games: Quiz, which asks
 * questions, and Race, which runs against one timer. Start creates a game and calls
 * InitController, PreloadAssets and Run in that order, then steps the app until play begins. The
 * controller reports to Host, which writes the calls down as short texts in Seen. The tests let
 * simulated time pass, act as the player and compare Seen with the expected order.
 */
namespace Velmora.Tests;

public sealed class MiniGameControllerTests : IDisposable
{
    private readonly AppHost _app = new();
    private readonly Host _host = new();

    public void Dispose() => _app.Dispose();

    private sealed class Host : IMiniGameHost
    {
        /// <summary>
        /// Holds the reported events in order. The animation methods add nothing, so the expected
        /// lists leave them out. A test that starts a second game clears the list first, because
        /// both games share this host.
        /// </summary>
        public readonly List<string> Seen = [];
        public Node Node { get; } = new("Host");
        public bool AllowLoseFocus => false;
        public PointsDisplayManager? PointsManager => null;

        public void StartQuestion(int questionNum) => Seen.Add($"start {questionNum}");

        /// <summary>
        /// An expired time outranks the answer: the text is "late" whatever isCorrect says.
        /// </summary>
        public void CompleteQuestion(int questionNum, bool isCorrect, bool timeExpired) =>
            Seen.Add($"{(timeExpired ? "late" : isCorrect ? "right" : "wrong")} {questionNum}");

        public void Buzz() => Seen.Add("buzz");

        public void ShowHurry(bool late) => Seen.Add(late ? "hurry" : "calm");

        public void ShowTimeIsUp(float height) => Seen.Add("time is up");

        public void AnimateCorrectAnswer() { }

        public void AnimateScoreChanged() { }

        public void AnimateAnswerPointers(IReadOnlyList<Node> positions, bool correctlyAnswered, float size, bool withDelay) { }

        public void HideAnswerPointers() { }

        public void RoundComplete(bool complete) => Seen.Add($"over {complete}");

        public void RoundFailed() => Seen.Add("failed");
    }

    /// <summary>Asks for a number. The correct answer is the index of the question.</summary>
    private sealed class Quiz : MiniGameController<QuestionGameConfig>
    {
        private int _question,
            _answer;
        /// <summary>
        /// While this is null, preloading is complete at once. A test that sets it decides when, or
        /// whether, loading ends.
        /// </summary>
        public TaskCompletionSource? Loading;
        public bool Breaks;
        public override string MgKey => "quiz";

        protected override Task PreloadAssetsRoutine() => Loading?.Task ?? Task.CompletedTask;

        /// <summary>
        /// The exception comes from inside the controller's own flow, as it would from a faulty
        /// game.
        /// </summary>
        protected override void MG_prepareQuestion(int i) => _question = Breaks ? throw new InvalidOperationException("on purpose") : i;

        protected override bool MG_processAnswer() => _answer == _question;

        /// <summary>
        /// Stores the answer and ends the wait, after which the controller gets the verdict from
        /// MG_processAnswer. Answer(7) during question 1 is therefore wrong.
        /// </summary>
        public void Answer(int answer)
        {
            _answer = answer;
            MG_waitForAnswer = false;
        }
    }

    /// <summary>Runs until the test ends it or the time is up.</summary>
    private sealed class Race : MiniGameController<TimerGameConfig>
    {
        /// <summary>
        /// Keeps the end of the round open after the time is up, until the test completes it.
        /// </summary>
        public TaskCompletionSource LastLap = new();
        public override string MgKey => "race";

        protected override Task MG_TimerExpired() => LastLap.Task;

        public void Finish() => _gameIsCompleted = true;

        public void Penalty(int seconds) => totalPenaltySeconds += seconds;
    }

    /// <summary>
    /// Runs setUp before InitController, so that a test can prepare the game before loading begins.
    /// The result of the final wait is not checked, because some tests start a game that is still
    /// loading or fails, and it returns to them without GamePlaying being true.
    /// </summary>
    private (T Game, GameRound Round) Start<T>(string config, MiniGameModes mode = MiniGameModes.Solo, Action<T>? setUp = null)
        where T : Component, IMiniGameController, new()
    {
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var round = new GameRound
        {
            minigameDetails = new MinigameDetails(),
            customConfigJson = config,
            mode = mode,
        };
        var game = scope.Add<T>(new Node("game"));
        setUp?.Invoke(game);
        game.InitController(_host, round, new Node("timer").Add<GridTimer>());
        game.PreloadAssets();
        game.Run();
        _app.StepUntil(() => game.GamePlaying, 1);
        return (game, round);
    }

    [Fact]
    public void Questions_are_scored_by_the_remaining_time()
    {
        var (game, round) = Start<Quiz>("""{"questions":3,"timer":8}""");
        _app.StepFor(4);
        game.Answer(0);
        _app.StepUntil(() => _host.Seen[^1] == "start 1");
        // About 4 of the 8 seconds are left here. The range allows for the length of the frames.
        Assert.InRange(game.ScoreEarned, 545, 551);
        var score = game.ScoreEarned;

        game.Answer(7);
        _app.StepUntil(() => _host.Seen[^1] == "start 2");
        // 8.2 seconds go just past the limit of 8, so question 2 ends without an answer.
        _app.StepFor(8.2);

        Assert.Equal(["start 2", "hurry", "calm", "late 2", "buzz"], _host.Seen[^5..]);
        _app.StepFor(2);
        Assert.Equal(
            ["start 0", "right 0", "start 1", "wrong 1", "buzz", "start 2", "hurry", "calm", "late 2", "buzz", "over True"],
            _host.Seen
        );
        // The wrong and the late answer add no points: the total is still the score of question 0,
        // with 2 penalties and 1 of 3 questions achieved.
        Assert.Equal((score, 2, (1, 3)), (round.userScore, game.penaltyCount, round.achieved));
    }

    [Fact]
    public void A_tutorial_has_no_time_limit()
    {
        var (game, _) = Start<Quiz>("""{"questions":1,"timer":1}""", MiniGameModes.Tutorial);
        _app.StepFor(5);
        // Five seconds are far beyond the timer of 1, yet neither a warning nor an expired
        // question is reported.
        Assert.Equal(["start 0"], _host.Seen);
        game.Answer(0);
        _app.StepFor(2);
        Assert.Equal("over True", _host.Seen[^1]);
    }

    [Fact]
    public void A_closed_game_stops_running()
    {
        var (game, _) = Start<Quiz>("""{"questions":1,"timer":8}""");
        _app.StepUntil(() => _host.Seen[^1] == "hurry");
        game.Answer(0);
        // The answer is given but no frame has run since, so destroying the node must also
        // suppress "right 0" and the end of the round.
        game.Node.Destroy();
        _app.StepFor(2);
        Assert.Equal(["start 0", "hurry"], _host.Seen);
    }

    [Fact]
    public void A_game_without_questions_ends_when_finished_or_when_the_time_is_up()
    {
        var (finished, _) = Start<Race>("""{"timer":5}""");
        finished.Finish();
        _app.StepFor(0.5);
        // The end is reported with a short delay: not yet after 0.5 s, but within 1 s.
        Assert.Empty(_host.Seen);
        _app.StepFor(0.5);
        Assert.Equal(["over True"], _host.Seen);

        _host.Seen.Clear();
        var (late, _) = Start<Race>("""{"timer":5}""");
        late.Penalty(2);
        _app.StepFor(2.9);
        // 5 - 2.9 leaves 2.1, so the 2 penalty seconds are not part of TimeRemaining.
        Assert.InRange(late.TimeRemaining, 2, 2.2f);
        _app.StepFor(4);
        // "over True" is absent because MG_TimerExpired is still waiting for LastLap.
        Assert.Equal(["time is up"], _host.Seen);
        late.LastLap.SetResult();
        _app.StepFor(1.8);
        Assert.Equal("over True", _host.Seen[^1]);
    }

    [Fact]
    public void Time_in_the_background_counts_and_costs_a_penalty()
    {
        var (game, _) = Start<Quiz>("""{"questions":1,"timer":8}""");
        _app.Background(6);
        _app.Step(2);
        Assert.Equal(["start 0", "buzz", "hurry"], _host.Seen);
        // 6 of the 8 seconds passed in the background, which leaves just under 2. The "buzz" is
        // the penalty for leaving.
        Assert.InRange(game.TimeRemaining, 1.9f, 2);
    }

    [Fact]
    public void A_round_starts_only_after_its_assets_are_loaded()
    {
        var loading = new TaskCompletionSource();
        var (game, _) = Start<Quiz>("""{"questions":1}""", setUp: quiz => quiz.Loading = loading);
        Assert.Empty(_host.Seen);
        loading.SetResult();
        _app.StepFor(0.1);
        Assert.Equal(["start 0"], _host.Seen);
        game.MG_abort();
        _app.StepFor(20);
        // After the abort, 20 seconds bring no warning, no expired question and no end of the
        // round.
        Assert.Equal(["start 0"], _host.Seen);
    }

    [Fact]
    public void A_game_that_throws_or_cannot_load_ends_the_round()
    {
        // Start returns while the assets are still loading, and only then does loading fail. The
        // round fails without "start 0".
        Start<Quiz>("""{"questions":1}""", setUp: quiz => quiz.Loading = new TaskCompletionSource())
            .Game.Loading!.SetException(new IOException());
        _app.Step(2);
        Assert.Equal(["failed"], _host.Seen);

        _host.Seen.Clear();
        Start<Quiz>("""{"questions":1}""", setUp: quiz => quiz.Breaks = true);
        // StartQuestion is reported before the question is prepared, so "start 0" precedes the
        // failure here.
        Assert.Equal(["start 0", "failed"], _host.Seen);
    }

    [Fact]
    public void Unplayable_values_are_corrected_and_unknown_options_ignored()
    {
        var round = new GameRound
        {
            minigameDetails = new MinigameDetails(),
            customConfigJson = """{"questions":4,"timer":-3}""",
            modConfigJSON = """{"timer":99,"no":1}""",
        };
        var game = new Scope(null, DevSceneInstaller.InstallBindings).Add<Quiz>(new Node("game"));
        game.InitController(_host, round, new Node("timer").Add<GridTimer>());
        // InitController alone settles these values, without Run. A duration of 1 shows that
        // neither -3 nor 99 gets through, and the unknown option "no" causes no error.
        Assert.Equal((4, 1f), (game.MG_numberOfQuestions, game.MgMaxTimeDuration));
    }
}
