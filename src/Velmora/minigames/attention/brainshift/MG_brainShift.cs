/*
 * Asks yes-or-no questions on one of two card sides. MG_prepareQuestion picks the right button and
 * the side, closes the other side if it was active, and remembers the new one in _activeSide. The
 * verdict, hurry and rest steps all act on that side.
 */
namespace Velmora;

/// <summary>Is the letter on the left card a vowel, or the digit on the right card even? Answer yes or no.</summary>
public sealed class MG_brainShift : TapAnswerController<MG_brainShift.BrainShiftConfig>
{
    private const float SideChange = 0.15f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class BrainShiftConfig : QuestionGameConfig, IModData
    {
        public Gradient gradient { get; set; } = new("#5748AF", "#7C67FC");

        public override void Clamp()
        {
            // A game needs at least one question.
            questions = Math.Max(questions, 1);
            base.Clamp();
        }
    }

    internal RaisedButton _yesButton = null!,
        _noButton = null!;
    internal ShiftSide _letterSide = null!,
        _numberSide = null!;

    private BrainShiftQuestions _questions = null!;
    private ShiftSide? _activeSide;

    public override string MgKey => "brainshift";

    internal Node CorrectButton => _correctBT!;

    protected override void MG_awake()
    {
        foreach (var button in new[] { _yesButton, _noButton })
            button.Clicked += () => MG_answer(button.Node);
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.25f;
        MgWrongAnswerDelay = 0.5f;
        _questions = new(MG_Random);
        // Without an active side, the first question opens at once and hides nothing.
        _activeSide = null;
        _letterSide.Clear();
        _numberSide.Clear();
    }

    protected override void MG_prepareQuestion(int i)
    {
        var question = _questions.Next();
        _correctBT = (question.Yes ? _yesButton : _noButton).Node;
        var side = question.ByLetter ? _letterSide : _numberSide;
        var changes = _activeSide != null && _activeSide != side;
        if (changes)
            _activeSide!.Hide();
        // After a change of side, the new card waits 0.15 seconds, as long as the old one takes to
        // close. On the same side the card turns without a delay.
        side.Ask(question.Card, changes ? SideChange : 0);
        _activeSide = side;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        // Comes before the branches, so a mistake also shows which character mattered.
        _activeSide!.ShowWhatCounted();
        if (isCorrect)
        {
            MG_pulseClickedButton(_correctBT!, 0.25f, MgCorrectAnswerDelay, resetScaleBefore: true);
            var card = _activeSide!.Card;
            particlesBurst.AnimateParticleFX(card, 0, 0.5f, 0.75f * card.Box.CurrentSize.X, true);
        }
        else if (_clickedBT != null)
        {
            MG_wrongAnswerShake(_clickedBT, 20);
        }
    }

    protected override void MG_hurry(bool late) => _activeSide?.Hurry(late);

    protected override void MG_rest(bool timeIsUp) => _activeSide?.Hide();
}
