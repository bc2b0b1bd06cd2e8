using System.Numerics;

namespace Velmora;

/// <summary>
/// Runs one round at a time. It prepares the round, shows the intro, creates the game and displays score, time and progress. Each
/// play mode has a subclass, which decides how a round is created and what follows it.
/// </summary>
public class BaseGameController : Component, IMiniGameHost
{
    private const float AlertSeconds = 2;
    private const float SecondsToLeave = 1;
    private const string HurrySound = "musicHurry",
        TimeIsUpSound = "countdown4";

    /// <summary>Pitch of the final bell. It is the bell from the start of the round, but deeper.</summary>
    private const float TimeIsUpPitch = 2 / 3f;

    /// <summary>
    /// Seconds before the correct answers are counted at the end: after the last points have disappeared, or shortly after a
    /// mistake.
    /// </summary>
    private const float TallyAfterPoints = 1.5f,
        TallyAfterMistake = 0.45f,
        TallyStep = 0.08f,
        TallyRise = 0.07f;

    /// <summary>Number of correct answers in a row that earns a special animation.</summary>
    private const int LongRow = 5;
    private const float FlareStep = 0.05f;

    /// <summary>
    /// Timing and position of the sign that ends a round: seconds until it moves to the timer, and the distance of the timer from
    /// the top.
    /// </summary>
    private const float SignRead = 0.8f,
        ClockDown = 138;

    [Inject]
    protected readonly SignalBus _signalBus = null!;

    [Inject]
    protected readonly IMiniGameManager _miniGameManager = null!;

    [Inject]
    protected readonly IMiniGameSoundManager _soundManager = null!;

    [Inject(Optional = true)]
    private readonly IIntroPanel? _plainIntro = null;

    [Inject(Optional = true)]
    private readonly IDevice? _device = null;

    [Inject(Optional = true)]
    private readonly CardCollectionManager? _cards = null;

    [Inject(Optional = true)]
    private readonly TextureManager? _textures = null;

    private readonly List<QuestionDot> _questionDots = [];
    private readonly List<AnswerFrame> _answerMarks = [];
    private Action? _gameCompleteCallback;

    // Increases with each run and reset. Results of older runs are then ignored.
    private int _run;
    private int _counted;
    private BoardGround? _ground;
    private bool _hurrying;

    /// <summary>Key of the game that is about to start. Null after it has started.</summary>
    private string? _beginning;

    protected GridTimer GridTimer { get; private set; } = null!;
    public GameControllerView View { get; private set; } = null!;
    public PointsDisplayManager PointsManager { get; private set; } = null!;
    public IMiniGameController? MgController { get; private set; }
    public virtual bool AllowLoseFocus => false;

    /// <summary>The round has ended. A mode sets this back to false if giving up has failed and the round continues.</summary>
    protected bool RoundHasEnded { get; set; }

    // ---- methods for play modes to override

    /// <summary>The intro before each round. If null, the game starts at once.</summary>
    protected virtual IIntroPanel? _introPanel => _plainIntro;

    protected virtual async Task<GameRound> CreateGameRound(string miniGameKey) =>
        new() { minigameDetails = await _miniGameManager.GetMinigameDetails(miniGameKey), mode = MiniGameModes.Solo };

    /// <summary>Shows the intro. Returns true if there is none and the game can start at once.</summary>
    protected virtual bool DisplayIntro(GameRound round)
    {
        if (_introPanel is null)
            return true;
        if (Node.Parent is { } parent)
            _introPanel.SetParent(parent);
        _introPanel.ShowIntro(round, RunAfterIntro);
        return false;
    }

    protected void RunAfterIntro()
    {
        if (MgController is { } game)
            Begin(game);
        // Do not start the game if the player has left meanwhile.
        else if (ActiveAndEnabled)
            Log.Error("Error: Game Controller null after intro completion");
    }

    public virtual void RoundStarted() { }

    protected virtual void OnRoundFinished(GameRound round) { }

    /// <summary>Called at the end of the round. Return false to delay the end, and call <see cref="RoundComplete"/> again later.</summary>
    protected virtual bool ProcessRoundComplete(GameRound round) => true;

    /// <summary>Called when the round is over and its signals have been sent.</summary>
    protected virtual void ConcludeMiniGame() => CallLater(SwitchOff, SecondsToLeave);

