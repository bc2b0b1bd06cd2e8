using System.Diagnostics;
using System.Numerics;

namespace Velmora;

/// <summary>
/// Base class of all minigames. It runs the round. With a question configuration, it asks all questions. Otherwise, it runs the
/// timer until the game sets <see cref="_gameIsCompleted"/>. Each game overrides the methods that begin with "MG_".
/// </summary>
/// <typeparam name="T">The configuration of the game.</typeparam>
public abstract class MiniGameController<T> : Component, IMiniGameController
    where T : BaseGameConfig, new()
{
    /// <summary>The options of the configuration that players may change.</summary>
    private static readonly Type[] Options = Array.FindAll(
        typeof(T).GetInterfaces(),
        shown => shown.GetInterfaces().Contains(typeof(IGameOptions))
    );

    private const float JudgingPause = 0.1f,
        MaxGrowth = 10;

    /// <summary>Minimum seconds for which a mistake and its solution are shown. The timer is paused.</summary>
    private const float LessonTime = 0.7f;

    /// <summary>Seconds after a question appears in which taps are ignored. They are probably the second tap of a double tap.</summary>
    protected const float UnseenTime = 0.2f;

    private const double LongestLoading = 30;

    private const float QuestionHurry = 2,
        RoundHurry = 5,
        MaxHurry = 0.4f;
    private const float StandStill = 0.5f,
        TimeIsUpShown = 1.2f;

    /// <summary>A position that no light bulb and no question covers.</summary>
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

    /// <summary>
    /// Random numbers for the puzzle only. Both players of a duel must get the same sequence, so never use it for effects.
    /// </summary>
    [Inject]
    protected readonly ISeededRandom MG_Random = null!;

    private int _trueScore;
    private bool _isInitialized;
    private bool _gamePaused,
        _hurrying,
        _timeIsUp;
    private int _rightAnswers;

    // The score that the host got when the last move was made. Null before that.
    private int? _standing;
    private Routine? _mainRunRoutine;

    protected IMiniGameHost MG_gamesController = null!;
    protected GridTimer _gridTimer = null!;

    /// <summary>The configuration of the round, with the player's changes and only playable values.</summary>
    protected T _gameConfig = null!;

    /// <summary>
    /// Random numbers for splitting numbers in expressions. They depend on the seed, so that both players of a duel see the same
    /// texts.
    /// </summary>
    protected readonly ISeededRandom MG_FormRandom = new VelmoraRandom();

    /// <summary>Random numbers for movement and decoration.</summary>
    protected readonly ISeededRandom MG_AnimRNG = new VelmoraRandom();

    /// <summary>Seconds between a correct answer and the next question. Set it in <see cref="MG_initGame"/>.</summary>
    protected float MgCorrectAnswerDelay;

    protected float MgWrongAnswerDelay;

    /// <summary>Set this in <see cref="MG_initGame"/> to delay the start until it is false again.</summary>
    protected bool MG_waitForInit;

    /// <summary>Set this in <see cref="MG_prepareQuestion"/> to delay the question until it is false again.</summary>
    protected bool MG_waitForQuestion;

    /// <summary>True while the game waits for an answer. The game must set it to false when the player has answered.</summary>
    protected bool MG_waitForAnswer;

    /// <summary>
    /// Set this when the player has made the correct answer and only animations remain. The question can then no longer time out,
    /// although its timer and points continue.
    /// </summary>
    protected bool MG_isAnswered;

    /// <summary>The host shows a flash after a correct answer.</summary>
    protected bool MG_defaultAnimationForCorrectAnswer = true;

    /// <summary>Seconds for the animation in <see cref="MG_rest"/>. Set it to 0 if the game has already shown its own ending.</summary>
    protected float MgEndPause = 0.4f;

    /// <summary>
    /// This is the last question. Its board stays visible until <see cref="MG_rest"/>, even in games that clear it after each
    /// answer.
    /// </summary>
    protected bool MG_isLastQuestion { get; private set; }

    /// <summary>
    /// Points of the last move that <see cref="MG_land"/> has not shown yet. The score of the round already includes them after
    /// the last move.
    /// </summary>
    protected int MG_pointsToCome;

    protected bool MG_playing;

    /// <summary>Set this in a game without questions to end the round.</summary>
    protected bool _gameIsCompleted;

    /// <summary>
    /// The node above which the points of an answer appear, 90 units higher, so that they cover nothing important. If null, they
    /// appear beside the score.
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

    /// <summary>Correct answers and their maximum, for the result screen.</summary>
    protected virtual (int Right, int Of) MG_achieved => (_rightAnswers, MG_numberOfQuestions);

    /// <summary>The counted things, as in "3 of 12 bricks".</summary>
    protected virtual string MG_achievedWhat => "right";

    /// <summary>
    /// The background of a <see cref="GameBoard"/>. It already has the colours of the configuration when
    /// <see cref="MG_initGame"/> is called.
    /// </summary>
    protected BoardGround Ground => Node.Find("Ground")!.Get<BoardGround>()!;

    protected MiniGameModes MgMode => currentRound?.mode ?? MiniGameModes.Solo;
    protected string MG_gameTitle => currentRound?.title ?? "";
    protected PointsDisplayManager? PointsManager => MG_gamesController.PointsManager;

    // ---- methods for games to override

    /// <summary>Called once for each controller before its first round. Connect buttons here.</summary>
    protected virtual void MG_awake() { }

    /// <summary>Called for each round, after the configuration and the seed are set. Assets may still be loading.</summary>
    protected virtual void MG_initGame() { }

    /// <summary>Called before the timer starts.</summary>
    protected virtual IEnumerator<Wait> MG_startGame()
    {
        yield return Wait.Frame;
    }

    /// <summary>Shows the question with index <c>i</c>, starting at 0.</summary>
    protected virtual void MG_prepareQuestion(int i) { }

    /// <summary>Called before each question. Removes what remains of the last answer.</summary>
    private protected virtual void ForgetAnswer() { }

    /// <summary>Checks the answer and shows the result. Also called when the time is up, but the return value is then ignored.</summary>
    protected virtual bool MG_processAnswer() => true;

    /// <summary>Called when the time is up in a game without questions. The round ends when the task completes.</summary>
    protected virtual Task MG_TimerExpired()
    {
        _gameIsCompleted = true;
        return Task.CompletedTask;
    }

    /// <summary>
    /// Called when the last seconds of a question or round begin, and again when they are over. Use it to animate something on
    /// the board.
    /// </summary>
    protected virtual void MG_hurry(bool late) { }

    /// <summary>Height of the "Time's up" sign above the middle of the screen. It should not cover the animations of the board.</summary>
    protected virtual float MG_signHeight => 35;

    /// <summary>Called when the round is over and the board has been still for a moment. Animated objects should stop or leave.</summary>
    /// <param name="timeIsUp">The round ended because the time was up.</param>
    protected virtual void MG_rest(bool timeIsUp) { }

    /// <summary>Loads the assets of the game. The round starts only after this.</summary>
    protected virtual Task PreloadAssetsRoutine() => Task.CompletedTask;

    // ---- calls of the host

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
        // Start with a full time, although the timer runs only later.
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

        // Read the seed only once, because it may contain the current time.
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
        // An opponent may have written these values. Accept only options that change neither points nor time, and skip invalid
        // ones instead of stopping the round.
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
            // Ignore errors after the player has left: the host may already run another round.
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

    /// <summary>Runs the steps of the round. If a step throws, the round ends instead of freezing.</summary>
    private IEnumerator<Wait> Guarded(IEnumerator<Wait> steps)
    {
        using (steps)
        {
            // The player may leave between two steps of the same frame.
            while (this.Exists())
            {
                try
                {
                    if (!steps.MoveNext())
                        yield break;
                }
                catch (Exception e)
                {
                    Log.Error($"The round of {MgKey} has failed", e);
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
        // Show the full time while the game still starts.
        TimeRemaining = MgMaxTimeDuration;
        // Levels come from other players. Fail before the turn counts if one never finishes loading.
        var loading = Stopwatch.StartNew();
        while (MG_waitForInit || MG_waitForPreload)
        {
            if (loading.Elapsed.TotalSeconds > LongestLoading)
                throw new TimeoutException("The level did not load in time");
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

    /// <summary>
    /// Switches the warning for the last seconds on or off. The host shows and plays it in the same way for all games, and the
    /// game may animate its board.
    /// </summary>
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
            // A game stops its timer at the last move and then shows the points.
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
                        Log.Error($"{MgKey} has failed after the time was up", failure);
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

    /// <summary>Plays the sound and points of a correct answer. Returns the seconds to wait before continuing.</summary>
    private float Reward()
    {
        _soundManager.PlaySound(MiniGameSoundId.CorrectAnswer);
        var effect = MG_CalculatePoints()?.Duration ?? 0;
        var delay = MG_isLastQuestion ? Math.Max(MgCorrectAnswerDelay, effect) : MgCorrectAnswerDelay;
        if (delay > 0 && MG_defaultAnimationForCorrectAnswer)
            MG_gamesController.AnimateCorrectAnswer();
        return delay;
    }

    /// <summary>Adds the points of a correct answer. Faster answers give more. Returns the animation, or null.</summary>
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

    /// <summary>Adds some of the <see cref="MG_pointsToCome"/> to the visible score.</summary>
    protected void MG_land(int points)
    {
        MG_pointsToCome -= points;
        ScoreEarned += points;
    }

    protected virtual Sequence? ShowPointVfx(int pointsEarned)
    {
        // Finish the animation of the previous answer first.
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

    /// <summary>Pitch of the sound for a correct step. It rises with each step in a row.</summary>
    /// <param name="before">Number of correct steps in a row before this one.</param>
    protected static float MG_risingPitch(int before) => 1 + 0.07f * Math.Min(before, 12);

    protected static void MG_wrongAnswerShake(Node button, float amplitude)
    {
        Tweens.Complete(button);
        button.PunchPlace(new(-amplitude, 0), 0.5f, 10, 100, wholeUnits: true);
    }

    /// <summary>Lets a tapped button grow for a moment. Large buttons grow less, so that they do not touch their neighbours.</summary>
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

    /// <summary>The value for a level. Levels above the end of the table use the last value.</summary>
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

/// <summary>Base class of minigames with generic configuration values.</summary>
public abstract class MiniGameController : MiniGameController<LegacyGameConfig>;
