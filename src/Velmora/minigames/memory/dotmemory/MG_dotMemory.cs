/*
 * Plays a memory game on a grid of dots, one routine per question. MG_prepareQuestion sets the
 * grid size and the number of dots to wake, then WakeSome builds the grid and lights the chosen
 * dots. CompleteQuestion puts them out and opens the grid for taps, either after LookTime or on an
 * early press. DotOnPress then counts hits until all are found or one tap is wrong, and
 * MG_processAnswer judges by that count. The boolTag of a dot links these steps: it means that the
 * dot woke and has not been tapped yet.
 */
namespace Velmora;

/// <summary>Some of the sleeping dots wake for a moment: remember and tap them.</summary>
public sealed class MG_dotMemory : MiniGameController<MG_dotMemory.dotMemoryConfig>, IPointerDown, IPreviewed
{
    private const int MaxColumns = 6,
        MaxRows = 8,
        EasyAnswers = 3;
    private const float GrowTime = 0.2f,
        LookTime = 1;

    private static readonly float[] Tilts = [0, -8, 6, 7, 0, -6, -7, 9, -5];

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo dotShapeInfo { get; set; }
    }

    public sealed class dotMemoryConfig : QuestionGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo dotShapeInfo { get; set; } = new() { key = "blueBall" };
        public Gradient gradient { get; set; } = new("#5748AF", "#7C67FC");

        /// <summary>Number of dots that wake, at most half of all.</summary>
        public int activeDots = 3;
        public int columns = 3;
        public int rows = 3;

        /// <summary>
        /// A single column gets at least two rows, so the grid has two cells or more and half of
        /// them is never zero. The limits hold for the settings only: the bonus in
        /// MG_prepareQuestion can still add a column and a row, up to 7 by 9.
        /// </summary>
        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            columns = Math.Clamp(columns, 1, MaxColumns);
            rows = Math.Clamp(rows, columns == 1 ? 2 : 1, MaxRows);
            activeDots = Math.Max(activeDots, 1);
        }
    }

    internal DotMemoryButton dotButtonTemplate = null!;
    internal MG_GridSizer _gridSizer = null!;
    internal AnswerCelebrationWG answerCelebrationWG = null!;

    private readonly List<DotMemoryButton> _dots = [];
    private int numberOfActiveDots,
        numberOfClickedDots,
        adaptiveDifficulty;

    public override string MgKey => "dotmemory";

    /// <summary>In a preview the dots stay awake, because all shapes look the same asleep.</summary>
    public bool IsPreview { private get; set; }

    internal IReadOnlyList<DotMemoryButton> Dots => _dots;

    protected override Task PreloadAssetsRoutine() => dotButtonTemplate.Show(_assetManager, _gameConfig.dotShapeInfo, "sleepyBall");

    protected override void MG_initGame()
    {
        answerCelebrationWG.Hide();
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 1;
        MgWrongAnswerDelay = 2;
        MG_tutorialText = "Memorize the Dots!";
        adaptiveDifficulty = 0;
    }

    protected override void MG_prepareQuestion(int i)
    {
        answerCelebrationWG.Hide();
        MG_waitForQuestion = true;
        numberOfClickedDots = 0;
        // The bonus starts when adaptiveDifficulty reaches 4, for example after four correct
        // answers from the start. A 3 by 3 grid with 3 waking dots then becomes 4 by 4 with 4. A
        // wrong answer at 4 takes the bonus away again.
        var bonus = adaptiveDifficulty > EasyAnswers ? 1 : 0;
        var (columns, rows) = (_gameConfig.columns + bonus, _gameConfig.rows + bonus);
        // At most half of the cells wake, rounded down: with 9 cells and activeDots = 6, only 4
        // do.
        numberOfActiveDots = Math.Min(_gameConfig.activeDots + bonus, columns * rows / 2);
        _gridSizer.Init(columns, rows);
        Run(WakeSome(columns * rows));
    }

    private IEnumerator<Wait> WakeSome(int total)
    {
        foreach (var dot in _dots)
            dot.Node.Destroy();
        _dots.Clear();
        for (var i = 0; i < total; i++)
        {
            var dot = dotButtonTemplate.Node.Clone(_gridSizer.Node).Get<DotMemoryButton>()!;
            // The tilts repeat after nine dots, so dot 9 stands like dot 0. MG_hurry works out the
            // same angle from the index, which relies on _dots keeping this order.
            dot.Figure.Angle = Tilts[i % Tilts.Length];
            dot.Lit = dot.pressEnabled = false;
            dot.NotifyOnPointerDown(() => DotOnPress(dot));
            dot.Node.On = true;
            dot.Node.ScaleTo(1, GrowTime).From(default);
            _dots.Add(dot);
        }
        yield return Wait.Seconds(0.1f);
        foreach (var place in FreePlaces.Draw(numberOfActiveDots, total, MG_Random))
        {
            // Marks the dot as part of the answer before it lights up. OnPointerDown also looks
            // for this mark, so a press before any dot has woken does not skip the display.
            _dots[place].boolTag = true;
            Light(_dots[place], true);
        }
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (!IsPreview)
            CallLater(CompleteQuestion, LookTime);
    }

    /// <summary>A press beside the dots ends the time to look at them.</summary>
    public void OnPointerDown(PointerEvent e)
    {
        if (MG_waitForQuestion && _dots.Exists(dot => dot.boolTag))
            CompleteQuestion();
    }

    private void CompleteQuestion()
    {
        // After an early press the delayed call is still pending. Running a second time, it would
        // make dots that were already tapped pressable again.
        CancelCalls(CompleteQuestion);
        foreach (var dot in _dots)
        {
            if (dot.boolTag)
                Light(dot, false);
            dot.pressEnabled = true;
        }
        _soundManager.PlaySound(MiniGameSoundId.Ready);
        MG_waitForQuestion = false;
    }

    /// <summary>
    /// A tapped dot loses its mark and cannot be pressed again, so each hit counts once. Clearing
    /// MG_waitForAnswer on a mistake or on the last hit makes this method ignore further taps.
    /// </summary>
    private void DotOnPress(DotMemoryButton dot)
    {
        if (!MG_waitForAnswer)
            return;
        dot.Figure.Angle = 0;
        if (!dot.boolTag)
        {
            MG_waitForAnswer = false;
            dot.ShowMistake();
            MG_wrongAnswerShake(dot.Node, 20);
            return;
        }
        Light(dot, true);
        _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(numberOfClickedDots++));
        dot.boolTag = dot.pressEnabled = false;
        if (numberOfClickedDots >= numberOfActiveDots)
            MG_waitForAnswer = false;
    }

    private static void Light(DotMemoryButton dot, bool lit)
    {
        MG_pulseClickedButton(dot.Node, 0.2f, 0.2f, resetScaleBefore: true);
        dot.Lit = lit;
    }

    protected override bool MG_processAnswer()
    {
        var isCorrect = numberOfClickedDots >= numberOfActiveDots;
        // Hits have lost their mark by now, so the marked dots are those the player did not find.
        foreach (var dot in _dots.Where(dot => dot.boolTag))
            dot.ShowMissed();
        // Starts shrinking early enough to end with the answer delay: after 0.8 seconds if correct
        // (1 - 0.2), after 1.8 if wrong (2 - 0.2). After the last question the dots stay until
        // MG_rest removes them.
        if (!MG_isLastQuestion)
            Leave((isCorrect ? MgCorrectAnswerDelay : MgWrongAnswerDelay) - GrowTime);
        adaptiveDifficulty = Math.Max(adaptiveDifficulty + (isCorrect ? 1 : -1), 0);
        if (isCorrect)
            answerCelebrationWG.Animate(0);
        return isCorrect;
    }

    private void Leave(float delay)
    {
        foreach (var dot in _dots)
            dot.Node.ScaleTo(0, GrowTime).Delay(delay);
    }

    protected override void MG_rest(bool timeIsUp) => Leave(0);

    protected override void MG_hurry(bool late)
    {
        // Only dots that can still be pressed rock. Tapped ones were set upright and stay so.
        foreach (var (i, dot) in _dots.Index())
        {
            if (dot.pressEnabled)
                dot.Figure.Rock(late, 6, Tilts[i % Tilts.Length]);
        }
    }
}
