/*
 * Runs a question game in which a row of arrow cards describes a trail over a grid of dots, and
 * the player taps the dot where it ends. MG_initGame rebuilds dots, streets and cards from the
 * config. MG_prepareQuestion draws a TrailQuestion, clears what the last verdict left behind and
 * starts the Read loop. MG_showVerdict stops that loop and runs ShowTrail or Replay. The start,
 * end and guide marks are single nodes that move from dot to dot, so Reserve must take them off
 * before dots are destroyed.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Follow the arrows in your mind and tap the dot where they end.</summary>
public sealed class MG_trailTracker2 : TapAnswerController<MG_trailTracker2.TrailTracker2Config>, IPreviewed
{
    private const int MaxCells = 10,
        MaxMoves = 24;

    // Timing of the dots and arrows, and of a missed trail that is shown again.
    private const float DotTime = 0.25f,
        MaxDelay = 0.3f,
        TrailSeen = 0.45f,
        TargetScale = 1.3f;
    private const float ArrowTime = 0.2f,
        ArrowStep = 0.08f,
        PutAside = 0.6f;

    // The owl reads the arrows during the question. In the first questions it also shows some steps on the dots, each time one fewer.
    private const float HopPause = 0.8f,
        HopStep = 0.6f,
        HopHeight = 14;
    private const int StepsShown = 3;
    private const float SurfTime = 4;
    private const float PunchTime = 0.3f,
        PunchStep = 0.36f,
        Punch = 0.25f;

    internal static readonly BoxStyle Card = Styles.Paper with { Corner = 34 };
    private static readonly BoxStyle ReadCard = Card with { Fill = Look.Gold, LipColor = Look.GoldLip };

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableAssetCollectionInfo targetInfo { get; set; }

        /// <summary>Colours of the start and the end, of the trail, and of all other dots.</summary>
        Rgba[] dotsColor { get; set; }
        ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
    }

    public sealed class TrailTracker2Config : QuestionGameConfig, IModData, IPictureGround
    {
        private static readonly Rgba[] StockColors = ["#AE63DD", "#DDA7FF", "#F9DC93"];

        public Gradient gradient { get; set; } = new("#FF96CD", "#AE80F9");
        public ConfigurableAssetCollectionInfo targetInfo { get; set; } = new() { assetKey = Fruits.Collection };
        public Rgba[] dotsColor { get; set; } = StockColors;
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public int numCellColumns = 6;
        public int numCellRows = 6;
        public int numMoveColumns = 6;
        public int numMoveRows = 1;
        public int numMoves = 6;
        public float wrongAnswerDelay = 2;

        /// <summary>
        /// The order matters, because the limits build on each other: the columns of cards depend
        /// on numMoves, and the rows on both.
        /// </summary>
        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // Indices 0 to 2 are read without a check during the game, so a missing or shorter
            // array gives way to the stock colours.
            if (dotsColor is not { Length: >= 3 })
                dotsColor = StockColors;
            // At least two columns are needed so that a dot has a neighbour even in a single row.
            // Otherwise TrailQuestion would have no open direction to draw from.
            numCellColumns = Math.Clamp(numCellColumns, 2, MaxCells);
            numCellRows = Math.Clamp(numCellRows, 1, MaxCells);
            numMoves = Math.Clamp(numMoves, 1, MaxMoves);
            numMoveColumns = Math.Clamp(numMoveColumns, 1, numMoves);
            // The lower limit is the number of moves divided by the columns, rounded up, so that
            // every card has a cell: 7 moves in 3 columns need (7 + 3 - 1) / 3 = 3 rows. It cannot
            // exceed MaxMoves, because numMoves is already limited to that.
            numMoveRows = Math.Clamp(numMoveRows, (numMoves + numMoveColumns - 1) / numMoveColumns, MaxMoves);
            wrongAnswerDelay = Math.Clamp(wrongAnswerDelay, 0, 10);
        }
    }

    internal MG_GridSizer _movesGridSizer = null!;

    /// <summary>Parent of the dots, and below it the layer of the streets.</summary>
    internal Node playGrid = null!,
        streets = null!;
    internal LineStrip trail = null!;

    /// <summary>Waves around the island of dots.</summary>
    internal Node surf = null!;

    internal Spectator owl = null!;
    internal TreasureChest chest = null!;

    internal Node _gridCellTemplate = null!,
        _moveTemplate = null!;

    /// <summary>Marks of the first and the last dot.</summary>
    internal Node _startPointIndicator = null!,
        _endPointIndicator = null!;

    /// <summary>Arrow that follows the trail after a mistake.</summary>
    internal Node _guide = null!;

    /// <summary>
    /// Row by row from the top, the order that CellOf relies on to turn a point into an index.
    /// </summary>
    private readonly List<RaisedButton> _cells = [];
    private readonly List<Node> _directionButtons = [];
    private GameItems _targets = null!;
    /// <summary>
    /// Handles of the running routines. They are kept so that a verdict can end the reading and a
    /// new question can end a reveal.
    /// </summary>
    private Routine? _reveal,
        _reading;

    public override string MgKey => "trailtracker";

    public bool IsPreview { private get; set; }

    /// <summary>
    /// Null until the first MG_prepareQuestion, so Correct can't be read before then.
    /// </summary>
    internal TrailQuestion Question { get; private set; } = null!;
    internal IReadOnlyList<RaisedButton> Cells => _cells;
    internal RaisedButton Correct => CellOf(Question.Points[^1]);

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (1, _gameConfig.wrongAnswerDelay);
        Reserve(_startPointIndicator);
        Reserve(_endPointIndicator);
        Reserve(_guide);
        chest.Empty();
        foreach (var cell in _cells)
            cell.Node.Destroy();
        foreach (var button in _directionButtons)
            button.Destroy();
        // The list is copied, because destroying a street changes the children that are being
        // walked through.
        foreach (var street in streets.Children.ToList())
            street.Destroy();
        _cells.Clear();
        _directionButtons.Clear();
        for (var i = 0; i < _gameConfig.numCellColumns * _gameConfig.numCellRows; i++)
            AddDot(i);
        for (var x = 0; x < _gameConfig.numCellColumns; x++)
            AddStreet(new(x, 0), new(x, _gameConfig.numCellRows - 1));
        for (var y = 0; y < _gameConfig.numCellRows; y++)
            AddStreet(new(0, y), new(_gameConfig.numCellColumns - 1, y));
        surf.Breathe(true, 1.025f, SurfTime);
        _movesGridSizer.Init(_gameConfig.numMoveColumns, _gameConfig.numMoveRows);
        for (var i = 0; i < _gameConfig.numMoves; i++)
        {
            var button = _moveTemplate.Clone(_movesGridSizer.Node);
            // Hidden until the first question.
            (button.Name, button.On, button.Scale) = ($"Move_{i}", true, default);
            _directionButtons.Add(button);
        }
    }

    /// <summary>
    /// Size of one grid cell. A grid of 636 by 836 with 6 by 6 dots gives 106 by about 139.
    /// </summary>
    private Vector2 Cell => playGrid.Box.Size / new Vector2(_gameConfig.numCellColumns, _gameConfig.numCellRows);

    /// <summary>
    /// Offset from the middle of the grid. Rows count downwards while positions grow upwards, hence
    /// the swapped subtraction for y. With 6 by 6 dots, point (0, 0) lies 2.5 cells left of and 2.5
    /// cells above the middle.
    /// </summary>
    private Vector2 PlaceOf(TrailQuestion.GridPoint point) =>
        new Vector2(point.x - (_gameConfig.numCellColumns - 1) / 2f, (_gameConfig.numCellRows - 1) / 2f - point.y) * Cell;

    internal RaisedButton CellOf(TrailQuestion.GridPoint point) => _cells[point.y * _gameConfig.numCellColumns + point.x];

    private void AddDot(int i)
    {
        // With 6 columns, index 8 becomes row 1, column 2, the reverse of the sum in CellOf.
        var (y, x) = Math.DivRem(i, _gameConfig.numCellColumns);
        var node = _gridCellTemplate.Clone(playGrid);
        (node.Name, node.On, node.Scale) = ($"Dot_{x}.{y}", true, default);
        node.Box.Pin(0.5f, 0.5f, pivotToo: false).Place = PlaceOf(new(x, y));
        // Resize the dot, because the template has the size for the stock grid.
        var size = MathF.Min(Cell.X, Cell.Y) * 0.82f;
        node.Box.Size = new(size, size + 8);
        var slab = node.Get<RaisedButton>()!;
        slab.Clicked += () => MG_answer(node);
        _cells.Add(slab);
    }

    /// <summary>
    /// Draws one straight line through a whole row or column, given its first and last dot. In a
    /// grid with one row, both ends of a column's street fall on the same dot.
    /// </summary>
    private void AddStreet(TrailQuestion.GridPoint from, TrailQuestion.GridPoint to)
    {
        var street = streets.Fill("Street").Add<LineStrip>();
        (street.Width, street.Color) = (14, Rgba.White.WithAlpha(0.4f));
        street.Set(PlaceOf(from), PlaceOf(to));
    }

    /// <summary>
    /// Must finish before the first question, which draws its target from the number of loaded
    /// items.
    /// </summary>
    protected override async Task PreloadAssetsRoutine() =>
        _targets = await GameItems.Load(_assetManager, Ground.Node, _gameConfig.backgroundInfo, _gameConfig.targetInfo, atLeast: 1);

    /// <summary>Hides the mark and takes it off its dot, which may be destroyed.</summary>
    private void Reserve(Node indicator)
    {
        Tweens.KillAll(indicator);
        indicator.SetParent(Node, Keep.Local);
        indicator.On = false;
    }

    protected override void MG_prepareQuestion(int i)
    {
        // The trail and the delays of the dots draw from the same MG_Random, so one more draw here
        // shifts what later questions get.
        Question = new(_gameConfig.numCellColumns, _gameConfig.numCellRows, _gameConfig.numMoves, _targets.Count, MG_Random);
        // A reveal that is still running would go on painting dots and moving marks in the new
        // question.
        _reveal?.Stop();
        trail.Set();
        Reserve(_endPointIndicator);
        // Replay puts the guide away only at its end, so a stopped one leaves it on a dot.
        Reserve(_guide);
        _ = _targets.Show(_endPointIndicator, Question.Target, card: false);
        // Leave may still have delayed shrinking queued for a dot, so its tweens are ended before
        // it grows again. All dots get the neutral colour first, and the start is painted
        // afterwards.
        foreach (var cell in _cells)
        {
            Tweens.KillAll(cell.Node);
            cell.Color = _gameConfig.dotsColor[2];
            cell.Node.ScaleTo(1, DotTime).From(Vector2.Zero).Ease(GameBoard.Appearing).Delay(MG_Random.Range(0, MaxDelay));
        }
        // Card and move share an index, as both lists hold numMoves entries. The sixth card starts
        // after 5 * 0.08 = 0.4 s.
        for (var move = 0; move < _directionButtons.Count; move++)
        {
            var button = _directionButtons[move];
            Tweens.KillAll(button);
            button.FindChild<SpritePicture>()!.Node.Angle = AngleOf(Question.Moves[move]);
            button.ScaleTo(1, ArrowTime).From(Vector2.Zero).Ease(GameBoard.Appearing).Delay(move * ArrowStep);
        }
        _soundManager.PlaySound("multiPop");
        var start = CellOf(Question.Points[0]);
        start.Color = _gameConfig.dotsColor[0];
        PutOn(_startPointIndicator, start, 1, inset: 0.14f);
        _startPointIndicator.Angle = AngleOf(Question.Moves[0]);
        _correctBT = Correct.Node;
        // Also turns cards plain again that ShowShortcut or a stopped Replay left gold.
        StopReading();
        // A preview shows the solved trail at once and starts no routine. In play, question 0
        // shows 3 steps on the dots and question 1 shows 2. From question 3 on the number is zero
        // or less, so no dot hops.
        if (IsPreview)
            PaintTrail();
        else
            _reading = Run(Read(StepsShown - i));
    }

    /// <param name="shown">Number of first steps that are also shown on the dots.</param>
    private IEnumerator<Wait> Read(int shown)
    {
        // Runs until StopReading ends it. One round with 6 cards takes 0.8 + 6 * 0.6 = 4.4 s, and
        // the last card stays gold during the pause before the next round.
        while (true)
        {
            yield return Wait.Seconds(HopPause);
            for (var move = 0; move < _directionButtons.Count; move++)
            {
                MarkAsRead(_directionButtons[move]);
                _directionButtons[move].Hop(HopHeight);
                if (move < shown)
                    CellOf(Question.Points[move + 1]).Node.Hop();
                owl.Nod();
                yield return Wait.Seconds(HopStep);
            }
        }
    }

    /// <summary>
    /// At most one card is gold, since all others are set back in the same pass. Null matches none
    /// and clears them all.
    /// </summary>
    private void MarkAsRead(Node? card)
    {
        foreach (var button in _directionButtons)
            button.Get<Box>()!.Style = button == card ? ReadCard : Card;
    }

    private void StopReading()
    {
        _reading?.Stop();
        MarkAsRead(null);
    }

    /// <summary>Angle for a picture of an arrow that points up.</summary>
    private static float AngleOf(TrailQuestion.Direction direction) =>
        direction switch
        {
            TrailQuestion.Direction.Left => 90,
            TrailQuestion.Direction.Right => -90,
            TrailQuestion.Direction.Up => 0,
            _ => 180,
        };

    /// <summary>
    /// Moves a mark onto a dot and switches it on. The inset is a share of the dot's width, so
    /// marks fit dots of any grid: 0.14 of a dot 87 wide leaves about 12 at the edge.
    /// </summary>
    private static void PutOn(Node indicator, RaisedButton dot, float scale, float inset)
    {
        Tweens.KillAll(indicator);
        indicator.SetParent(dot.Face, Keep.Local);
        indicator.Box.Stretch(dot.Node.Box.Size.X * inset);
        indicator.Box.InsetMin += new Vector2(0, 8);
        (indicator.On, indicator.Scale) = (true, new(scale));
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        StopReading();
        _startPointIndicator.ScaleTo(0, ArrowTime).Ease(Ease.InBack);
        // Without a tapped dot there is nothing to shake, but the trail is still replayed.
        if (!isCorrect && _clickedBT != null)
            MG_wrongAnswerShake(_clickedBT, 20);
        owl.React(isCorrect);
        _reveal = Run(isCorrect ? ShowTrail() : Replay());
    }

    private void PaintTrail()
    {
        foreach (var point in Question.Points[1..])
            CellOf(point).Color = _gameConfig.dotsColor[1];
        // Painted after the loop, because a trail may cross its start again and would leave it in
        // the trail colour. The end is painted last for the same reason.
        CellOf(Question.Points[0]).Color = _gameConfig.dotsColor[0];
        trail.Set([.. Question.Points.Select(PlaceOf)]);
        Correct.Color = _gameConfig.dotsColor[0];
        PutOn(_endPointIndicator, Correct, 1, inset: 0.02f);
    }

    private IEnumerator<Wait> ShowTrail()
    {
        PaintTrail();
        var end = Correct;
        _endPointIndicator.ScaleTo(TargetScale, 0.35f).From(Vector2.Zero).Ease(Ease.OutBack);
        // A dot that is visited twice hops once. The pause between hops shrinks with the number of
        // dots, so long and short trails both fit into TrailSeen: 7 dots hop about 0.064 s apart.
        var dots = Question.Points.Distinct().Select(point => CellOf(point).Node).ToList();
        dots.HopInTurn(20, TrailSeen / dots.Count);
        ShowShortcut();
        particlesBurst.AnimateParticleFX(end.Node, 0, 0.3f, end.Node.Box.Size.X * 1.5f, true);
        // The last dot is gone after at most 0.45 + 0.3 + 0.25 = 1 s, which equals the
        // MgCorrectAnswerDelay set in MG_initGame. After the last question the dots stay until
        // MG_rest.
        if (!MG_isLastQuestion)
            Leave(TrailSeen);
        yield return Wait.Seconds(TrailSeen);
        Collect();
        if (MG_isLastQuestion)
            yield break;
        yield return Wait.Seconds(MaxDelay);
        trail.Set();
    }

    /// <summary>Shrinks the cards that cancel each other out, as a hint for the next questions.</summary>
    private void ShowShortcut()
    {
        // Holds indices of moves, which are also indices of cards. For Right, Up, Left only index
        // 1 remains: the Up card turns gold and the other two shrink. The next question restores
        // size and colour.
        var needed = Question.Shortcut().ToHashSet();
        foreach (var (move, card) in _directionButtons.Index())
        {
            if (needed.Contains(move))
            {
                card.Get<Box>()!.Style = ReadCard;
                card.Hop(HopHeight);
            }
            else
            {
                card.ScaleTo(PutAside, ArrowTime).Ease(Ease.OutBack);
            }
        }
    }

    private void Collect()
    {
        // Read before Collect adds a thing to the heap, so the first sound has pitch 1 and the
        // third 1.2.
        var pitch = 1 + chest.Count * 0.1f;
        var treasure = chest.Collect(_endPointIndicator, () => _soundManager.PlaySound("SFX_Get_Coin_Musical", pitch));
        _ = _targets.Show(treasure, Question.Target, card: false);
        // Hidden only now, because Collect takes the starting position and size of the flight from
        // this mark.
        _endPointIndicator.On = false;
    }

    private void Leave(float after)
    {
        foreach (var cell in _cells)
            cell.Node.ScaleTo(0, DotTime).Ease(Ease.InBack).Delay(after + MG_Random.Range(0, MaxDelay));
    }

    /// <summary>Shows the trail card by card, so that the player can see the mistake.</summary>
    private IEnumerator<Wait> Replay()
    {
        yield return Wait.Seconds(PunchStep);
        var (start, end) = (Question.Points[0], Question.Points[^1]);
        // There is one more point than there are moves. The loop leaves at the last point, before
        // Moves and the cards would be read past their end.
        for (var step = 0; step < Question.Points.Count; step++)
        {
            var (point, isEnd) = (Question.Points[step], step == Question.Moves.Count);
            var dot = CellOf(point);
            // The start keeps its own colour when the trail crosses it again. The end dot gets the
            // end colour as soon as the trail first touches it, even if it moves on from there.
            if (point != start)
                dot.Color = _gameConfig.dotsColor[point == end ? 0 : 1];
            dot.Node.PunchScale(Punch, PunchTime, 1, 0);
            trail.Set([.. Question.Points.Take(step + 1).Select(PlaceOf)]);
            _soundManager.PlaySound(MiniGameSoundId.Bubble, 1 + step * 0.08f);
            if (isEnd)
                break;
            PutOn(_guide, dot, 1, inset: 0.14f);
            _guide.Angle = AngleOf(Question.Moves[step]);
            MarkAsRead(_directionButtons[step]);
            _directionButtons[step].Hop(HopHeight);
            owl.Nod();
            yield return Wait.Seconds(PunchStep);
        }
        MarkAsRead(null);
        Reserve(_guide);
        // Placed at scale 0, so that the mark grows from nothing to TargetScale.
        PutOn(_endPointIndicator, CellOf(end), 0, inset: 0.02f);
        _endPointIndicator.ScaleTo(TargetScale, 0.3f).Ease(Ease.OutBack);
    }

    protected override void MG_hurry(bool late)
    {
        _startPointIndicator.Breathe(late, 1.2f, 0.5f);
        owl.Hurry(late);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        // Clears a line that ShowTrail keeps after the last question, and the dots then leave
        // without a wait.
        trail.Set();
        Leave(0);
        chest.Boast();
    }
}
