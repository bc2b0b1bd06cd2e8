/*
 * Shows dots one by one and checks that they are tapped in the same order. MG_prepareQuestion
 * starts PopUp, which fills _dots in order of appearance; that list is the solution, and
 * nextDotIndex is how far the player has come in it. DotOnClick compares each tap with Next and
 * moves the index on, or ends the answer at a mistake. MG_processAnswer then makes the next
 * sequence longer or shorter, so numberOfDots carries over from question to question.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Dots appear one after another and fall asleep: tap them in the same order.</summary>
public sealed class MG_dotSequence : MiniGameController<MG_dotSequence.dotSequenceConfig>
{
    /// <summary>Limit of `dotCount`. Each dot draws a place, also when all places are taken.</summary>
    private const int MaxDraws = 1000;

    private const int Columns = 3,
        Places = 12,
        FewestDots = 2;

    /// <summary>Distance between neighbouring places in both directions.</summary>
    internal const float Pitch = 233;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo dotShapeInfo { get; set; }
    }

    public sealed class dotSequenceConfig : QuestionGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo dotShapeInfo { get; set; } = new() { key = "cactus" };
        public Gradient gradient { get; set; } = new("#0CCCAD", "#00548E");

        /// <summary>Number of dots in the first question.</summary>
        public int dotCount = 2;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            dotCount = Math.Clamp(dotCount, 1, MaxDraws);
        }
    }

    internal DotSequenceButton _dotButtonTemplate = null!;
    internal Node _dotsContainer = null!;
    internal AnswerPointerWG answerPointer = null!;
    internal AnswerCelebrationWG answerCelebrationWG = null!;
    internal Spectator fox = null!;

    private readonly List<DotSequenceButton> _dots = [];
    private int numberOfDots,
        nextDotIndex;

    public override string MgKey => "dotsequence";

    /// <summary>The dot to tap next; null if there is none.</summary>
    internal DotSequenceButton? Next => _dots.ElementAtOrDefault(nextDotIndex);
    internal IReadOnlyList<DotSequenceButton> Dots => _dots;

    /// <summary>
    /// Compares with the dots that really appeared, not with numberOfDots, which can start above
    /// the 12 places if dotCount is large.
    /// </summary>
    private bool IsComplete => nextDotIndex == _dots.Count;

    protected override Task PreloadAssetsRoutine() => _dotButtonTemplate.Show(_assetManager, _gameConfig.dotShapeInfo, "cactus");

    protected override void MG_initGame()
    {
        answerCelebrationWG.Hide();
        numberOfDots = _gameConfig.dotCount;
        MgCorrectAnswerDelay = 0.6f;
        MG_tutorialText = "Tap the dots\nin order of appearance!";
        MG_defaultAnimationForCorrectAnswer = false;
    }

    protected override void MG_prepareQuestion(int i)
    {
        answerCelebrationWG.Hide();
        answerPointer.Hide(this);
        MG_waitForQuestion = true;
        nextDotIndex = 0;
        Run(PopUp());
    }

    private IEnumerator<Wait> PopUp()
    {
        foreach (var dot in _dots)
            dot.Node.Destroy();
        _dots.Clear();
        yield return Wait.Seconds(0.5f);
        foreach (var place in FreePlaces.Draw(numberOfDots, Places, MG_Random))
        {
            var dot = _dotButtonTemplate.Node.Clone(_dotsContainer).Get<DotSequenceButton>()!;
            // Turns a place number into a column and row around the middle of the container. Place
            // 0 gives (-233, -466), place 7 gives (0, 0) and place 11 gives (233, 233).
            dot.Node.Position = Pitch * new Vector2(place % Columns - 1, place / Columns - 2);
            dot.pressEnabled = false;
            dot.Lit = true;
            dot.NotifyOnPointerDown(() => DotOnClick(dot));
            dot.Node.On = true;
            dot.Node.ScaleTo(1, 0.2f).From(new(0.1f)).Ease(GameBoard.Appearing);
            // The order of adding is the order in which the dots must be tapped, so nothing may
            // sort or shuffle this list.
            _dots.Add(dot);
            _soundManager.PlaySound(MiniGameSoundId.Bubble);
            yield return Wait.Seconds(0.4f);
        }
        yield return Wait.Seconds(0.5f);
        // All dots fall asleep together only after the last has appeared, and cannot be pressed
        // before that. With two dots the display takes 0.5 + 2 * 0.4 + 0.5 + 0.2 = 2 seconds until
        // the question is released.
        foreach (var dot in _dots)
        {
            dot.Lit = false;
            MG_pulseClickedButton(dot.Node, 0.2f, 0.2f, resetScaleBefore: false);
            dot.pressEnabled = true;
        }
        yield return Wait.Seconds(0.2f);
        _soundManager.PlaySound(MiniGameSoundId.Ready);
        MG_waitForQuestion = false;
    }

    private void DotOnClick(DotSequenceButton dot)
    {
        if (!MG_waitForAnswer)
            return;
        // Any dot but the next one is a mistake, even if its turn comes later. Next still points
        // to the dot that was due, which ShowDue needs afterwards.
        if (dot != Next)
        {
            MG_waitForAnswer = false;
            answerPointer.ShowMistake(dot.Node);
            MG_wrongAnswerShake(dot.Node, 20);
            return;
        }
        // The pitch gets the index before it is raised, so the first tap passes 0. From here on
        // Next is the following dot, or null after the last.
        _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(nextDotIndex++));
        dot.Lit = true;
        dot.pressEnabled = false;
        MG_pulseClickedButton(dot.Node, 0.2f, 0.2f, resetScaleBefore: false);
        if (IsComplete)
            MG_waitForAnswer = false;
    }

    protected override bool MG_processAnswer()
    {
        // One dot more after a correct answer, one less after a wrong one, within 2 to 12. Two
        // dots become three if correct and stay two if wrong; a start with 40 goes to 12 either
        // way.
        numberOfDots = Math.Clamp(numberOfDots + (IsComplete ? 1 : -1), FewestDots, Places);
        if (IsComplete)
        {
            answerCelebrationWG.Animate(0);
            fox.Cheer();
        }
        else
        {
            // Next is not null here: an incomplete answer means that the index is still inside the
            // list.
            ShowDue(Next!);
            fox.Pity();
        }
        return IsComplete;
    }

    /// <summary>Wakes the dot that the player should have tapped.</summary>
    private void ShowDue(DotSequenceButton due)
    {
        due.Lit = true;
        due.Figure.Hop();
        MG_gamesController.AnimateAnswerPointers([due.Node], correctlyAnswered: true, 200);
    }

    protected override void MG_hurry(bool late)
    {
        // Tapped dots are no longer pressable and stay still, so the rocking shows what is left to
        // tap.
        foreach (var dot in _dots)
        {
            if (dot.pressEnabled)
                dot.Figure.Rock(late, 4);
        }
    }

    protected override void MG_rest(bool timeIsUp)
    {
        // Each dot starts 0.05 seconds after the one before, which sends a wave through them in
        // order of appearance.
        foreach (var (i, dot) in _dots.Index())
            dot.Node.Hop(delay: i * 0.05f);
    }
}
