/*
 * Runs a minimal game in which one button is always right and the other always wrong. A click
 * stores its result in _correctAnswer and clears MG_waitForAnswer, and MG_processAnswer later
 * returns the stored result. MG_prepareQuestion resets it for each question.
 */
namespace Velmora;

/// <summary>A game with a right and a wrong button, to test everything around the games.</summary>
public sealed class MG_test : MiniGameController<MG_test.TestGameConfig>
{
    private const int Questions = 5;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class TestGameConfig : QuestionGameConfig, IModData
    {
        public Gradient gradient { get; set; } = GameBoard.Numbers;

        public override void Clamp()
        {
            // Overwrites any configured number, so the game always has 5 questions here.
            questions = Questions;
            base.Clamp();
        }
    }

    internal ClickReaction _buttonAnswerWrong = null!,
        _buttonAnswerCorrect = null!;
    internal Box _rectSprite = null!;
    internal Node frame = null!,
        glass = null!;

    private bool _correctAnswer;

    public override string MgKey => "test";

    protected override void MG_awake()
    {
        _buttonAnswerWrong.Clicked += () => OnClick_Answer(false);
        _buttonAnswerCorrect.Clicked += () => OnClick_Answer(true);
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.2f;
        MgWrongAnswerDelay = 0.3f;
    }

    protected override void MG_prepareQuestion(int i)
    {
        Paint(Rgba.Black);
        // Without a click this value remains, so running out of time counts as a wrong answer.
        _correctAnswer = false;
    }

    private void OnClick_Answer(bool isCorrect)
    {
        // Drops clicks between questions and a second click on the same one, which would replace
        // the stored result.
        if (!MG_waitForAnswer)
            return;
        _correctAnswer = isCorrect;
        MG_waitForAnswer = false;
        if (isCorrect)
            MG_pulseClickedButton(_rectSprite.Node, 0.1f, 0.15f, false);
        else
            Paint(new(1, 0, 0));
    }

    private void Paint(Rgba color) => _rectSprite.Style = _rectSprite.Style with { Fill = color };

    protected override bool MG_processAnswer() => _correctAnswer;

    /// <summary>Lets a light run over the glass every second.</summary>
    protected override void MG_hurry(bool late)
    {
        // The loop below has no end, so it must be killed before the glass is put back at its
        // start.
        Tweens.Kill(glass);
        glass.Box.Place = default;
        // Moves from one width left of the start to one width right of it: a glass 100 wide goes
        // from -100 to 100 in each pass.
        if (late)
            glass.PlaceTo(new(glass.Box.CurrentSize.X, 0), 1).From(new(-glass.Box.CurrentSize.X, 0)).Ease(Ease.Linear).Loops(-1);
    }

    protected override void MG_rest(bool timeIsUp) => frame.MoveBy(new(0, -14), 0.2f);
}
