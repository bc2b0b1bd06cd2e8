/*
 * Runs a game in which numbered sheep are tapped in ascending order. MG_startGame gets a shuffled
 * order from CountingSheep and stores the buttons by number, so _nextSheepIndex is both the next
 * target and the count of right taps. OnButtonPress handles each tap: a wrong one goes to Startle,
 * which may lock the flock through _startledUntil, and a right one adds points and moves on. The
 * last right tap starts Celebrate, which sets _gameIsCompleted only after its animations have had
 * time to play.
 */
namespace Velmora;

/// <summary>Tap numbered sheep from the lowest to the highest.</summary>
public sealed class MG_Counting : StepGameController<MG_Counting.CountingConfig>
{
    private const int Columns = 3,
        MaxSheep = 100;
    private const float IdleEvery = 2,
        CelebrationDelay = 1;

    /// <summary>
    /// Seconds for which a wrong tap startles the sheep. The first mistake affects only the tapped sheep. After further ones
    /// within `Soon` seconds the whole flock ignores taps, each time longer, so that tapping at random does not pay.
    /// </summary>
    private const float StartledTime = 1,
        LongestStartled = 3,
        Soon = 4;

    private const string StockSheep = "Kawaii_sheep001";

    /// <summary>
    /// CountingConfig and ModPreview_Counting.Config both implement this, so a new option needs a
    /// property in each.
    /// </summary>
    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo shapeInfo { get; set; }
        ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        int numSelection { get; set; }
    }

    public sealed class CountingConfig : StepGameConfig, IModData, IPictureGround
    {
        public ConfigurableMinigameAssetInfo shapeInfo { get; set; } = new() { key = StockSheep };
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = new([new("#E880FA", 0), new("#8377FC", 0.55f), new("#251D71", 1)]);
        public int numSelection { get; set; } = 9;

        /// <summary>Codes for the forms of numbers. One is drawn for each sheep.</summary>
        public string equationOperators = "nnnn+-";

        /// <summary>
        /// CountingSheep picks a random character of equationOperators, which fails on an empty
        /// string, and the divisor in Window is at least 1 only if numSelection is.
        /// </summary>
        public override void Clamp()
        {
            timer = Math.Max(timer, 1);
            numSelection = Math.Clamp(numSelection, 1, MaxSheep);
            if (string.IsNullOrEmpty(equationOperators))
                equationOperators = "n";
        }

        /// <summary>Points for a tap. The time for the most points gets shorter with each sheep.</summary>
        /// <param name="tapped">Number of sheep tapped so far, including this one.</param>
        public int TapPoints(float seconds, int tapped) => StepPoints(seconds, Window(tapped));

        /// <summary>
        /// The divisor grows by one with each sheep. With timer 90 and 9 sheep, the first has 90 /
        /// 9 = 10 seconds and the last 90 / 17, about 5.3.
        /// </summary>
        public float Window(int tapped) => (float)timer / (numSelection + tapped - 1);
    }

    internal MG_GridSizer grid = null!;
    internal AnswerCelebrationWG answerCelebrationWG = null!;

    private CounterButton[] _counterButtons = [];
    private int _nextSheepIndex,
        _mistakesInRow;
    /// <summary>
    /// Both are times of _gridTimer. Negative infinity makes the first mistake start a new run.
    /// </summary>
    private float _startledUntil,
        _lastMistake = float.NegativeInfinity;

    public override string MgKey => "counting";

    /// <summary>The sheep to tap next.</summary>
    internal CounterButton Next => _counterButtons[_nextSheepIndex];

    internal IReadOnlyList<CounterButton> Sheep => _counterButtons;

    protected override (int Right, int Of) MG_achieved => (_nextSheepIndex, _counterButtons.Length);

    protected override async Task PreloadAssetsRoutine()
    {
        await GameItems.LoadBackground(_assetManager, Ground.Node, _gameConfig.backgroundInfo);
        await _assetManager.PreloadAsset(_gameConfig.shapeInfo);
    }

    protected override void MG_initGame()
    {
        answerCelebrationWG.Hide();
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Tap the sheep in order\nfrom lowest to highest!";
        MgCorrectAnswerDelay = 2;
        MgWrongAnswerDelay = 1.5f;
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        var order = CountingSheep.Make(_gameConfig.numSelection, _gameConfig.equationOperators, MG_Random, MG_FormRandom);
        // Rounds up, so that 10 sheep get 4 rows of 3.
        grid.Init(Columns, (order.Length + Columns - 1) / Columns);
        _counterButtons = new CounterButton[order.Length];
        for (var i = 0; i < order.Length; i++)
        {
            var (number, text) = order[i];
            // The index comes from the number, while i is the place in the grid: an order of 3, 1,
            // 2 fills indexes 2, 0, 1.
            var sheep = _counterButtons[number - 1] = CounterButton.New(grid.Node, text, low: i % Columns == 1);
            if (_gameConfig.shapeInfo.key == PlayerImageMinigameAsset.Card)
                sheep.KeepWithinCell();
            // Not awaited, so the loop goes on while the picture loads.
            _ = GameItems.LoadOne(_assetManager, sheep.AssetParent, _gameConfig.shapeInfo, StockSheep);
            sheep.button.Clicked += () => OnButtonPress(sheep);
            sheep.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);
        }
        CallLater(Idle, IdleEvery, IdleEvery);
        yield return Wait.Frame;
    }

    private IEnumerable<CounterButton> Awake => _counterButtons.Where(sheep => !sheep.Asleep);

    /// <summary>Lets a random sheep blink, look around or eat.</summary>
    private void Idle()
    {
        var awake = Awake.Where(sheep => sheep.button.Interactable).ToList();
        if (awake.Count > 0 && !_gameIsCompleted)
            MG_AnimRNG.GetRandomFromList(awake).Do(MG_AnimRNG.GetRandomFromList(LivingSheep.Idle));
    }

    protected override void MG_hurry(bool late)
    {
        // Cancelling first leaves a single schedule when this is called again, and with late false
        // it just stops the hopping.
        CancelCalls(HopInTurn);
        if (late)
            CallLater(HopInTurn, 0, 1);
    }

    private void HopInTurn() => Awake.Select(sheep => sheep.AssetParent).HopInTurn();

    /// <summary>Lets all sheep sleep and breathe slowly at the end.</summary>
    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var sheep in _counterButtons)
        {
            sheep.GoToSleep();
            sheep.AssetParent.Breathe(true, 1.04f, 1.6f);
        }
    }

    private void OnButtonPress(CounterButton tapped)
    {
        // Must come before Next is read: after the last right tap the index equals the length, and
        // Next would be out of range. It also blocks taps during Celebrate, while _gameIsCompleted
        // is still false.
        if (TimeRemaining <= 0 || _gameIsCompleted || _nextSheepIndex == _counterButtons.Length)
            return;
        // Taps during the lock return before Startle, so they neither count as mistakes nor
        // lengthen it.
        if (_gridTimer.CurrentTime < _startledUntil)
            return;
        if (tapped != Next)
        {
            tapped.MarkAsWrong(Startle(tapped));
            MG_wrongAnswerShake(tapped.Node, 20);
            MG_processWrongAnswer(false);
            return;
        }
        tapped.MarkAsCorrect();
        MG_pulseClickedButton(tapped.Node, 0.2f, 0.2f, false);
        // Raised before Window is called, which counts the current sheep, so the first tap passes
        // 1.
        _nextSheepIndex++;
        var points = MG_addStepPoints(_gameConfig.Window(_nextSheepIndex));
        var effect = PointsManager
            ?.GetPooledObject()
            ?.SetPointsValue(points)
            .SetStartPositionWorldSpace(tapped.Node.WorldPosition)
            .SetMoveDistance(tapped.OverHead)
            .Animate();
        if (_nextSheepIndex < _counterButtons.Length)
            _soundManager.PlaySound(MiniGameSoundId.Bubble);
        else
            Run(Celebrate(effect));
    }

    /// <returns>Seconds for which the tapped sheep is startled.</returns>
    private float Startle(CounterButton tapped)
    {
        var now = _gridTimer.CurrentTime;
        // Only time ends a run, counted from the latest mistake; a right tap in between does not.
        // Mistakes at 10, 12 and 15 seconds startle for 1, 2 and 3 seconds, and a fourth at 18.5
        // for 3 again.
        _mistakesInRow = now - _lastMistake < Soon ? _mistakesInRow + 1 : 1;
        _lastMistake = now;
        var startled = MathF.Min(StartledTime * _mistakesInRow, LongestStartled);
        if (_mistakesInRow == 1)
            return startled;
        _startledUntil = now + startled;
        foreach (var sheep in Awake.Where(sheep => sheep != tapped))
            sheep.TurnAway(startled);
        return startled;
    }

    private IEnumerator<Wait> Celebrate(Sequence? effect)
    {
        MG_playing = false;
        _gridTimer.StopTimer();
        // The bonus stops above the check mark.
        effect = MG_addCompletionBonus(
            effect,
            bonus => bonus.SetMoveDistance(new(0, 240)).SetStartPositionWorldSpace(answerCelebrationWG.Node.WorldPosition)
        );
        _soundManager.PlaySound(MiniGameSoundId.CorrectAnswer);
        answerCelebrationWG.Animate(CelebrationDelay);
        CallLater(() => _soundManager.PlaySound("puzzleComplete"), CelebrationDelay);
        // Waits the 2 seconds set in MG_initGame, or longer if the points animation needs it. The
        // effect is null if no pooled object was available, and then counts as 0.
        yield return Wait.Seconds(MathF.Max(MgCorrectAnswerDelay, effect?.Length ?? 0));
        _gameIsCompleted = true;
    }
}
