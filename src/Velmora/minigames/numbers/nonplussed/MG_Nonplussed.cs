/*
 * Runs the game in which a chain of sums is solved by tapping one of three balls. MG_initGame
 * creates the question source and lays stones for its whole range; MG_prepareQuestion then writes
 * each chain on the slate and its values and colours on the balls. MG_showVerdict lets the frog
 * follow the chain, adds the result and dims the balls that don't matter. The same balls serve all
 * questions, so each question must reset their text, colour, opacity and scale.
 */
using System.Globalization;

namespace Velmora;

/// <summary>Work out a chain of sums and differences and tap the ball with the result.</summary>
public sealed class MG_Nonplussed : TapAnswerController<MG_Nonplussed.nonplussedConfig>
{
    private const int MaxTerms = 12;
    private const float BallHop = 60,
        BallRise = 0.14f;

    /// <summary>Colours of the balls. Their number is part of the seeded puzzle, because the colours are drawn.</summary>
    private static readonly Rgba[] palette = [Look.Coral, Look.Gold, Look.Sky, Look.Mint, "#FF9AC8"];

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class nonplussedConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            // 0 is allowed: no term is drawn, and the chain is just the one term that reaches the
            // result, such as "2".
            x = Math.Clamp(x, 0, MaxTerms);
        }
    }

    internal Label questionLabel = null!;
    internal AnswerTile[] _buttons = [];
    internal SteppingStones stones = null!;

    private NonplussedQuestions _questions = null!;

    public override string MgKey => "nonplussed";

    internal NonplussedQuestions.Question Question { get; private set; } = null!;

    public static NonplussedQuestions Questions(nonplussedConfig config, ISeededRandom random) => new(config.x, palette.Length, random);

    protected override void MG_awake()
    {
        // Attached once, because the balls are reused; doing so for each question would send a tap
        // several times.
        foreach (var button in _buttons)
            button.Button.Clicked += () => MG_answer(button.Node);
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Pick the Correct Answer";
        MgCorrectAnswerDelay = 0.8f;
        MgBurstRadius = 80;
        questionLabel.Text = "";
        _questions = Questions(_gameConfig, MG_Random);
        // The range depends on the number of terms, so the questions have to exist first.
        stones.Lay(_questions.Lowest, _questions.Highest);
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = _questions.Next();
        stones.Begin();
        // Short lines allow larger letters.
        var inLine = Question.Chain.Count % 2 == 0 ? 2 : 3;
        // Rounds up: 4 terms fill 2 lines of two, 5 terms need 2 lines of up to three.
        questionLabel.MaxLines = (Question.Chain.Count + inLine - 1) / inLine;
        // InLines sees signs and numbers as separate words and breaks before every second or third
        // sign's turn: with two terms a line, "3 − 2 + 2 − 1" breaks at the fourth word, the
        // second plus or minus.
        questionLabel.Text = InLines(OperatorSign.InPrint(Question.Text), inLine)
            .Replace("+", "<#37FFCA>+<#fff>")
            .Replace("−", "<#37FFCA>−<#fff>");
        questionLabel.Node.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack);
        for (var k = 0; k < _buttons.Length; k++)
        {
            var button = _buttons[k];
            Tweens.Kill(button.Node);
            button.Text = Question.Values[k].ToString(CultureInfo.InvariantCulture);
            button.Color = palette[Question.Colors[k]];
            button.Group.Alpha = 1;
            button.Node.ScaleTo(1, 0.2f).From(default).Ease(GameBoard.Appearing).Delay(MG_AnimRNG.Next(0.2f));
        }
        _correctBT = _buttons[Question.Correct].Node;
    }

    /// <summary>Breaks the chain into lines. Each except the first begins with a sign.</summary>
    private static string InLines(string chain, int terms) =>
        string.Concat(chain.Split(' ').Select((word, i) => ((i + 1) % (2 * terms) == 0 ? "\n" : " ") + word)).TrimStart();

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        stones.Follow(Question.Chain, isCorrect);
        // Appended to the chain; the next question replaces the whole text and so removes it.
        questionLabel.Text += FormattableString.Invariant($" <#FFD15C>= {Question.Values[Question.Correct]}");
        foreach (var button in _buttons)
        {
            if (button.Node != _correctBT && button.Node != _clickedBT)
                button.Group.Alpha = 0.5f;
        }
        if (!isCorrect)
            return;
        // The ball hits the slate.
        _correctBT!.Hop(BallHop, 2 * BallRise);
        // The delay is half the time of the hop, so the slate is pushed when the ball is at its
        // highest.
        questionLabel.Node.Parent!.PunchPlace(new(0, 16), 0.4f, 3, 0.5f).Delay(BallRise);
    }

    protected override void MG_hurry(bool late)
    {
        // Cancelling first keeps a repeated warning from scheduling the hops twice, and is all
        // that is needed when late is false.
        CancelCalls(HopInTurn);
        if (late)
            CallLater(HopInTurn, 0, 1);
    }

    private void HopInTurn() => _buttons.Select(button => button.Node).HopInTurn(between: 0.15f);
}
