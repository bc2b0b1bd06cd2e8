namespace Velmora;

/// <summary>One expression above, four tiles below: which tile is worth the same?</summary>
public sealed class MG_reflex2 : MiniGameController<MG_reflex2.Reflex2Config>
{
    public interface IModData
    {
        Gradient gradient { get; set; }
    }

    public sealed class Reflex2Config : NumberGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            z = Math.Max(z, 1);
            if (string.IsNullOrEmpty(a)) a = "n";
            if (string.IsNullOrEmpty(b)) b = "n";
        }
    }

    internal Label questionLBL = null!;
    internal AnswerTile[] answerButtons = [];
    internal MG_GridSizer _grid = null!;
    internal AnswerPointerWG answerPointer = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal BoardGround _bgGradient = null!;

    private Reflex2Questions _questions = null!;
    private AnswerTile? _correctBT, _clickedBT;

    public override string MgKey => "reflex2";

    protected override void MG_awake()
    {
        foreach (var tile in answerButtons) tile.Slab.Clicked += () => Answer(tile);
    }

    private void Answer(AnswerTile tile)
    {
        if (MG_waitForInit || !MG_waitForAnswer) return;
        _clickedBT = tile;
        MG_waitForAnswer = false;
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.1f;
        MG_tutorialText = "Select the tile\nequal to the number above!";
        _bgGradient.Gradient = _gameConfig.gradient;
        _grid.Init(2, 2);
        _questions = new Reflex2Questions(_gameConfig, MG_Random, MG_FormRandom);
    }

    protected override void MG_prepareQuestion(int i)
    {
        _clickedBT = null;
        answerPointer.Hide(this);
        var question = _questions.Next(i);
        questionLBL.Text = question.Top;
        questionLBL.Node.ScaleTo(1, 0.2f).From(new(0.5f)).Ease(Ease.InSine);
        for (var k = 0; k < answerButtons.Length; k++)
        {
            var tile = answerButtons[k];
            tile.Group.Alpha = 1;
            tile.Label.Text = question.Tiles[k];
            tile.Node.ScaleTo(1, 0.2f).From(new(0.5f));
        }
        _correctBT = answerButtons[question.Correct];
    }

    protected override bool MG_processAnswer()
    {
        var right = _correctBT!;
        var isCorrect = _clickedBT == right;
        answerPointer.Show(right.Node, isCorrect);
        if (isCorrect)
        {
            particlesBurst.AnimateParticleFX(right.Node, 0, 0.3f, _grid.Grid.Cell.Y, true);
            MG_pulseClickedButton(right.Node, 0.2f, 0.2f, false);
            return true;
        }
        if (_clickedBT is { } clicked) MG_wrongAnswerShake(clicked.Node, 20);
        foreach (var tile in answerButtons)
        {
            if (tile != right && tile != _clickedBT)
                tile.Group.Alpha = 0.5f;
        }

        return false;
    }
}
