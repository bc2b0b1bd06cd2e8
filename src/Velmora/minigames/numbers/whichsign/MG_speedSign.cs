/*
 * Runs a quiz in which the player taps the sign that completes an equation. MG_initGame builds the
 * question source from the config and the random generator. MG_prepareQuestion then draws a
 * question, shows it and marks the tile of its sign as the correct one; the verdict and hurry
 * hooks pass the state on to the equation and the cat. The template must fill questionLBL, cat and
 * the answer buttons beforehand.
 */
namespace Velmora;

/// <summary>Which of four signs is missing in the equation?</summary>
public sealed class MG_speedSign : TapAnswerController<MG_speedSign.SpeedSignConfig>
{
    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class SpeedSignConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            // Keeps the upper limit for operands from falling below the smallest second operand: a
            // z of 1 becomes 3.
            z = Math.Max(z, SpeedSignQuestions.SmallestSecondOperand);
        }
    }

    internal EquationWithGap questionLBL = null!;

    internal Spectator cat = null!;

    private SpeedSignQuestions _questions = null!;

    internal SpeedSignQuestions.Question Question { get; private set; }

    public override string MgKey => "whichsign";

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Complete the equation!";
        MgCorrectAnswerDelay = 0.3f;
        MgWrongAnswerDelay = 1.5f;
        MgMarkFading = 0.1f;
        _questions = new SpeedSignQuestions(_gameConfig, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = _questions.Next();
        questionLBL.Ask(Question.Left, Question.Right, Question.Result);
        questionLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);
        // The tiles have the order of the operators.
        _correctBT = answerButtons[(int)Question.Sign].Node;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        questionLBL.Complete(Question.Sign, isCorrect, from: isCorrect ? _clickedBT : null);
        cat.React(isCorrect);
    }

    protected override void MG_hurry(bool late)
    {
        questionLBL.Field.Rock(late, 8);
        cat.Hurry(late);
    }

    protected override void MG_rest(bool timeIsUp) => Answers.MoveAway(new(0, -60), 0.2f);
}
