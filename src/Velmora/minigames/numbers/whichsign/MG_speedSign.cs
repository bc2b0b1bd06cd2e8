namespace Velmora;

/// <summary>An equation without its sign: which of the four belongs there?</summary>
public sealed class MG_speedSign : MiniGameController<MG_speedSign.SpeedSignConfig>
{
    public interface IModData
    {
        Gradient gradient { get; set; }
    }

    public sealed class SpeedSignConfig : NumberGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            z = Math.Max(z, SpeedSignQuestions.SmallestSecondOperand);
        }
    }

    internal EquationWithGap questionLBL = null!;

    /// <summary>In the order of the operators.</summary>
    internal Slab[] answerButtons = [];

    internal MG_GridSizer _grid = null!;
    internal AnswerPointerWG answerPointer = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal BoardGround _bgGradient = null!;

    /// <summary>The points start here.</summary>
    internal Node _scoreBubbleTarget = null!;

    private SpeedSignQuestions _questions = null!;
    private Slab? _correctBT, _clickedBT;

    internal SpeedSignQuestions.Question Question { get; private set; }

    public override string MgKey => "whichsign";

    protected override void MG_awake()
    {
        foreach (var button in answerButtons) button.Clicked += () => Answer(button);
    }

    private void Answer(Slab button)
    {
        if (MG_waitForInit || !MG_waitForAnswer) return;
        _clickedBT = button;
        MG_waitForAnswer = false;
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Complete the equation!";
        MgCorrectAnswerDelay = 0.3f;
        MgWrongAnswerDelay = 1.5f;
        _bgGradient.Gradient = _gameConfig.gradient;
        _grid.Init(2, 2);
        _questions = new SpeedSignQuestions(_gameConfig, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        _clickedBT = null;
        answerPointer.Hide(this, 0, 0.1f);
        Question = _questions.Next();
        questionLBL.Ask(Question.Left, Question.Right, Question.Result);
        questionLBL.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);
        foreach (var button in answerButtons) button.Node.Scale = new(1);
        _correctBT = answerButtons[(int)Question.Sign];
    }

    protected override bool MG_processAnswer()
    {
        var right = _correctBT!.Node;
        var isCorrect = _clickedBT == _correctBT;
        answerPointer.Show(right, isCorrect);
        questionLBL.Complete(Question.Sign, isCorrect);
        if (isCorrect)
        {
            MG_pulseClickedButton(right, 0.2f, 0.2f, false);
            particlesBurst.AnimateParticleFX(right, 0, 0.3f, 100, true);
        }
        else if (_clickedBT is { } clicked)
        {
            MG_wrongAnswerShake(clicked.Node, 20);
        }

        return isCorrect;
    }

    protected override Sequence? ShowPointVfx(int pointsEarned) => PointsManager?.GetPooledObject()?
        .SetPointsValue(pointsEarned)
        .SetStartPositionWorldSpace(_scoreBubbleTarget.WorldPosition)
        .Animate();
}
