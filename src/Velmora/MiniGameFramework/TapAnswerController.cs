namespace Velmora;

/// <summary>
/// Base of the question games that are answered by one tap. A game shows a question, says which answer is right and lets
/// the player tap; the verdict is given here, alike in all games: the solution gets a mint frame, a mistake coral corners.
/// </summary>
/// <typeparam name="T">The game's configuration.</typeparam>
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

    /// <summary>The right answer; set it in <see cref="MiniGameController{T}.MG_prepareQuestion"/>.</summary>
    protected Node? _correctBT;

    /// <summary>How far the pieces fly from a right answer; set it in <see cref="MiniGameController{T}.MG_initGame"/>.</summary>
    protected float MgBurstRadius = 100;

    /// <summary>Seconds in which the marks go when the next question comes.</summary>
    protected float MgMarkFading;

    /// <summary>Clear it while things still fly in: no tap is heard until it is set again.</summary>
    protected bool canClick = true;

    /// <summary>What the player tapped; none when the time ran out.</summary>
    protected Node? _clickedBT { get; private set; }

    /// <summary>The answers of the game, when they are tiles. The template gives them; taps are heard from then on.</summary>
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

    /// <summary>The player's answer. Only the first one to a question counts, and none while the question is still being shown.</summary>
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

    /// <summary>No neighbour covers the marks, or an answer that swells.</summary>
    private void Raise(ReadOnlySpan<Node> answers)
    {
        var area = _correctBT!.Parent!;
        _grid = area.Get<MG_GridSizer>();
        if (_grid != null)
            _grid.Raise(answers);
        else if (area.Get<LayoutGroup>() == null)
            _raised.Raise(answers);
    }

    /// <summary>What moves: a right answer swells and bursts, a mistake shakes. Games add what else reacts on their board.</summary>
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

    /// <summary>Buttons do not even seem to react while an answer is judged.</summary>
    private void Touchable(bool touchable)
    {
        _isTouchable = touchable;
        if (Node.Get<OpacityGroup>() is { } board)
            board.Interactable = touchable;
    }
}