    /// <summary>Called if the round could not be started. The caller of <see cref="Run"/> then continues.</summary>
    protected virtual void ConcludeFailure()
    {
        if (_gameCompleteCallback is { } callback)
            callback();
        else
            LeaveAfterFailure();
    }

    /// <summary>Called if the round could not be started and there is no callback.</summary>
    protected virtual void LeaveAfterFailure() => SwitchOff();

    private void SwitchOff() => Node.On = false;

    // ---- running a round

    public async void Run(string miniGameKey, Action? gameCompleteCallback = null)
    {
        if (MgController is not null)
        {
            MgController.MG_abort();
            Reset();
        }
        _gameCompleteCallback = gameCompleteCallback;
        _beginning = miniGameKey;
        RoundHasEnded = false;
        var run = ++_run;
        try
        {
            var round = await CreateGameRound(miniGameKey);
            if (run != _run)
                return;
            var execute = DisplayIntro(round);
            var controller = await _miniGameManager.GetControllerPrefabForKey(miniGameKey, true);
            if (run != _run)
            {
                controller?.Node.Destroy();
                return;
            }
            if (controller is null)
            {
                RoundFailed();
                return;
            }
            MgController = controller;
            _textures?.WaitAnew();
            if (round.mode is MiniGameModes.PVP or MiniGameModes.Tournament)
            {
                // Forget what earlier rounds showed: all players of the match must get the same random cards and pictures.
                _cards?.ForgetLast();
                _textures?.ForgetLast();
            }
            controller.InitController(this, round, GridTimer);
            View.TimerBar.Value = 0;
            RunMiniGame(round, execute);
        }
        catch (Exception e)
        {
            Log.Error($"The round of {miniGameKey} could not be built", e);
            if (run == _run)
                RoundFailed();
        }
    }

    protected virtual void RunMiniGame(GameRound round, bool execute)
    {
        var game = MgController!;
        if (!execute)
            _introPanel?.SetGameController(game);
        game.PreloadAssets();
        if (game.Node.Get<OpacityGroup>() is not null)
            game.Node.SetParent(View.MinigameParent, Keep.Local);
        game.Node.Position = Vector2.Zero;
        game.Node.Scale = Vector2.One;

        _ground = game.Node.FindChild<BoardGround>(true);
        View.Match(_ground?.Gradient);
        View.Timer.On = game.MgMaxTimeDuration > 0;
        View.ScoreCounter.Node.On = true;
        View.ScoreCounter.SetCountTextImmediate(0);
        ShowQuestionDots(game.MG_numberOfQuestions);
        if (execute)
            Begin(game);
    }

    private void Begin(IMiniGameController game)
    {
        _beginning = null;
        game.Run();
    }

    /// <summary>Restarts the intro if another screen closed it before the game started.</summary>
    protected void ResumeBeginning()
    {
        if (_beginning is not { } key || _introPanel is Popup { ActiveAndEnabled: true })
            return;
        // Close the old intro, because its countdown may still run.
        _introPanel?.CloseIntro();
        Run(key, _gameCompleteCallback);
    }

    private void ShowQuestionDots(int questions)
    {
        var wire = View.QuestionDotDisplay;
        wire.Node.On = questions > 0;
        wire.Count = questions;
        wire.Current = -1;
        _questionDots.Clear();
        for (var i = 0; i < questions; i++)
            _questionDots.Add(new QuestionDot(wire, i));
    }

    public void RoundFailed()
    {
        if (RoundHasEnded)
            return;
        RoundHasEnded = true;
        _beginning = null;
        MgController?.MG_abort();
        _signalBus.Fire(
            new AlertSignal(
                "Error Starting Game",
                () =>
                {
                    _introPanel?.CloseIntro();
                    ConcludeFailure();
                }
            ).SetTimer(AlertSeconds)
        );
    }

    public virtual void ScoreStands(int score) { }

    public void RoundComplete(bool complete)
    {
        if (RoundHasEnded || MgController is not { currentRound: { } round } game)
            return;
        View.ScoreCounter.SetCountTextImmediate(game.ScoreEarned);
        if (complete && !ProcessRoundComplete(round))
            return;
        RoundHasEnded = true;
        if (!complete)
            game.MG_abort();
        _soundManager.PlaySound(complete ? MiniGameSoundId.CompleteTurn : MiniGameSoundId.Defeat);
        TellOfEnd(round);
        ConcludeMiniGame();
    }

    protected void TellOfEnd(GameRound round)
    {
        _signalBus.Fire(new FinishedRoundSignal { round = round });
        OnRoundFinished(round);
    }

