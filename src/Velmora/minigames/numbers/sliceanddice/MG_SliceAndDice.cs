using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>Add the white dice, subtract the red ones and tap the result.</summary>
public sealed class MG_SliceAndDice : TapAnswerController<MG_SliceAndDice.SliceAndDiceConfig>
{
    private const int MaxColumns = 8,
        MaxRedDice = 9,
        Sides = 6;

    /// <summary>Scale of the dice while the calculation is shown below them.</summary>
    private const float SolvedScale = 0.84f;
    private const float TakingTime = 0.5f;
    private static readonly Rgba _neutralColor = "#FFE3A3";

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class SliceAndDiceConfig : QuestionGameConfig, IModData
    {
        public Gradient gradient { get; set; } = new("#7C67FC", "#5748AF");

        // The upper limits are exclusive.
        public int redDiceCountMin = 3;
        public int redDiceCountMax = 5;

        /// <summary>Number of dice that are created before the round. More are added when a question needs them.</summary>
        public int dicePoolSize = 16;
        public int numGridColumns = 4;
        public int numGridRows = 4;
        public int minDiceValue = 1;
        public int maxDiceValue = Sides + 1;
        public int maxAnswerValue = SliceAndDiceQuestions.Answers;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            redDiceCountMin = Math.Clamp(redDiceCountMin, 0, MaxRedDice);
            redDiceCountMax = Math.Clamp(redDiceCountMax, redDiceCountMin, MaxRedDice + 1);
            dicePoolSize = Math.Clamp(dicePoolSize, 0, 100);
            numGridColumns = Math.Clamp(numGridColumns, 1, MaxColumns);
            numGridRows = Math.Clamp(numGridRows, 1, MaxColumns);
            minDiceValue = Math.Clamp(minDiceValue, 1, Sides);
            maxDiceValue = Math.Clamp(maxDiceValue, Math.Max(minDiceValue, 2), Sides + 1);
            // Without red dice an answer can be as high as the largest value of a die.
            maxAnswerValue = Math.Clamp(maxAnswerValue, redDiceCountMin == 0 ? maxDiceValue : 1, SliceAndDiceQuestions.Answers);
        }
    }

    internal MG_GridSizer _diceGrid = null!;
    internal Spectator fox = null!;

    /// <summary>Shows the calculation after the answer.</summary>
    internal Node _sum = null!;

    private readonly List<DieWG> _dice = [];
    private SliceAndDiceQuestions _questions = null!;

    public override string MgKey => "sliceanddice";

    internal SliceAndDiceQuestions.Question Question { get; private set; } = null!;

    protected override void MG_initGame()
    {
        MgCorrectAnswerDelay = 0.8f;
        MgMarkFading = 0.1f;
        MgBurstRadius = 80;
        MG_defaultAnimationForCorrectAnswer = false;
        for (var i = 0; i < answerButtons.Count; i++)
        {
            answerButtons[i].Text = i.ToString(CultureInfo.InvariantCulture);
            answerButtons[i].Color = _neutralColor;
        }
        while (_dice.Count < _gameConfig.dicePoolSize)
            AddDie();
        _questions = new SliceAndDiceQuestions(_gameConfig, MG_Random);
    }

    private void AddDie() => _dice.Add(new Node("Die", new Node("Place", _diceGrid.Node) { On = false }).Add<DieWG>());

    protected override void MG_prepareQuestion(int i)
    {
        Question = _questions.Next();
        for (var k = 0; k < answerButtons.Count; k++)
            answerButtons[k].Node.ScaleTo(1, 0.3f).From(default).Ease(GameBoard.Appearing).Delay(Question.Delays[k]);
        _correctBT = answerButtons[Question.Answer].Node;

        var (positive, count) = (Question.Positive.Count, Question.Positive.Count + Question.Negative.Count);
        // Fills the rows evenly: four dice become two and two, not three and one.
        var rows = (count + _gameConfig.numGridRows - 1) / _gameConfig.numGridRows;
        _diceGrid.Init(Math.Min(_gameConfig.numGridColumns, (count + rows - 1) / rows), rows);
        _sum.On = false;
        Tweens.KillAll(_diceGrid.Node);
        _diceGrid.Node.Scale = Vector2.One;
        while (_dice.Count < count)
            AddDie();
        for (var k = 0; k < _dice.Count; k++)
        {
            var die = _dice[k];
            die.Node.Parent!.On = k < count;
            if (k >= count)
                continue;
            Lay(die.Node, k, count);
            Throw(die, k < positive ? Question.Positive[k] : Question.Negative[k - positive], k >= positive);
        }
        _soundManager.PlaySound("dice");
    }

    /// <summary>
    /// Positions a die. Dice of a single row alternate between high and low, which leaves room for larger ones. Two dice are
    /// largest side by side.
    /// </summary>
    private void Lay(Node die, int index, int count)
    {
        var (tray, cell) = (_diceGrid.Node.Box.CurrentSize, _diceGrid.Grid.Cell);
        if (count > Math.Min(_gameConfig.numGridColumns, _gameConfig.numGridRows))
        {
            (die.Box.Size, die.Position) = (cell, Vector2.Zero);
            return;
        }
        var inTurns = count > 2;
        var height = inTurns ? tray.Y / 2 : tray.X / 2;
        var size = new Vector2(MathF.Min(2 * tray.X / (count + 1), height), height);
        var apart = (tray.X - size.X) / Math.Max(count - 1, 1);
        var fromPlace = apart - cell.X - _diceGrid.Grid.Spacing.X;
        die.Box.Size = size;
        die.Position = new((index - (count - 1) / 2f) * fromPlace, inTurns ? (index % 2 == 0 ? size.Y / 2 : -size.Y / 2) : 0);
    }

    /// <summary>Sets the die and lets it roll in.</summary>
    private void Throw(DieWG die, int value, bool negative)
    {
        die.Set(value, negative);
        var (angle, delay) = (MG_AnimRNG.Range(-5f, 5f), MG_AnimRNG.Next(0.2f));
        die.Node.SpinTo(angle, 0.45f).From(angle + MG_AnimRNG.Range(120f, 270f)).Ease(Ease.OutBack).Delay(delay);
        die.Node.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack).Delay(delay);
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        _sum.On = true;
        _sum.FindChild<Label>()!.Text = FormattableString.Invariant(
            $"{Question.Positive.Sum()} − {Question.Negative.Sum()} = {Question.Answer}"
        );
        _sum.ScaleTo(1, 0.2f).From(new(0.5f)).Ease(Ease.OutBack);
        _diceGrid.Node.ScaleTo(SolvedScale, 0.2f).Ease(Ease.OutBack);
        var taken = Question.Negative.Sum();
        TweenExtensions.Value(_diceGrid.Node, () => 0f, pips => Take((int)pips), taken, TakingTime).Ease(Ease.Linear);
        fox.React(isCorrect);
        if (!isCorrect)
            Answers.DimAllBut(_correctBT, _clickedBT, 0.35f);
    }

    /// <summary>Removes one white pip for each red one. The remaining ones are the answer.</summary>
    private void Take(int pips)
    {
        Take(0, Question.Positive, pips);
        Take(Question.Positive.Count, Question.Negative, pips);
    }

    private void Take(int first, IReadOnlyList<int> values, int pips)
    {
        foreach (var (i, value) in values.Index())
        {
            _dice[first + i].Taken = pips;
            pips = Math.Max(pips - value, 0);
        }
    }

    /// <summary>Rocks the red dice when time is short.</summary>
    protected override void MG_hurry(bool late)
    {
        foreach (var die in _dice.Skip(Question.Positive.Count).Take(Question.Negative.Count))
            die.Node.Rock(late, 5);
    }
}
