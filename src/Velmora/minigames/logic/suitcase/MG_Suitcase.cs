/*
 * Shows a packed suitcase and a turned, perhaps mirrored copy that lacks one fruit, and asks for
 * the cell where it belongs. MG_initGame builds both baskets with the same grid, so one cell index
 * means the same place in each, however the second one is turned. MG_prepareQuestion draws a
 * question, fills both baskets and hides the first fruit in the turned one. A tap goes to
 * MG_answer, MG_processAnswer may accept a mirror twin, and MG_showVerdict reveals the fruit in
 * Correct.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Where does the missing fruit belong in the turned suitcase?</summary>
public sealed class MG_Suitcase : TapAnswerController<MG_Suitcase.SuitcaseConfig>
{
    private const float SpinTime = 0.35f,
        PackTime = 0.2f,
        FoundTime = 1;
    private const int MaxLines = 5;

    public interface IModData : IThemeModData, IGameOptions;

    public sealed class SuitcaseConfig : QuestionGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = new([new("#4CDDA0", 0), new("#36C2C2", 0.431f), new("#0773A1", 1)]);
        public ConfigurableAssetCollectionInfo collectionInfo { get; set; } = new() { assetKey = Fruits.Collection };
        public int numRows = 3;
        public int numColumns = 3;
        public int numFruits = 5;
        public float rotationIncrements = 90;
        public int minRotationMultiplier = 1;

        /// <summary>Exclusive upper limit for the drawn multiplier.</summary>
        public int maxRotationMultiplier = 4;
        public int maxMirrorCheckValue = 100;

        /// <summary>The suitcase is mirrored if the drawn number is above this.</summary>
        public int mirrorThreshold = 50;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            numRows = Math.Clamp(numRows, 2, MaxLines);
            numColumns = Math.Clamp(numColumns, 2, MaxLines);
            // Needs the clamped rows and columns, as there cannot be more fruit than cells.
            numFruits = Math.Clamp(numFruits, 1, numRows * numColumns);
            // The remainder keeps its sign and drops full turns: 450 becomes 90, and -90 stays.
            // NaN and infinity fall back to 90.
            rotationIncrements = float.IsFinite(rotationIncrements) ? rotationIncrements % 360 : 90;
            minRotationMultiplier = Math.Clamp(minRotationMultiplier, 0, 360);
            // The upper limit is exclusive, so it must exceed the minimum by at least 1. The
            // minimum is clamped first and is at most 360, which keeps this range valid.
            maxRotationMultiplier = Math.Clamp(maxRotationMultiplier, minRotationMultiplier + 1, 361);
            maxMirrorCheckValue = Math.Max(maxMirrorCheckValue, 1);
        }
    }

    internal SuitcaseBasket _originalBasket = null!,
        _rotatedBasket = null!;

    /// <summary>The missing fruit, and its card.</summary>
    internal Node _questionCell = null!,
        _questionCard = null!;

    private GameItems _items = null!;

    public override string MgKey => "suitcase";

    internal SuitcaseQuestions.Question Question { get; private set; } = null!;
    internal SuitcaseCell Correct { get; private set; } = null!;

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (0.5f, 0.75f);
        _originalBasket.Build(_gameConfig.numColumns, _gameConfig.numRows);
        _rotatedBasket.Build(_gameConfig.numColumns, _gameConfig.numRows);
        // Only the turned basket gets listeners, so only its free cells show the dashed outline.
        foreach (var cell in _rotatedBasket.Cells)
            cell.RegisterClickListener(() => MG_answer(cell.Node));
    }

    /// <summary>
    /// At least one item is needed because each question reads Fruits[0].
    /// </summary>
    protected override async Task PreloadAssetsRoutine() =>
        _items = await GameItems.Load(_assetManager, Ground.Node, _gameConfig.backgroundInfo, _gameConfig.collectionInfo, atLeast: 1);

    protected override void MG_prepareQuestion(int i)
    {
        Question = SuitcaseQuestions.Next(_items.Count, _gameConfig, MG_Random);
        // Clearing also makes all cells interactive again, so it has to come before the filled
        // ones are locked below.
        foreach (var cell in _originalBasket.Cells.Concat(_rotatedBasket.Cells))
            cell.Clear();
        foreach (var (fruit, cell) in Question.Fruits)
        {
            _originalBasket.Cells[cell].SetIcon(_items, fruit);
            _rotatedBasket.Cells[cell].SetIcon(_items, fruit);
            _rotatedBasket.Cells[cell].IsInteractive = false;
        }
        _ = _items.Show(_questionCell, Question.Fruits[0].Fruit, card: false);
        // A right answer shrinks this fruit to 0, so leftover tweens are stopped and the full
        // scale is restored.
        Tweens.KillAll(_questionCell);
        _questionCell.Scale = Vector2.One;
        Correct = _rotatedBasket.Cells[Question.Fruits[0].Cell];
        // The icon is set but switched off, so HighlightIcon only has to switch it on. The cell is
        // reopened because the loop above locked it.
        Correct.ToggleIcon(false);
        Correct.IsInteractive = true;
        _correctBT = Correct.Node;
        // The suitcase is empty while it turns, so that players cannot follow a fruit.
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        // The turn adds to the present angle: 90 and then 180 leave the basket at 270. Mirroring
        // is set anew each time.
        _rotatedBasket.Turn(Question.Turn, Question.IsMirrored, SpinTime);
        foreach (var cell in _originalBasket.Cells)
            cell.Pop(0, PackTime);
        foreach (var cell in _rotatedBasket.Cells)
            cell.Pop(SpinTime, PackTime);
        _questionCard.ScaleTo(1, PackTime).From(default).Ease(Ease.OutBack).Delay(SpinTime);
    }

    /// <summary>
    /// Twin mirrors the column: with 3 columns, cell 3 pairs with cell 5. If the player tapped that
    /// cell, Correct and _correctBT change before the base method runs, and MG_showVerdict then
    /// highlights the tapped cell.
    /// </summary>
    protected override bool MG_processAnswer()
    {
        // Both cells look equally right, so the player's choice counts.
        if (Question.Twin(_gameConfig.numColumns) is { } twin && _rotatedBasket.Cells[twin].Node == _clickedBT)
        {
            Correct = _rotatedBasket.Cells[twin];
            Correct.SetIcon(_items, Question.Fruits[0].Fruit);
            _correctBT = _clickedBT;
        }
        return base.MG_processAnswer();
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        // Runs for a wrong answer too, so the player sees the solution.
        Correct.HighlightIcon(FoundTime);
        if (isCorrect)
        {
            // The fruit moves from the card into the suitcase.
            _questionCell.ScaleTo(0, PackTime).Ease(Ease.InBack);
            particlesBurst.AnimateParticleFX(Correct.Node, 0, MgCorrectAnswerDelay, Correct.Node.Box.Size.X, true);
        }
        else if (_clickedBT != null)
        {
            MG_wrongAnswerShake(_clickedBT, 20);
        }
    }

    protected override void MG_hurry(bool late) => _questionCard.Rock(late, 3, period: 1);
}