    /// <summary>Starts the same game again with the same callback.</summary>
    protected void RunAgain()
    {
        if (MgController?.currentRound?.minigameKey is { } key)
            Run(key, _gameCompleteCallback);
    }

    /// <summary>Calls the callback of <see cref="Run"/>.</summary>
    protected void InvokeCompletion() => _gameCompleteCallback?.Invoke();

    /// <summary>Ends the round, or just leaves if no game has started yet.</summary>
    protected virtual void OnClick_Back()
    {
        if (MgController is not null)
            RoundComplete(false);
        else
            SwitchOff();
    }

    /// <summary>Removes the game.</summary>
    protected virtual void Reset()
    {
        _run++;
        HideAnswerPointers();
        ShowHurry(false);
        CancelCalls(CountRightAnswer);
        View.TimeIsUp.On = false;
        View.ScoreCounter.SetCountTextImmediate(0);
        ShowQuestionDots(0);
        GridTimer.StopTimer();
        GridTimer.ResetTimer();
        View.TimerBar.Value = 0;
        MgController?.Node.Destroy();
        MgController = null;
    }

    // ---- the scene

    protected override void OnCreate()
    {
        GridTimer = Node.Add<GridTimer>();
        View =
            Node.Get<GameControllerView>()
            ?? throw new InvalidOperationException($"The host '{Node.Path}' has no {nameof(GameControllerView)}");
        PointsManager =
            Node.Get<PointsDisplayManager>()
            ?? throw new InvalidOperationException($"The host '{Node.Path}' has no {nameof(PointsDisplayManager)}");
        PointsManager.Setup(View.OverlayUIParent);
        View.DefaultCorrectDisplay.Alpha = 0;
        Node.On = false;
    }

