namespace Velmora;

/// <summary>
/// Base class of question games with one tap per answer. The game shows a question and marks the correct answer. This class
/// handles the tap and shows the result in the same way for all games: a mint frame for the solution, coral corners for a
/// mistake.
/// </summary>
/// <typeparam name="T">The configuration of the game.</typeparam>
public abstract class TapAnswerController<T> : MiniGameController<T>
    where T : QuestionGameConfig, new()
{
    private const float ShakeWidth = 20;

    private readonly Raised _raised = new();
    private AnswerGrid? _answers;
    private MG_GridSizer? _grid;
    private bool _isTouchable;

    internal AnswerPointerWG answerPointer = null!;
    internal ParticlesBurst particlesBurst = null!;

    /// <summary>The node of the correct answer. Set it in <see cref="MiniGameController{T}.MG_prepareQuestion"/>.</summary>
    protected Node? _correctBT;

    /// <summary>Distance that the particles fly from a correct answer. Set it in <see cref="MiniGameController{T}.MG_initGame"/>.</summary>
    protected float MgBurstRadius = 100;

    /// <summary>Seconds in which the marks fade out before the next question.</summary>
    protected float MgMarkFading;

    /// <summary>Taps are ignored while this is false. Set it to false while the question is still being animated.</summary>
    protected bool canClick = true;

    /// <summary>The answer that the player tapped. Null if the time was up.</summary>
    protected Node? _clickedBT { get; private set; }

    /// <summary>The answer tiles. Set this in the template of a game that uses tiles. Their taps are then handled here.</summary>
    internal AnswerGrid Answers
    {
        get => _answers!;
        set
        {
            _answers = value;
            value.Tapped += tile => MG_answer(tile.Node);
        }
    }

    internal IReadOnlyList<AnswerTile> answerButtons => Answers.Tiles;

    protected override void Attached()
    {
        answerPointer = AnswerPointerWG.New(Node);
        particlesBurst = Node.AddBurst();
    }

    /// <summary>Call this when the player taps an answer. Only the first tap counts, and none before the question is ready.</summary>
    protected void MG_answer(Node tapped)
    {
        if (!canClick || !_isTouchable || MG_waitForInit || MG_waitForQuestion || !MG_waitForAnswer)
            return;
        _clickedBT = tapped;
        MG_waitForAnswer = false;
    }

    private protected override void ForgetAnswer()
    {
        _clickedBT = _correctBT = null;
        _raised.Settle();
        _grid?.Settle();
        answerPointer.Hide(this, 0, MgMarkFading);
        _answers?.Refresh();
        Touchable(false);
        CallLater(BecomeTouchable, UnseenTime);
    }

    protected override bool MG_processAnswer()
    {
        CancelCalls(BecomeTouchable);
        Touchable(false);
        var isCorrect = _clickedBT != null && _clickedBT == _correctBT;
        if (_correctBT != null)
        {
            answerPointer.Show(_correctBT, _clickedBT);
            Raise(_clickedBT == null || isCorrect ? [_correctBT] : [_clickedBT, _correctBT]);
        }
        MG_showVerdict(isCorrect);
        return isCorrect;
    }

    /// <summary>Draws the answers above their neighbours, so that nothing covers the marks or a growing answer.</summary>
    private void Raise(ReadOnlySpan<Node> answers)
    {
        var area = _correctBT!.Parent!;
        _grid = area.Get<MG_GridSizer>();
        if (_grid != null)
            _grid.Raise(answers);
        else if (area.Get<LayoutGroup>() == null)
            _raised.Raise(answers);
    }

    /// <summary>
    /// Animates the result: a correct answer grows and bursts, a wrong one shakes. Override it to animate more of the board.
    /// </summary>
    protected virtual void MG_showVerdict(bool isCorrect)
    {
        if (!isCorrect)
        {
            if (_clickedBT != null)
                MG_wrongAnswerShake(_clickedBT, ShakeWidth);
            return;
        }
        if (_correctBT!.Get<AnswerTile>() is { } tile)
            tile.Golden = true;
        MG_pulseClickedButton(_correctBT, 0.2f, 0.2f, false);
        particlesBurst.AnimateParticleFX(_correctBT, 0, 0.3f, MgBurstRadius, true);
    }

    private void BecomeTouchable() => Touchable(true);

    /// <summary>Makes the board react to taps or not. Buttons must not even look pressed while an answer is checked.</summary>
    private void Touchable(bool touchable)
    {
        _isTouchable = touchable;
        if (Node.Get<OpacityGroup>() is { } board)
            board.Interactable = touchable;
    }
}
