namespace Velmora;

/// <summary>Two expressions: are they worth the same?</summary>
public sealed class MG_reflex : MiniGameController<MG_reflex.ReflexConfig>
{
    private const int Yes = 1, No = 0, None = -1;

    /// <summary>What players may change.</summary>
    public interface IModData
    {
        Gradient gradient { get; set; }
    }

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
    internal AnswerPointerWG answerPointer = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal BoardGround _bgGradient = null!;

    private ReflexQuestions _questions = null!;
    private int _userAnswerButtonIndex, _correctAnswer;

    public override string MgKey => "reflex";

    protected override void MG_awake()
    {
        yesButton.Clicked += () => Answer(yesButton, Yes);
        noButton.Clicked += () => Answer(noButton, No);
    }

    private void Answer(Slab button, int index)
    {
        button.Node.ScaleTo(1, 0.5f).From(new(1.07f));
        _userAnswerButtonIndex = index;
        MG_waitForAnswer = false;
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.1f;
        MG_tutorialText = "Does the top\nequal the bottom?";
        _bgGradient.Gradient = _gameConfig.gradient;
        _questions = new ReflexQuestions(_gameConfig, MG_Random, MG_FormRandom);
    }

    protected override void MG_prepareQuestion(int i)
    {
        _userAnswerButtonIndex = None;
        answerPointer.Hide(this);
        var question = _questions.Next(i);
        _correctAnswer = question.Equal ? Yes : No;
        questionLBL.Text = question.Top;
        answerLBL.Text = question.Bottom;
        questionLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);
        answerLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack).Delay(0.1f);
    }

    protected override bool MG_processAnswer()
    {
        if (_userAnswerButtonIndex == None) return false;
        var isCorrect = _userAnswerButtonIndex == _correctAnswer;
        var right = (_correctAnswer == Yes ? yesButton : noButton).Node;
        answerPointer.Show(right, isCorrect);
        if (isCorrect) particlesBurst.AnimateParticleFX(right, 0, 0.3f, MathF.Abs(right.Position.X), true);
        else MG_wrongAnswerShake((_userAnswerButtonIndex == Yes ? yesButton : noButton).Node, 20);
        return isCorrect;
    }
}
