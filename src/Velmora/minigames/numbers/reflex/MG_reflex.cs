/*
 * Asks whether the expressions on two cards have the same value, and takes yes or no as the
 * answer. For each question MG_prepareQuestion draws from ReflexQuestions, stores the right button
 * in _correctBT and fills the cards. MG_processAnswer then turns the sign, and MG_showVerdict
 * colours the cards or adds the values. Both rely on what MG_prepareQuestion stored, so it must
 * run before them. MG_rest closes the cards at the end.
 */
using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>Do two expressions have the same value?</summary>
public sealed class MG_reflex : TapAnswerController<MG_reflex.ReflexConfig>
{
    /// <summary>Settings that makers of games can change.</summary>
    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class ReflexConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            // ReflexQuestions takes remainders by its number range and by the length of its top
            // codes, so neither may be 0. Empty bottom codes are allowed and give plain digits.
            z = Math.Max(z, 1);
            if (string.IsNullOrEmpty(a))
                a = "n";
            b ??= "";
        }
    }

    private const float BookCloses = 0.3f;

    private static readonly BoxStyle TruePaper = Styles.Paper with { LipColor = Look.Mint };

    internal Label questionLBL = null!,
        answerLBL = null!;

    /// <summary>Sign between the cards that shows whether they are equal.</summary>
    internal SignDisc sign = null!;
    internal RaisedButton yesButton = null!,
        noButton = null!;
    internal Audience animals = null!;

    private ReflexQuestions _questions = null!;
    private ReflexQuestions.Question _question;

    public override string MgKey => "reflex";

    protected override void MG_awake()
    {
        foreach (var button in new[] { yesButton, noButton })
            button.Clicked += () => MG_answer(button.Node);
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.1f;
        MgBurstRadius = MathF.Abs(yesButton.Node.Position.X);
        MG_tutorialText = "Does the top\nequal the bottom?";
        _questions = new ReflexQuestions(_gameConfig, MG_Random, MG_FormRandom);
    }

    protected override void MG_prepareQuestion(int i)
    {
        _question = _questions.Next(i);
        _correctBT = (_question.Equal ? yesButton : noButton).Node;
        questionLBL.Text = OperatorSign.InPrint(_question.Top);
        answerLBL.Text = OperatorSign.InPrint(_question.Bottom);
        sign.Show(OperatorSign.Question, Look.Ink);
        // A right answer to the question before has left the cards with a mint edge.
        foreach (var card in Cards)
            card.Get<Box>()!.Style = Styles.Paper;
        questionLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);
        answerLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack).Delay(0.1f);
    }

    private Node[] Cards => [questionLBL.Node.Parent!, answerLBL.Node.Parent!];

    /// <summary>Shows the right sign, also after a timeout. Buttons are marked only if the player answered.</summary>
    protected override bool MG_processAnswer()
    {
        sign.Flip(_correctBT == yesButton.Node ? OperatorSign.Equal : OperatorSign.Unequal, Look.Ink);
        return _clickedBT != null && base.MG_processAnswer();
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        animals.Judge(isCorrect);
        if (isCorrect)
        {
            foreach (var card in Cards)
                card.Get<Box>()!.Style = TruePaper;
            return;
        }
        Explain(questionLBL, _question.Worth.Top);
        Explain(answerLBL, _question.Worth.Bottom);
    }

    /// <summary>Adds the value to a card that shows an expression.</summary>
    private static void Explain(Label words, int worth)
    {
        var number = worth.ToString(CultureInfo.InvariantCulture);
        // A card that shows the plain number needs no addition: "7" stays, while "3+4" gets "= 7"
        // behind it. The colour tag needs Rich, which ReflexTemplate turns on.
        if (words.Text != number)
            words.Text += $" <#C2410C>= {number}";
    }

    protected override void MG_hurry(bool late) => sign.Node.Rock(late);

    /// <summary>Closes the cards like a book. The animals still look over them.</summary>
    protected override void MG_rest(bool timeIsUp)
    {
        var middle = (Cards[0].Box.Place + Cards[1].Box.Place) / 2;
        var (top, slope) = (Cards[0].Box.Place, MathF.Tan(float.DegreesToRadians(Cards[0].Angle)));
        // The animals go with the top card, which also turns level. Those further right stand
        // higher on its slope and must sink more: at 4 degrees and 116 units apart, 116 × 0.07 is
        // about 8 units more for each next animal. Here y grows upwards, so the slope is
        // subtracted.
        foreach (var animal in animals.Here)
            animal.Node.MoveBy(middle - top - new Vector2(0, slope * (animal.Node.Box.Place.X - top.X)), BookCloses);
        foreach (var card in Cards)
        {
            card.PlaceTo(middle, BookCloses);
            card.TurnTo(0, BookCloses);
        }
        questionLBL.FadeTo(0, BookCloses);
        answerLBL.FadeTo(0, BookCloses);
    }
}
