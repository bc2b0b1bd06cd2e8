namespace Velmora;

/// <summary>Two expressions: are they worth the same?</summary>
public sealed class MG_reflex : TapAnswerController<MG_reflex.ReflexConfig>
{
    /// <summary>What players may change.</summary>
    public interface IModData : IBackgroundModData;

    public sealed class ReflexConfig : NumberGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            z = Math.Max(z, 1);
            if (string.IsNullOrEmpty(a)) a = "n";
            b ??= "";
        }
    }

    internal Label questionLBL = null!, answerLBL = null!;
    internal Slab yesButton = null!, noButton = null!;
    internal BoardGround _bgGradient = null!;

    private ReflexQuestions _questions = null!;

    public override string MgKey => "reflex";

    protected override void MG_awake()
    {
        foreach (var button in new[] { yesButton, noButton }) button.Clicked += () => MG_answer(button.Node);
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.1f;
        MgBurstRadius = MathF.Abs(yesButton.Node.Position.X);
        MG_tutorialText = "Does the top\nequal the bottom?";
        _bgGradient.Gradient = _gameConfig.gradient;
        _questions = new ReflexQuestions(_gameConfig, MG_Random, MG_FormRandom);
    }

    protected override void MG_prepareQuestion(int i)
    {
        var question = _questions.Next(i);
        _correctBT = (question.Equal ? yesButton : noButton).Node;
        questionLBL.Text = question.Top;
        answerLBL.Text = question.Bottom;
        questionLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);
        answerLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack).Delay(0.1f);
    }

    /// <summary>Without an answer nothing is marked.</summary>
    protected override bool MG_processAnswer() => _clickedBT != null && base.MG_processAnswer();
}
