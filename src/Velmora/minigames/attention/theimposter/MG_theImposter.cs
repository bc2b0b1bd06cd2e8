/*
 * Runs the game of finding the odd tile in a grid. `MG_initGame` builds the cells and an
 * `ImposterQuestions` for that number of cells. For each question `MG_prepareQuestion` fills the
 * cells from `_items`, which must be loaded by then, and makes the imposter's cell `_correctBT`. A
 * touch travels from `ImageTemplateButton` to `MG_answer`; `MG_showVerdict` then celebrates or
 * opens the spotlight, and `MG_rest` clears the board.
 */
namespace Velmora;

/// <summary>Find the different character on a board full of similar ones. After a mistake a spotlight shows it.</summary>
public sealed class MG_theImposter : TapAnswerController<MG_theImposter.TheImposterConfig>
{
    private const int MaxColumns = 6,
        MaxRows = 8;
    private const float GrowTime = 0.3f,
        Spread = 0.4f,
        Shrunk = 0.8f;

    /// <summary>Number of questions before the tiles start to sway. Each later question sways more.</summary>
    private const int CalmQuestions = 3;
    private const float Sway = 1.3f,
        SwayPeriod = 1.8f,
        Tremble = 1.5f,
        TremblePeriod = 0.5f;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        ConfigurableAssetCollectionInfo collectionInfo { get; set; }
    }

    public sealed class TheImposterConfig : LegacyGameConfig, IModData, IPictureGround
    {
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = GameBoard.Numbers;
        public ConfigurableAssetCollectionInfo collectionInfo { get; set; } = new() { assetKey = ImposterTextItems.Collection };

        /// <summary>
        /// Keeps the grid between 1 by 1 and 6 by 8 cells. The lower limit also matters for the row
        /// delays, which divide by `x` and `y`.
        /// </summary>
        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            x = Math.Clamp(x, 1, MaxColumns);
            y = Math.Clamp(y, 1, MaxRows);
        }
    }

    /// <summary>
    /// This and the next two fields are filled in by `TheImposterTemplate` when it builds the
    /// board.
    /// </summary>
    internal MG_GridSizer _charGridSizer = null!;
    internal Spotlight revealSpotlight = null!;
    internal AnswerFrame mistake = null!;

    private readonly List<Node> _itemButtons = [];
    /// <summary>
    /// Sway of the current question in degrees, kept so that `MG_hurry` can return to it after the
    /// tremble.
    /// </summary>
    private float _sway;
    private GameItems _items = null!;
    private ImposterQuestions _questions = null!;

    public override string MgKey => "theimposter";

    internal Node ImposterItem => _correctBT!;

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.31f;
        MgWrongAnswerDelay = 1;
        MG_tutorialText = "Find the different character!";
        // The grid size may differ from the last round, so the old cells are destroyed and new
        // ones built.
        foreach (var old in _itemButtons)
            old.Destroy();
        _itemButtons.Clear();
        _charGridSizer.Init(_gameConfig.x, _gameConfig.y);
        for (var i = 0; i < _gameConfig.x * _gameConfig.y; i++)
        {
            var cell = new Node($"Cell {i}", _charGridSizer.Node);
            cell.Add<TapArea>();
            cell.Add<ImageTemplateButton>().NotifyOnPointerDown(tapped => MG_answer(tapped.Node));
            _itemButtons.Add(cell);
        }
        // Takes the cell count, so that `Place` is a valid index into `_itemButtons`.
        _questions = new(_itemButtons.Count, MG_Random);
    }

    /// <summary>
    /// At least two items are requested because a question needs a crowd and its partner.
    /// </summary>
    protected override async Task PreloadAssetsRoutine() =>
        _items = await GameItems.Load(
            _assetManager,
            Ground.Node,
            _gameConfig.backgroundInfo,
            _gameConfig.collectionInfo,
            atLeast: 2,
            ImposterTextItems.Collection
        );

    protected override void MG_prepareQuestion(int i)
    {
        revealSpotlight.Close();
        mistake.Node.On = false;
        // Questions 0 to 2 give 0, question 3 gives 1.3 degrees and question 5 gives 3.9.
        _sway = Sway * Math.Max(0, i + 1 - CalmQuestions);
        var question = _questions.Next(_items.Count);
        foreach (var (place, cell) in _itemButtons.Index())
        {
            _ = Fill(cell, place == question.Place ? question.Imposter : question.Crowd, question.Colors);
            // Stops what the last verdict or rest left running, which would otherwise work against
            // the new growth from zero.
            Tweens.KillAll(cell);
            cell.Angle = 0;
            // The rows appear one after another.
            var delay = (float)(place / _gameConfig.x) / _gameConfig.y * Spread;
            // The integer division gives the row first. With 6 columns and 8 rows, cell 13 is in
            // row 2 and waits 2 / 8 * 0.4 = 0.1 seconds.
            cell.ScaleTo(1, GrowTime).From(default).Ease(GameBoard.Appearing).Delay(delay);
        }
        // Comes after the loop, which kills the tweens of the cells and sets their angles to 0.
        Dance(_sway, SwayPeriod);
        _correctBT = _itemButtons[question.Place];
        _soundManager.PlaySound("multiPop", 1.5f);
    }

    /// <summary>
    /// Runs without being awaited by the question, so colours are set only once the item is there.
    /// Items without an `ImposterCollectionSupport` keep their own colours.
    /// </summary>
    private async Task Fill(Node cell, int item, LabelCardDetails colors)
    {
        var shown = await _items.Show(cell, item);
        shown?.Node.Get<ImposterCollectionSupport>()?.SetColors(colors.fontColor, colors.cardColor);
    }

    /// <summary>
    /// Has three outcomes: a right tap ends early with particles, a wrong tap shrinks and marks the
    /// tapped cell, and no tap at all (`_clickedBT` is null) only opens the spotlight.
    /// </summary>
    protected override void MG_showVerdict(bool isCorrect)
    {
        var imposter = _correctBT!;
        Tweens.KillAll(imposter);
        imposter.Angle = 0;
        if (isCorrect)
        {
            particlesBurst.AnimateParticleFX(imposter, 0, 0.4f, 100, true);
            imposter.ScaleTo(GameBoard.Swollen, 0.2f);
            imposter.TurnTo(3, 0.2f).Ease(Ease.OutBack);
            return;
        }
        // The player may have found it while it was still growing.
        imposter.Scale = new(1);
        if (_clickedBT != null)
        {
            Tweens.KillAll(_clickedBT);
            _clickedBT.ScaleTo(Shrunk, MgWrongAnswerDelay).Ease(Ease.OutElastic);
            // The usual mark could not be seen in the dark.
            var mark = mistake.Node;
            // Sized for the shrunken cell plus a small margin: a cell 100 wide gets a mark of 84.
            mark.Box.Size = _clickedBT.Box.CurrentSize * Shrunk + new System.Numerics.Vector2(4);
            mark.WorldPosition = _clickedBT.WorldPosition;
            mark.On = true;
        }
        // The radius is nearly a full cell width, so the spot also takes in parts of the
        // neighbouring cells.
        revealSpotlight.Open(imposter.WorldPosition, _charGridSizer.Grid.Cell.X * 0.95f, MgCorrectAnswerDelay);
    }

    private void Dance(float degrees, float period)
    {
        // Neighbours in a row lean opposite ways. With an even number of columns a whole column
        // leans the same way; with an odd number the pattern is a chequerboard. Zero degrees
        // switches the rocking off.
        foreach (var (place, cell) in _itemButtons.Index())
            cell.Rock(degrees > 0, place % 2 == 0 ? degrees : -degrees, period: period);
    }

    protected override void MG_hurry(bool late)
    {
        if (late)
            Dance(Tremble, TremblePeriod);
        else
            Dance(_sway, SwayPeriod);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        revealSpotlight.Close();
        mistake.Node.On = false;
        // The rows leave from the first to the last. In a grid of 8 rows the last one starts after
        // 7 / 8 * 0.3 = 0.26 seconds.
        foreach (var (place, cell) in _itemButtons.Index())
            cell.ScaleTo(0, 0.2f).Ease(Ease.InBack).Delay((float)(place / _gameConfig.x) / _gameConfig.y * 0.3f);
    }
}

/// <summary>A cell that answers as soon as it is touched.</summary>
public sealed class ImageTemplateButton : Component, IPointerDown, IPressable
{
    private Action<ImageTemplateButton>? _callback;

    /// <summary>
    /// Holds a single callback; a second call replaces the first.
    /// </summary>
    public void NotifyOnPointerDown(Action<ImageTemplateButton> callback) => _callback = callback;

    void IPointerDown.OnPointerDown(PointerEvent e) => _callback?.Invoke(this);
}