    protected override void OnShow()
    {
        EnableListeners();
        _signalBus.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.START });
    }

    protected override void OnHide()
    {
        CancelCalls(SwitchOff);
        View.BackButton.Clicked -= OnClick_Back;
        Reset();
        _signalBus.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.COMPLETE });
    }

    protected virtual void EnableListeners() => View.BackButton.Clicked += OnClick_Back;

    // Runs after the game's own update. Otherwise, a new question would show the time of the previous one for a frame.
    protected override void OnLate()
    {
        if (MgController is not { } game)
            return;
        View.Match(_ground?.Gradient);
        var (score, counter) = (game.ScoreEarned, View.ScoreCounter);
        if (counter.EndValue < score)
            counter.Animate(score - counter.EndValue);
        else if (counter.EndValue > score)
            counter.SetCountTextImmediate(score);
        if (GridTimer.IsRunning && game.MgMaxTimeDuration > 0)
            View.TimerBar.Value = 1 - game.TimeRemaining / game.MgMaxTimeDuration;
    }

    // ---- calls from the game

    public void StartQuestion(int questionNum)
    {
        View.TimerBar.Value = 1;
        _questionDots[questionNum].status = QuestionStatus.current;
    }

    public void CompleteQuestion(int questionNum, bool isCorrect, bool timeExpired)
    {
        _questionDots[questionNum].status =
            timeExpired ? QuestionStatus.outOfTime
            : isCorrect ? QuestionStatus.correctAnswer
            : QuestionStatus.wrongAnswer;
        if (questionNum < _questionDots.Count - 1)
        {
            if (isCorrect)
                CheerRow(questionNum);
            return;
        }
        _counted = 0;
        CallLater(CountRightAnswer, isCorrect ? TallyAfterPoints : TallyAfterMistake, TallyStep);
    }

    /// <summary>Plays a higher sound for each correct answer in a row. Every fifth one lights up the whole row again.</summary>
    private void CheerRow(int last)
    {
        var row = _questionDots.Take(last + 1).Reverse().TakeWhile(dot => dot.status == QuestionStatus.correctAnswer).Count();
        if (row > 1)
            _soundManager.PlaySound(MiniGameSoundId.Bubble, 1 + TallyRise * (row - 1));
        var flares = row % LongRow == 0 ? LongRow : 1;
        for (var i = 0; i < flares; i++)
            View.QuestionDotDisplay.Flare(last - i, i * FlareStep);
    }

    /// <summary>Lights up the next correct answer, with a higher sound each time.</summary>
    private void CountRightAnswer()
    {
        var right = _questionDots.FindAll(dot => dot.status == QuestionStatus.correctAnswer);
        if (_counted >= right.Count)
        {
            CancelCalls(CountRightAnswer);
            return;
        }
        View.QuestionDotDisplay.Flare(_questionDots.IndexOf(right[_counted]));
        _soundManager.PlaySound(MiniGameSoundId.Bubble, 1 + TallyRise * _counted++);
    }

    public void Buzz()
    {
        _soundManager.PlaySound(MiniGameSoundId.WrongAnswer);
        if (VelmoraPrefs.VibrateOnInvalidEquation)
            _device?.Vibrate();
    }

    public void ShowHurry(bool late)
    {
        if (late == _hurrying)
            return;
        _hurrying = late;
        var bar = View.Timer;
        Tweens.Kill(bar);
        bar.Scale = Vector2.One;
        if (late)
        {
            // The animation has the rhythm of the music.
            bar.ScaleTo(new Vector2(1, 1.5f), 0.25f).Loops(-1, Loop.BackAndForth);
            _soundManager.PlaySound(HurrySound, loop: true);
        }
        else
        {
            _soundManager.StopSound(HurrySound, immediate: true);
        }
    }

    public void ShowTimeIsUp(float height)
    {
        View.TimerBar.Value = 1;
        _soundManager.PlaySound(TimeIsUpSound, TimeIsUpPitch);
        var sign = View.TimeIsUp;
        Tweens.KillAll(sign);
        (sign.On, sign.Position) = (true, new(0, height));
        sign.ScaleTo(1, 0.3f).From(new(0.5f)).Ease(Ease.OutBack);
        // Then move the sign to the timer, so that the player can see the solution on the board.
        sign.ScaleTo(0.4f, 0.3f).Delay(SignRead);
        sign.MoveYTo(View.Node.Box.CurrentSize.Y / 2 - ClockDown, 0.3f).Ease(Ease.OutQuad).Delay(SignRead);
    }

    public void AnimateScoreChanged()
    {
        var counter = View.ScoreCounter.Node;
        Tweens.Complete(counter);
        counter.PunchScale(0.3f, 0.6f, 2, 0.5f).OnEnd(() => counter.Scale = Vector2.One);
    }

    public void AnimateCorrectAnswer()
    {
        var display = View.DefaultCorrectDisplay;
        Tweens.KillAll(display.Node);
        display.Alpha = 1;
        display.Node.ScaleTo(1, 0.8f).From(new(0.1f));
        display.Fade(0, 0.4f, delay: 0.4f);
    }

    /// <summary>Marks positions as correct or wrong answers.</summary>
    /// <param name="size">Width of a mark in screen units.</param>
    public void AnimateAnswerPointers(IReadOnlyList<Node> positions, bool correctlyAnswered, float size, bool withDelay = false)
    {
        const float wait = 0.4f;
        if (withDelay)
        {
            var run = _run;
            App.Timers.After(
                wait,
                () =>
                {
                    if (run == _run)
                        AnimateAnswerPointers(positions, correctlyAnswered, size);
                }
            );
            return;
        }
        while (_answerMarks.Count < positions.Count)
            _answerMarks.Add(View.OverlayUIParent.Fill("AnswerMark").Add<AnswerFrame>());
        for (var i = 0; i < positions.Count; i++)
        {
            var (mark, place) = (_answerMarks[i], positions[i].WorldPosition);
            var node = mark.Node;
            Tweens.KillAll(node);
            mark.Correct = correctlyAnswered;
            node.On = true;
            node.Box.Pin(0.5f, 0.5f).Size = new(size);
            if (correctlyAnswered)
            {
                node.WorldPosition = place;
                node.ScaleTo(1.3f, 1.2f).From(Vector2.One);
                mark.FadeTo(0, 1.2f).From(1).Ease(Ease.InCubic);
            }
            else
            {
                node.Position = Vector2.Zero;
                node.MoveWorldTo(place, 0.2f);
                node.ScaleTo(1, 0.2f).From(new(3));
                mark.FadeTo(1, 0.2f).From(0).Ease(Ease.OutExpo).OnEnd(() => mark.FadeTo(0, 1.2f).Ease(Ease.InQuart));
                node.ScaleTo(1, 0).Delay(0.2f).OnEnd(() => node.Shake(1.2f));
            }
        }
    }

    public void HideAnswerPointers()
    {
        foreach (var mark in _answerMarks)
        {
            Tweens.KillAll(mark.Node);
            mark.Node.On = false;
        }
    }
}
