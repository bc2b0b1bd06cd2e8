/*
 * Runs a riddle in which rows of sums give pictures a value and the player taps the total of the
 * last row. PreloadAssetsRoutine loads the pictures, MG_initGame builds the empty rows, and
 * MG_prepareQuestion fills them from Riddle2Questions. While the player thinks, Hint repeats on a
 * timer until MG_showVerdict cancels it and reveals the values.
 */
using System.Globalization;

namespace Velmora;

/// <summary>Pictures stand for numbers: work them out row by row, then tap the result of the last row.</summary>
public sealed class MG_riddle2 : TapAnswerController<MG_riddle2.Riddle2Config>
{
    /// <summary>
    /// There is one row more than unknowns, and Riddle2Question.Tilts has four angles, so a higher
    /// limit needs more angles there.
    /// </summary>
    private const int MaxUnknowns = 3,
        LargestNumber = 99;
    private const float HintEvery = 4;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        ConfigurableAssetCollectionInfo collectionInfo { get; set; }
        int numberOfUnknowns { get; set; }
        int maxNumberRange { get; set; }
    }

    public sealed class Riddle2Config : QuestionGameConfig, IModData, IPictureGround
    {
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = GameBoard.Numbers;
        public ConfigurableAssetCollectionInfo collectionInfo { get; set; } = new() { assetKey = Fruits.Collection };
        public int numberOfUnknowns { get; set; } = 2;
        public int minNumberOfUnknowns = 1;
        public int maxNumberOfUnknowns = MaxUnknowns;

        /// <summary>Largest value of a picture, and largest factor before one.</summary>
        public int maxNumberRange { get; set; } = 11;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // The order matters, as Math.Clamp throws when its minimum exceeds its maximum. The
            // upper limit is settled first, then the lower one within it, then the number: limits
            // of 5 and 2 both end as 2.
            maxNumberOfUnknowns = Math.Clamp(maxNumberOfUnknowns, 1, MaxUnknowns);
            minNumberOfUnknowns = Math.Clamp(minNumberOfUnknowns, 1, maxNumberOfUnknowns);
            numberOfUnknowns = Math.Clamp(numberOfUnknowns, minNumberOfUnknowns, maxNumberOfUnknowns);
            maxNumberRange = Math.Clamp(maxNumberRange, 1, LargestNumber);
        }
    }

    /// <summary>Parent of the rows.</summary>
    internal Node _questionsRoot = null!;
    internal Audience animals = null!;

    private Riddle2Question[] _rows = [];
    private Riddle2Questions? _questions;
    private GameItems _items = null!;
    /// <summary>
    /// Hints given since the question appeared. It selects the unknown that hops next.
    /// </summary>
    private int _hinted;

    public override string MgKey => "riddle1";

    internal Riddle2Questions.Question Question { get; private set; } = null!;

    protected override async Task PreloadAssetsRoutine() =>
        _items = await GameItems.Load(
            _assetManager,
            Ground.Node,
            _gameConfig.backgroundInfo,
            _gameConfig.collectionInfo,
            atLeast: _gameConfig.numberOfUnknowns
        );

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.25f;
        MgWrongAnswerDelay = 0.5f;
        MgMarkFading = 0.1f;
        MgBurstRadius = 0.4f * Answers.Cell.X;
        // Makes the first question of a game start with fresh draws.
        _questions = null;
        // The rows have no content until the first question is shown.
        _questionsRoot.On = false;
        // Stack destroys the rows of an earlier game before it adds new ones.
        _rows = Riddle2Question.Stack(_questionsRoot, _gameConfig.numberOfUnknowns);
    }

    protected override void MG_prepareQuestion(int i)
    {
        // Created only now because it needs the number of loaded pictures.
        _questions ??= new Riddle2Questions(_gameConfig, _items.Count, MG_Random, MG_FormRandom);
        Question = _questions.Next(i);
        _questionsRoot.On = true;
        // Rows and question both have one entry more than there are unknowns, so the indexes
        // match. Only the last row hides its total.
        for (var r = 0; r < _rows.Length; r++)
        {
            _rows[r]
                .Show(
                    Question.Rows[r],
                    asked: r == _rows.Length - 1,
                    (cell, unknown) => _items.Show(cell, Question.Pictures[unknown], card: false)
                );
            _rows[r].Node.ScaleTo(1, 0.1f).From(default).Ease(GameBoard.Appearing).Delay(0.1f * (r + 1));
        }
        for (var k = 0; k < answerButtons.Count; k++)
        {
            // The options are consecutive: with a total of 26 and a FirstAnswer of 24 they run
            // from 24 to 27, and Correct is 2.
            answerButtons[k].Text = (Question.FirstAnswer + k).ToString(CultureInfo.InvariantCulture);
            answerButtons[k].Node.ScaleTo(1, 0.2f).From(default).Ease(GameBoard.Appearing).Delay(k < 2 ? 0.1f : 0);
        }
        _correctBT = answerButtons[Question.Correct].Node;
        _hinted = 0;
        // Without this, the timer of the last question could go on beside the new one.
        CancelCalls(Hint);
        CallLater(Hint, HintEvery, HintEvery);
    }

    /// <summary>Lets the same picture hop in each row, as a hint that it has the same value everywhere.</summary>
    private void Hint()
    {
        // With two unknowns the hints go 0, 1, 0 and so on. A row without that unknown stays
        // still.
        foreach (var (r, row) in _rows.Index())
            row.Hop(_hinted % Question.Values.Count, 0.15f * r);
        _hinted++;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        CancelCalls(Hint);
        // The values are shown after right and wrong answers alike, but the rows hop only after a
        // right one.
        foreach (var row in _rows)
            row.Reveal(Question.Values);
        _rows[^1].Solve();
        animals.Judge(isCorrect);
        if (!isCorrect)
            return;
        foreach (var row in _rows)
            row.Hop();
    }

    /// <summary>
    /// Only the last row shows a question mark.
    /// </summary>
    protected override void MG_hurry(bool late) => _rows[^1].Rock(late);

    /// <summary>Keeps the first row, because the animals sit on it.</summary>
    protected override void MG_rest(bool timeIsUp)
    {
        // The index restarts at 0 after the skip, so the second row leaves to the right, the third
        // to the left.
        foreach (var (i, row) in _rows.Skip(1).Index())
            row.SlideOff(i % 2 == 0 ? 1 : -1);
    }
}
