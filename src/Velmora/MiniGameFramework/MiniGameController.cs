using System.Diagnostics;
using System.Numerics;

namespace Velmora;

/// <summary>
/// Base of every minigame. It runs the round: for a question configuration the whole loop of questions, for others the
/// clock until the game sets <see cref="_gameIsCompleted"/>. A game fills in the hooks that begin with "MG_".
/// </summary>
/// <typeparam name="T">The game's configuration.</typeparam>
public abstract class MiniGameController<T> : Component, IMiniGameController
    where T : BaseGameConfig, new()
{
    /// <summary>What players may change of the configuration.</summary>
    private static readonly Type[] Options = Array.FindAll(
        typeof(T).GetInterfaces(),
        shown => shown.GetInterfaces().Contains(typeof(IGameOptions))
    );

    private const float JudgingPause = 0.1f,
        MaxGrowth = 10;

    /// <summary>A mistake and its solution stand at least that long, on a clock that rests.</summary>
    private const float LessonTime = 0.7f;

    /// <summary>Nobody has seen a question that stands so short: what touches it is the second tap of a double tap.</summary>
    protected const float UnseenTime = 0.2f;

    private const double LongestLoading = 30;

    private const float QuestionHurry = 2,
        RoundHurry = 5,
        MaxHurry = 0.4f;
    private const float StandStill = 0.5f,
        TimeIsUpShown = 1.2f;

    /// <summary>No bulb and no question lies there.</summary>
    private static readonly Vector2 BesideScore = new(237, 415);

    [Inject]
    protected readonly IMiniGameSoundManager _soundManager = null!;

    [Inject]
    protected readonly SignalBus _signalBus = null!;

    [Inject]
    protected readonly ConfigurableMinigameAssetManager _assetManager = null!;

    [Inject]
    protected readonly MG_card.CardFactory _mgCardFactory = null!;

    [Inject]
    protected readonly CardCollectionManager _mgCardCollectionManager = null!;

    [Inject]
    protected readonly TextureManager _mgTextureManager = null!;

    /// <summary>Shapes the puzzle, and nothing else may draw from it: both players of a duel get the same sequence.</summary>
    [Inject]
    protected readonly ISeededRandom MG_Random = null!;

    private int _trueScore;
    private bool _isInitialized;
    private bool _gamePaused,
        _hurrying,
        _timeIsUp;
    private int _rightAnswers;

    // The score as the host knows it since all was played.
    private int? _standing;
    private Routine? _mainRunRoutine;

    protected IMiniGameHost MG_gamesController = null!;
    protected GridTimer _gridTimer = null!;

    /// <summary>The round's configuration with the player's changes, every value playable.</summary>
    protected T _gameConfig = null!;

    /// <summary>Splits the numbers inside expressions; from the round's seed too, so that duel players read the same texts.</summary>
    protected readonly ISeededRandom MG_FormRandom = new VelmoraRandom();

    /// <summary>For movement and decoration.</summary>
    protected readonly ISeededRandom MG_AnimRNG = new VelmoraRandom();

    /// <summary>Seconds between a correct answer and the next question; set it in <see cref="MG_initGame"/>.</summary>
    protected float MgCorrectAnswerDelay;

    protected float MgWrongAnswerDelay;

    /// <summary>Set it in <see cref="MG_initGame"/> to hold the start until it is cleared.</summary>
    protected bool MG_waitForInit;

    /// <summary>Set it in <see cref="MG_prepareQuestion"/> to hold the question until it is cleared.</summary>
    protected bool MG_waitForQuestion;

    /// <summary>Set while an answer is awaited; the game clears it when the player has answered.</summary>
    protected bool MG_waitForAnswer;

    /// <summary>
    /// The right answer is made and is only being shown: the question cannot run out any more. Its clock goes on, and the points with it.
    /// </summary>
    protected bool MG_isAnswered;

    /// <summary>The host's flash after a correct answer.</summary>
    protected bool MG_defaultAnimationForCorrectAnswer = true;

    /// <summary>Seconds for what <see cref="MG_rest"/> shows; 0 for a game that has shown an end of its own.</summary>
    protected float MgEndPause = 0.4f;

    /// <summary>
    /// The round ends with this question: its board stays until <see cref="MG_rest"/>, also in games that clear it after each answer.
    /// </summary>
    protected bool MG_isLastQuestion { get; private set; }

    /// <summary>
    /// Points of the last move that come one after the other, by <see cref="MG_land"/>: the round counts with them as soon as it is played.
    /// </summary>
    protected int MG_pointsToCome;

    protected bool MG_playing;

    /// <summary>A game without questions sets it to end the round.</summary>
    protected bool _gameIsCompleted;

    /// <summary>
    /// The points of an answer start here and rise by 90, clear of what has to be read next; without it they rise beside the score.
    /// </summary>
    internal Node? _scoreBubbleTarget;
    private Sequence? _points;

    protected int totalPenaltySeconds;

    public abstract string MgKey { get; }

    public string? MG_tutorialText { get; protected set; }
    public GameRound? currentRound { get; private set; }
    public float TimeRemaining { get; protected set; }
    public bool MG_waitForPreload { get; private set; }
    public int penaltyCount { get; set; }
    public bool GamePlaying => MG_playing;
    public float MgMaxTimeDuration => (_gameConfig as TimerGameConfig)?.timer ?? 0;
    public int MG_numberOfQuestions => (_gameConfig as QuestionGameConfig)?.questions ?? 0;
    public int TimeTakenSeconds => (int)(_gridTimer.CurrentTime + totalPenaltySeconds);

    public virtual int ScoreEarned
    {
        get => _trueScore;
        set
        {
            _trueScore = value;
            MG_gamesController.AnimateScoreChanged();
        }
    }

    /// <summary>How much the player got right, of how much there was; the result of the round says it.</summary>
    protected virtual (int Right, int Of) MG_achieved => (_rightAnswers, MG_numberOfQuestions);

    /// <summary>What that is: "3 of 12 bricks".</summary>
    protected virtual string MG_achievedWhat => "right";

    /// <summary>What a <see cref="GameBoard"/> lies on. It has the colors of the configuration when <see cref="MG_initGame"/> begins.</summary>
    protected BoardGround Ground => Node.Find("Ground")!.Get<BoardGround>()!;

    protected MiniGameModes MgMode => currentRound?.mode ?? MiniGameModes.Solo;
    protected string MG_gameTitle => currentRound?.title ?? "";
    protected PointsDisplayManager? PointsManager => MG_gamesController.PointsManager;

    // ---- what a game fills in

    /// <summary>Once for each controller, before its first round: wire the buttons here.</summary>
    protected virtual void MG_awake() { }

    /// <summary>Every round, with configuration and seed in place. The assets may not be there yet.</summary>
    protected virtual void MG_initGame() { }

    /// <summary>Runs before the clock starts.</summary>
    protected virtual IEnumerator<Wait> MG_startGame()
    {
        yield return Wait.Frame;
    }

    /// <summary>Shows question i, from 0.</summary>
    protected virtual void MG_prepareQuestion(int i) { }

    /// <summary>Before each question: what is left of the last answer goes.</summary>
    private protected virtual void ForgetAnswer() { }

    /// <summary>Judges the answer and shows the verdict. Also called when the time ran out; the result is ignored then.</summary>
    protected virtual bool MG_processAnswer() => true;

    /// <summary>The time of a game without questions is up; the round ends when the task does.</summary>
    protected virtual Task MG_TimerExpired()
    {
        _gameIsCompleted = true;
        return Task.CompletedTask;
    }

    /// <summary>The last seconds of a question or of the round begin, or are over: let something on the board tremble.</summary>
    protected virtual void MG_hurry(bool late) { }

    /// <summary>Where "Time's up" is shown, above the middle of the screen: not over what happens on the board then.</summary>
    protected virtual float MG_signHeight => 35;

    /// <summary>The round is over and the board has stood still for a moment: what lives on it comes to rest, or leaves.</summary>
    /// <param name="timeIsUp">The clock ended it, not the player.</param>
    protected virtual void MG_rest(bool timeIsUp) { }

    /// <summary>Loads what the game shows; play waits for it.</summary>
    protected virtual Task PreloadAssetsRoutine() => Task.CompletedTask;

    // ---- the host's calls

    public void InitController(IMiniGameHost baseGameController, GameRound gameRound, GridTimer gridTimer)
    {
        MG_gamesController = baseGameController;
        currentRound = gameRound;
        _gridTimer = gridTimer;
        _gameConfig = Configuration(gameRound);

        _mainRunRoutine?.Stop();
        _gamePaused = false;
        _gameIsCompleted = _hurrying = _timeIsUp = false;
        totalPenaltySeconds = _rightAnswers = 0;
        penaltyCount = 0;
        _standing = null;
        MG_pointsToCome = 0;
        // The bar stands empty until play begins.
        TimeRemaining = MgMaxTimeDuration;
        MgCorrectAnswerDelay = 0;
        MG_defaultAnimationForCorrectAnswer = true;
        MG_playing = false;

        if (!_isInitialized)
        {
            _isInitialized = true;
            MG_awake();
        }
        MG_waitForInit = false;

        // The seed may hold the present time, so it is read once.
        var seed = gameRound.minigameSeed;
        MG_Random.SetSeed(seed);
        MG_FormRandom.SetSeed(seed + "forms");
        if (_gameConfig is IBackgroundModData { gradient: var colors } && Node.Find("Ground")?.Get<BoardGround>() is { } ground)
            ground.Gradient = colors;
        MG_initGame();
    }

    private static T Configuration(GameRound round)
    {
        var config =
            round.GetMinigameConfig<T>() as T
            ?? round.minigameDetails?.GetGameConfig<T>()
            ?? throw new InvalidOperationException("A round without a game has no configuration");
        // An opponent may have written them: they touch neither points nor time, and a wrong one must not stop the round.
        if (!string.IsNullOrEmpty(round.modConfigJSON) && Options.Length > 0)
            Json.FillWhatFits(round.modConfigJSON, config, Options);
        config.Clamp();
        return config;
    }

    public async void PreloadAssets()
    {
        MG_waitForPreload = true;
        try
        {
            await PreloadAssetsRoutine();
            MG_waitForPreload = false;
        }
        catch (Exception) when (!this.Exists())
        {
            // The player has left, and the host may have begun another round.
        }
        catch (Exception e)
        {
            Log.Error($"The assets of {MgKey} could not be loaded", e);
            MG_gamesController.RoundFailed();
        }
    }

    public void Run()
    {
        Node.On = true;
        _mainRunRoutine = Run(Guarded(Round()));
    }

    public void PlayedOut()
    {
        MG_playing = false;
        var score = ScoreEarned + MG_pointsToCome;
        if (_standing == score)
            return;
        _standing = score;
        MG_gamesController.ScoreStands(score);
    }

    public void MG_abort()
    {
        _gameIsCompleted = true;
        _gridTimer.StopTimer();
        _mainRunRoutine?.Stop();
    }

    // ---- the round

    /// <summary>A game that breaks must not leave the player in a round that never ends.</summary>
    private IEnumerator<Wait> Guarded(IEnumerator<Wait> steps)
    {
        using (steps)
        {
            // The player may leave in the same frame, before its next step.
            while (this.Exists())
            {
                try
                {
                    if (!steps.MoveNext())
                        yield break;
                }
                catch (Exception e)
                {
                    Log.Error($"The round of {MgKey} broke off", e);
                    MG_gamesController.RoundFailed();
                    yield break;
                }
                yield return steps.Current;
            }
        }
    }

    private IEnumerator<Wait> Round()
    {
        MG_gamesController.HideAnswerPointers();
        if (Node.Get<OpacityGroup>() is { } group)
            group.Alpha = 1;
        _gridTimer.ResetTimer();
        // All of it is still to come, also while the game begins.
        TimeRemaining = MgMaxTimeDuration;
        // Levels come from other players: one that never gets ready must end before the turn counts.
        var loading = Stopwatch.StartNew();
        while (MG_waitForInit || MG_waitForPreload)
        {
            if (loading.Elapsed.TotalSeconds > LongestLoading)
                throw new TimeoutException("The level does not get ready.");
            yield return Wait.Frame;
        }
        Node.Get<MiniGameControllerScaffold>()?.Setup(MG_gamesController.Node);

        using (var start = MG_startGame())
        {
            while (start.MoveNext())
                yield return start.Current;
        }

        TimeRemaining = MgMaxTimeDuration;
        _gridTimer.StartTimer();
        _soundManager.PlaySound(MiniGameSoundId.StartTurn);
        MG_gamesController.RoundStarted();
        MG_playing = true;

        if (!_gameIsCompleted)
        {
            using (var play = MG_numberOfQuestions > 0 ? Questions() : UntilCompleted())
            {
                while (play.MoveNext())
                    yield return play.Current;
            }
        }

        _gameIsCompleted = true;
        _gridTimer.StopTimer();
        PlayedOut();
        Hurry(false);
        if (_timeIsUp || MgEndPause > 0)
        {
            yield return Wait.Seconds(StandStill);
            MG_rest(_timeIsUp);
            yield return Wait.Seconds(_timeIsUp ? MathF.Max(MgEndPause, TimeIsUpShown) : MgEndPause);
        }
        MG_completed();
    }

    /// <summary>Late is late in all games alike: the host shows and sounds it, the game lets its board join in.</summary>
    private void Hurry(bool late)
    {
        if (late == _hurrying)
            return;
        _hurrying = late;
        MG_gamesController.ShowHurry(late);
        MG_hurry(late);
    }

    private bool IsLate =>
        MgMode != MiniGameModes.Tutorial
        && _gridTimer.IsRunning
        && TimeRemaining <= MathF.Min(MG_numberOfQuestions > 0 ? QuestionHurry : RoundHurry, MgMaxTimeDuration * MaxHurry);

    private IEnumerator<Wait> UntilCompleted()
    {
        while (!_gameIsCompleted)
        {
            // A game takes the time with the last move, and then shows what that was worth.
            if (_gridTimer.IsStopped)
                PlayedOut();
            if (MgMaxTimeDuration > 0)
            {
                if (TimeTakenSeconds < MgMaxTimeDuration)
                {
                    TimeRemaining = MgMaxTimeDuration - _gridTimer.CurrentTime;
                    Hurry(IsLate);
                }
                else if (MgMode != MiniGameModes.Tutorial)
                {
                    TimeRemaining = 0;
                    _timeIsUp = true;
                    MG_playing = false;
                    Hurry(false);
                    MG_gamesController.ShowTimeIsUp(MG_signHeight);
                    var ending = MG_TimerExpired();
                    while (!ending.IsCompleted)
                    {
                        PlayedOut();
                        yield return Wait.Frame;
                    }
                    if (ending.Exception is { } failure)
                        Log.Error($"{MgKey} did not end well", failure);
                    yield break;
                }
            }
            yield return Wait.Frame;
        }
    }

    private IEnumerator<Wait> Questions()
    {
        for (var i = 0; i < MG_numberOfQuestions; i++)
        {
            MG_gamesController.StartQuestion(i);
            MG_isLastQuestion = i + 1 == MG_numberOfQuestions;
            MG_gamesController.HideAnswerPointers();
            MG_waitForQuestion = false;
            (MG_waitForAnswer, MG_isAnswered) = (true, false);
            ForgetAnswer();
            MG_prepareQuestion(i);
            while (MG_waitForQuestion)
                yield return Wait.Frame;

            MG_playing = true;
            TimeRemaining = MgMaxTimeDuration;
            var start = _gridTimer.CurrentTime;
            while (MG_waitForAnswer && (TimeRemaining > 0 || MG_isAnswered || MgMode == MiniGameModes.Tutorial))
            {
                TimeRemaining = MgMaxTimeDuration - (_gridTimer.CurrentTime - start);
                Hurry(IsLate);
                yield return Wait.Frame;
            }
            MG_playing = false;
            Hurry(false);

            var timerExpired = MG_waitForAnswer;
            MG_waitForAnswer = false;
            var isCorrect = MG_processAnswer() && !timerExpired;
            _gridTimer.PauseTimer();
            yield return Wait.Seconds(JudgingPause);

            MG_gamesController.CompleteQuestion(i, isCorrect, timerExpired);
            float delay;
            if (isCorrect)
            {
                _rightAnswers++;
                delay = Reward();
            }
            else
            {
                Log.Info("Wrong answer");
                MG_processWrongAnswer(timerExpired);
                delay = MathF.Max(MgWrongAnswerDelay, LessonTime);
            }
            if (MG_isLastQuestion)
                PlayedOut();
            if (delay > 0)
                yield return Wait.Seconds(delay);
            TimeRemaining = MgMaxTimeDuration;
            _gridTimer.ResumeTimer();
        }
    }

    /// <summary>Sound and points of a correct answer; gives the seconds to wait before going on.</summary>
    private float Reward()
    {
        _soundManager.PlaySound(MiniGameSoundId.CorrectAnswer);
        var effect = MG_CalculatePoints()?.Duration ?? 0;
        var delay = MG_isLastQuestion ? Math.Max(MgCorrectAnswerDelay, effect) : MgCorrectAnswerDelay;
        if (delay > 0 && MG_defaultAnimationForCorrectAnswer)
            MG_gamesController.AnimateCorrectAnswer();
        return delay;
    }

    /// <summary>Adds the points of a correct answer: the faster, the more. Gives their effect, if there is one.</summary>
    protected virtual Sequence? MG_CalculatePoints()
    {
        if (_gameConfig is not QuestionGameConfig config)
            return null;
        var left = TimeRemaining / MgMaxTimeDuration;
        var points = SpeedPoints.Between(config.MinPointsPerCorrectAnswer, config.MaxPointsPerCorrectAnswer, left);
        if (points <= 0)
            return null;
        ScoreEarned += points;
        return ShowPointVfx(points);
    }

    /// <summary>Some of the <see cref="MG_pointsToCome"/> are shown.</summary>
    protected void MG_land(int points)
    {
        MG_pointsToCome -= points;
        ScoreEarned += points;
    }

    protected virtual Sequence? ShowPointVfx(int pointsEarned)
    {
        // Those of the answer before make room.
        if (_points is { Running: true } before)
            before.Complete();
        var effect = PointsManager?.GetPooledObject()?.SetPointsValue(pointsEarned);
        if (_scoreBubbleTarget != null)
            effect?.SetStartPositionWorldSpace(_scoreBubbleTarget.WorldPosition);
        else
            effect?.SetStartPositionLocalSpace(BesideScore);
        return _points = effect?.Animate();
    }

    protected bool MG_processWrongAnswer(bool timerExpired)
    {
        MG_gamesController.Buzz();
        penaltyCount++;
        return false;
    }

    /// <summary>Right steps in a row sound higher and higher.</summary>
    /// <param name="before">So many came before this one.</param>
    protected static float MG_risingPitch(int before) => 1 + 0.07f * Math.Min(before, 12);

    /// <summary>No, not that one.</summary>
    protected static void MG_wrongAnswerShake(Node button, float amplitude)
    {
        Tweens.Complete(button);
        button.PunchPlace(new(-amplitude, 0), 0.5f, 10, 100, wholeUnits: true);
    }

    /// <summary>A large button grows by less, so that it stays clear of its neighbours.</summary>
    protected static void MG_pulseClickedButton(Node button, float amplitude, float duration, bool resetScaleBefore)
    {
        if (resetScaleBefore)
        {
            Tweens.KillAll(button);
            button.Scale = System.Numerics.Vector2.One;
        }
        var largest = MaxGrowth / MathF.Max(button.Box.Area.Width, button.Box.Area.Height);
        button.PunchScale(MathF.Min(amplitude, largest), duration, 1, 0);
    }

    /// <summary>Reads a table by level: its last entry also serves every higher level.</summary>
    protected static int BestIntValueInArray(int[]? arr, int i) => ArrayUtilities.BestIntValueInArray(arr, i);

    protected static string BestStringValueInArray(string?[]? arr, int i) => ArrayUtilities.BestStringValueInArray(arr, i);

    protected void MG_hideAnswerPointers() => MG_gamesController.HideAnswerPointers();

    protected void MG_completed()
    {
        MG_gamesController.HideAnswerPointers();
        currentRound!.userScore = ScoreEarned;
        (currentRound.achieved, currentRound.achievedWhat) = (MG_achieved, MG_achievedWhat);
        MG_gamesController.RoundComplete(true);
    }

    protected override void OnPause(bool paused)
    {
        if (paused)
        {
            _gamePaused = true;
            return;
        }
        if (_gamePaused && !_gameIsCompleted && !MG_gamesController.AllowLoseFocus)
            MG_processWrongAnswer(false);
        _gamePaused = false;
    }
}

/// <summary>A minigame on the generic slots.</summary>
public abstract class MiniGameController : MiniGameController<LegacyGameConfig>;
