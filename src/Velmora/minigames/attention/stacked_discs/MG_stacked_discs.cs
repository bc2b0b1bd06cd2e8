/*
 * Shows a stack of discs on the question pole and four stacks to tap, at least one of which
 * matches it. MG_prepareQuestion draws a question, colours all stacks from it and drops the
 * question's discs, whose coming to rest opens the taps through canClick. MG_processAnswer then
 * settles which button counts as correct, and MG_showVerdict closes the taps and plays the result
 * on that button.
 */
namespace Velmora;

/// <summary>Discs fall onto a pole: tap the stack with the same discs in the same slots.</summary>
public sealed class MG_stacked_discs : TapAnswerController<MG_stacked_discs.DiscsConfig>
{
    private const float GrowTime = 0.2f,
        Apart = 0.03f,
        ShrinkTime = 0.25f,
        LessonTime = 0.7f,
        Faded = 0.2f,
        HopPeriod = 0.5f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class DiscsConfig : QuestionGameConfig, IModData
    {
        public Gradient gradient { get; set; } = new("#58AECF", "#6CDAE5");
        public int numberOfDisks { get; set; } = 5;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // Keeps the count from 3 to 6. With 6, later questions ask for 7, for which
            // DiscQuestions.Missing leaves no gaps, so they still show six.
            numberOfDisks = Math.Clamp(numberOfDisks, DiscQuestions.FewestDiscs, DiscQuestions.Colors.Length);
        }
    }

    internal DiscHelper _question = null!;
    internal DiscHelper[] _answerStacks = [];

    private DiscQuestions _questions = null!;
    private DiscQuestions.Question _asked = null!;

    public override string MgKey => "stacked_discs";

    internal Node CorrectButton => _correctBT!;

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.5f;
        MgWrongAnswerDelay = 1;
        canClick = false;
        _questions = new(_gameConfig.numberOfDisks, MG_Random);
    }

    protected override void MG_prepareQuestion(int qi)
    {
        _asked = _questions.Next();
        // Index i picks the same stack here and in answerButtons below, so both arrays must keep
        // the same order.
        for (var i = 0; i < _answerStacks.Length; i++)
            _answerStacks[i].SetColors(_asked.Stacks[i]);
        Answers.PopIn(duration: GrowTime, apart: Apart);
        _correctBT = answerButtons[_asked.Correct].Node;
        _question.SetColors(_asked.Stacks[_asked.Correct]);
        // SetColors has to run first, because the fall skips slots that are switched off. The
        // value passed with the sound rises with each disc: for 5 discs from 1 to 4 / 6 + 1 =
        // 1.67. The last callback runs for each disc, so taps open once the lowest one rests.
        _question.SlideDownAndBounce(
            Node.Box.CurrentSize.Y,
            disc => _soundManager.PlaySound(MiniGameSoundId.Bubble, (float)disc / (_gameConfig.numberOfDisks + 1) + 1),
            () => canClick = true
        );
    }

    protected override bool MG_processAnswer()
    {
        // The index is -1 if no tile was tapped. A tapped stack that looks the same as the chosen
        // one becomes the correct button before the base method runs.
        var tapped = answerButtons.ToList().FindIndex(tile => tile.Node == _clickedBT);
        if (tapped >= 0 && _asked.IsRight(tapped))
            _correctBT = _clickedBT;
        return base.MG_processAnswer();
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        // After a timeout the player may tap before the next discs have landed.
        if (_clickedBT == null)
            return;
        canClick = false;
        if (isCorrect)
        {
            // The right answer flies into the question, which then jumps.
            if (!MG_isLastQuestion)
                _correctBT!.MoveWorldTo(_question.Node.WorldPosition, ShrinkTime).Ease(Ease.InQuad);
            CallLater(_question.Leap, ShrinkTime);
            particlesBurst.AnimateParticleFX(_correctBT!, 0, 0.3f, Answers.Cell.X / 2, false);
            // The tapped tile shrinks during its flight of 0.25 s. The others wait 0.2 s and
            // shrink in 0.2 s, which ends within the delay of 0.5 s.
            foreach (var tile in Leaving)
                tile.ScaleTo(0, tile == _correctBT ? ShrinkTime : GrowTime).Ease(Ease.InBack).Delay(tile == _correctBT ? 0 : GrowTime);
            return;
        }
        MG_wrongAnswerShake(_clickedBT, 20);
        MG_pulseClickedButton(_correctBT!, 0.2f, 0.2f, false);
        Answers.DimAllBut(_correctBT, null, Faded);
        // The tiles stay for 0.7 s to show the right answer, then shrink in 0.25 s, just inside
        // the delay of 1 s.
        foreach (var tile in Leaving)
            tile.ScaleTo(0, ShrinkTime).Ease(Ease.InBack).Delay(LessonTime);
    }

    private IEnumerable<Node> Leaving => MG_isLastQuestion ? [] : answerButtons.Select(tile => tile.Node);

    protected override void MG_hurry(bool late)
    {
        // Cancelling first keeps a second call from adding another series of hops.
        CancelCalls(_question.Hop);
        if (late)
            CallLater(_question.Hop, 0, HopPeriod);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        _question.Hop();
        Answers.PopOut(ShrinkTime, Apart);
    }
}
