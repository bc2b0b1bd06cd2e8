/*
 * Runs a game in which the player taps the one of four tiles whose value equals that of the card
 * above. MG_initGame builds a Reflex2Questions from the config, and MG_prepareQuestion draws a
 * question from it, fills card and tiles and marks the right tile in _correctBT. MG_showVerdict
 * then reads that same _question, so it relies on a question having been prepared first.
 */
namespace Velmora;

/// <summary>Which of four tiles has the same value as the card above?</summary>
public sealed class MG_reflex2 : TapAnswerController<MG_reflex2.Reflex2Config>
{
    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class Reflex2Config : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            // Reflex2Questions draws its numbers from 1 up to this bound.
            z = Math.Max(z, 1);
            // Reflex2Questions takes positions in both code strings modulo their length, so an
            // empty one would divide by zero.
            if (string.IsNullOrEmpty(a))
                a = "n";
            if (string.IsNullOrEmpty(b))
                b = "n";
        }
    }

    private const float JumpTilt = 4,
        LargestWords = 190;

    internal Label questionLBL = null!;
    internal Audience twins = null!;

    /// <summary>Value of each tile, shown after a mistake.</summary>
    internal Label[] worths = [];

    private Reflex2Questions _questions = null!;
    private Reflex2Questions.Question _question;

    public override string MgKey => "reflex2";

    protected override void MG_initGame()
    {
        // MG_showVerdict turns the right tile itself.
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.1f;
        MgBurstRadius = Answers.Cell.Y;
        MG_tutorialText = "Select the tile\nequal to the number above!";
        _questions = new Reflex2Questions(_gameConfig, MG_Random, MG_FormRandom);
    }

    protected override void MG_prepareQuestion(int i)
    {
        _question = _questions.Next(i);
        questionLBL.Text = OperatorSign.InPrint(_question.Top);
        questionLBL.Node.ScaleTo(1, 0.2f).From(new(0.5f)).Ease(Ease.InSine);
        // The worths are emptied here because WorkOut may have filled them for the last question.
        for (var k = 0; k < answerButtons.Count; k++)
            (answerButtons[k].Text, worths[k].Text) = (OperatorSign.InPrint(_question.Tiles[k]), "");
        Answers.Even(LargestWords);
        Answers.PopIn(from: 0.5f);
        // Undoes the turn to JumpTilt that the last right tile may have kept.
        for (var k = 0; k < answerButtons.Count; k++)
            answerButtons[k].Node.Angle = Tilt(k);
        _correctBT = answerButtons[_question.Correct].Node;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        twins.Judge(isCorrect);
        if (isCorrect)
        {
            _correctBT!.TurnTo(JumpTilt, 0.2f).Ease(Ease.OutBack);
        }
        else
        {
            Answers.DimAllBut(_correctBT, _clickedBT);
            WorkOut();
        }
    }

    /// <summary>Shows the values of the card, the right tile and the tapped tile.</summary>
    private void WorkOut()
    {
        // A text without a space is taken as a plain number and gets no result added, so a card
        // never reads "7 = 7".
        if (IsSum(questionLBL.Text))
            questionLBL.Text += $" = {_question.Number}";
        foreach (var (i, tile) in answerButtons.Index())
        {
            if ((tile.Node == _correctBT || tile.Node == _clickedBT) && IsSum(tile.Text))
                worths[i].Text = $"= {_question.Worth(i)}";
        }
    }

    private static bool IsSum(string text) => text.Contains(' ');

    /// <summary>Angle of a tile. They are slightly tilted, as if placed by hand.</summary>
    private static float Tilt(int tile) => tile % 3 == 0 ? 1.5f : -1.5f;

    protected override void MG_hurry(bool late)
    {
        questionLBL.Node.Parent!.Breathe(late);
        twins.Hurry(late);
    }

    protected override void MG_rest(bool timeIsUp) => Answers.MoveAway(new(0, -Look.Height / 2), 0.4f, 0.05f);
}
