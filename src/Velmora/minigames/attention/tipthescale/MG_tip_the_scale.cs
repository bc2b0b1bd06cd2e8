/*
 * Runs the game of finding the heaviest thing from a set of scales. `MG_initGame` clones the
 * scales; `MG_prepareQuestion` takes a question from `ScaleQuestions`, fills the answer tiles and
 * lets the scales come down. Taps stay blocked through `canClick` until a scale has tipped. After
 * a tap `MG_showVerdict` lights the pans with the heaviest thing, drops the scales and has `Prove`
 * show one last weighing on `proof`.
 */
namespace Velmora;

/// <summary>Compare the things on the scales and tap the heaviest one.</summary>
public sealed class MG_tip_the_scale : TapAnswerController<MG_tip_the_scale.tip_the_scaleConfig>, IPreviewed
{
    private const int MaxScales = 8,
        ScalesThatProveFour = 5;
    private const float Apart = 0.1f,
        CleanupDelay = 0.3f,
        ProofDelay = 0.75f,
        ProofLeaves = 0.35f;

    public interface IModData : IThemeModData, IGameOptions;

    public sealed class tip_the_scaleConfig : ThemeGameConfig, IModData
    {
        /// <summary>Ensures enough scales to tell which thing is the heaviest.</summary>
        public override void Clamp()
        {
            // `y` must be settled before `x`, whose minimum depends on it: four things need at
            // least 5 scales, since `ScaleQuestions` includes its third required weighing only
            // from 5 on. Three things need 3, which leaves one scale for the first half of the
            // round.
            base.Clamp();
            y = Math.Clamp(y, 3, ScaleQuestions.Places);
            x = Math.Clamp(x, y == ScaleQuestions.Places ? ScalesThatProveFour : 3, MaxScales);
        }
    }

    internal MG_GridSizer _scalesGridSizer = null!;
    internal ScaleHelper _scalePrototype = null!;
    internal Node roof = null!;

    /// <summary>Shows the solution: the heaviest thing against another, after the other scales have left.</summary>
    internal ScaleHelper proof = null!;

    private readonly List<ScaleHelper> scales = [];
    private GameItems _items = null!;
    private ScaleQuestions? _questions;
    private ScaleQuestions.Question _question = null!;
    /// <summary>
    /// Set for each question and used again in the verdict, so the scales leave by the same rows.
    /// </summary>
    private int _columns;

    public override string MgKey => "tipthescale";

    /// <summary>A preview has a roof of its own, so the game hides its roof.</summary>
    public bool IsPreview
    {
        set => roof.On = !value;
    }

    internal Node CorrectButton => _correctBT!;

    /// <summary>
    /// The height of the board, far enough to take a scale from its place to beyond the edge.
    /// </summary>
    private float DropDistance => Node.Box.CurrentSize.Y;

    protected override async Task PreloadAssetsRoutine() =>
        _items = await GameItems.Load(
            _assetManager,
            Ground.Node,
            _gameConfig.backgroundInfo,
            _gameConfig.collectionInfo,
            atLeast: ScaleQuestions.Places
        );

    protected override void MG_initGame()
    {
        MG_tutorialText = "Find the heaviest object!";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = MgWrongAnswerDelay = 2;
        canClick = false;
        // Created again by the first question, because it needs the number of loaded items.
        _questions = null;
        foreach (var scale in scales)
            scale.Node.Destroy();
        scales.Clear();
        // Makes as many clones as the largest question needs. Questions in the first half use two
        // fewer, and the rest stay hidden.
        for (var i = 0; i < _gameConfig.x; i++)
            scales.Add(_scalePrototype.Node.Clone(_scalesGridSizer.Node).Get<ScaleHelper>()!);
    }

    protected override void MG_prepareQuestion(int questionIdx)
    {
        _questions ??= new(_gameConfig.x, _gameConfig.y, _gameConfig.questions, _items.Count, MG_Random);
        _question = _questions.Next();
        Answers.Init(_question.Answers.Count, _question.Answers.Count);
        foreach (var (tile, thing) in answerButtons.Zip(_question.Answers))
            _ = _items.Show(tile.Face, thing.Item, card: false);
        Answers.PopIn();
        _correctBT = answerButtons[_question.Heaviest].Node;

        var count = _question.Scales.Count;
        _columns = count < ScalesThatProveFour ? 1 : 2;
        // Covers the unused scales too, which could still show the previous question.
        foreach (var scale in scales)
            scale.ResetScale();
        // The last solution may still be on screen. It falls away quickly while the new scales
        // arrive.
        if (proof.Node.On)
            proof.DropScale(DropDistance, 0, ProofLeaves);
        // Rounds the rows up: 5 scales in 2 columns need 3 rows.
        _scalesGridSizer.Init(_columns, (count + _columns - 1) / _columns);
        for (var i = 0; i < count; i++)
        {
            var isLast = i == count - 1;
            // Must come before `MoveToPosition`, because it resets the scale and would kill its
            // movement.
            scales[i].SetSymbols(_question.Scales[i], _items);
            // Higher rows wait longer. With 5 scales in 2 columns the delays are 0.4, 0.4, 0.3,
            // 0.3 and 0.2 seconds, so the scale with the highest index is the first to tip and to
            // allow taps.
            scales[i]
                .MoveToPosition(
                    _question.Scales[i].RightIsHeavier,
                    DropDistance,
                    (count - 1 - i / _columns) * Apart,
                    () =>
                    {
                        _soundManager.PlaySound(MiniGameSoundId.Bubble);
                        if (isLast)
                            canClick = true;
                    }
                );
        }
        _soundManager.PlaySound("toss");
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        // After a timeout the player may tap as soon as the next scales appear.
        if (_clickedBT == null)
            return;
        canClick = false;
        if (isCorrect)
            _correctBT!.Hop();
        var heaviest = _question.Answers[_question.Heaviest].Item;
        var count = _question.Scales.Count;
        for (var i = 0; i < count; i++)
        {
            scales[i].Light(_question.Scales[i], heaviest);
            // The lowest row falls first. For 5 scales in 2 columns the delays run from 0.5 for
            // the first down to 0.3 for the last two.
            scales[i].DropScale(DropDistance, CleanupDelay + (count - 1 - i) / _columns * Apart);
        }
        Prove(_question.Answers[_question.Heaviest]);
    }

    /// <summary>Weighs the heaviest thing against the wrong answer, or after a right answer against the next heaviest.</summary>
    private void Prove(ScaleQuestions.Thing heaviest)
    {
        // After a right answer all the other things qualify and the heaviest of them wins, such as
        // 5 against 7. After a wrong one only the tapped thing passes the filter.
        var other = _question
            .Answers.Where((thing, i) => thing != heaviest && (_clickedBT == _correctBT || answerButtons[i].Node == _clickedBT))
            .MaxBy(thing => thing.Weight);
        proof.SetSymbols(new([heaviest], [other]), _items);
        // `Prove` puts the heaviest thing on the left pan, so the scale has to tip left.
        proof.MoveToPosition(right: false, DropDistance, ProofDelay, () => _soundManager.PlaySound(MiniGameSoundId.Bubble));
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var scale in scales)
            scale.Tremble(late);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        // Only levels the beams. Scales that have not been dropped stay until the next question
        // resets them.
        foreach (var scale in scales)
            scale.Settle();
    }
}
