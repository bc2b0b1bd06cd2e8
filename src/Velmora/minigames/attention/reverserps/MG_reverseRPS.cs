/*
 * Runs the rounds of the rock, paper, scissors game: it draws a question, shows it in the frame
 * and marks the right button. A hand's index in `ReverseRpsQuestions.Hands` also finds its button,
 * so `answerButtons` must keep that order while SwapButtons moves the nodes. The question stays in
 * `_asked` because the verdict needs it again.
 */
namespace Velmora;

/// <summary>Rock, paper, scissors: tap the hand that wins when the frame is blue, or the one that loses when it is red.</summary>
public sealed class MG_reverseRPS : TapAnswerController<MG_reverseRPS.reverseRPSConfig>
{
    private const float SwapTime = 0.2f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class reverseRPSConfig : GroundGameConfig, IModData;

    internal HandFrame question = null!;

    private ReverseRpsQuestions _questions = null!;
    private ReverseRpsQuestions.Question _asked;

    public override string MgKey => "reverserps";

    internal Node CorrectButton => _correctBT!;

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "BLUE : Select the WINNING tile!\nRED : Select the LOSING tile!";
        MgCorrectAnswerDelay = 0.2f;
        MgWrongAnswerDelay = 1.5f;
        MgMarkFading = 0.1f;
        MgBurstRadius = 80;
        // The answers change places only if `x` is at least 1.
        _questions = new(_gameConfig.x >= 1, MG_Random);
    }

    protected override void MG_prepareQuestion(int qi)
    {
        _asked = _questions.Next();
        question.Show(ReverseRpsQuestions.Hands[_asked.Shown], _asked.Wins);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (_asked.Moved > 0)
            SwapButtons(_asked.Moved);
        _correctBT = answerButtons[_asked.Correct].Node;
    }

    /// <summary>Moves the answer at `place` to the front while all answers shrink and grow again.</summary>
    private void SwapButtons(int place)
    {
        // `place` counts the current positions, not the hands. The tile is looked up now, before
        // any index changes. With place 2, rock, scissors, paper becomes paper, rock, scissors.
        var first = Answers.Node.Children[place];
        foreach (var tile in answerButtons.Select(tile => tile.Node))
        {
            tile.ScaleTo(0, SwapTime)
                .OnEnd(() =>
                {
                    // The tile moves while its scale is 0, so the jump can't be seen.
                    if (tile == first)
                        tile.Index = 0;
                    tile.ScaleTo(1, SwapTime).Ease(Ease.OutBack);
                });
        }
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        Answers.DimAllBut(_correctBT, _clickedBT);
        if (!isCorrect)
            question.Explain(ReverseRpsQuestions.Hands[_asked.Correct], _asked.Wins);
    }

    protected override void MG_hurry(bool late) => question.Hurry(late);

    /// <summary>
    /// Shifts the frame by the full height of the board.
    /// </summary>
    protected override void MG_rest(bool timeIsUp) => question.Leave(Node.Box.CurrentSize.Y);
}
