/*
 * Runs the puzzle from loaded shapes to the finished board. MG_startGame builds the cells and the
 * row of numbers once for the chosen size, and MG_prepareQuestion then refills the same cells from
 * a new LGrid. A number reaches a cell by dragging its tile, or by selecting it and tapping the
 * cell, which goes through Press. Accept compares it with the number stored in the cell and
 * reveals the cell if they match. Whether a cell is visible is the only record of progress, and
 * MG_processAnswer reads the result from it.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Fill the gaps so that no number appears twice in a row, a column or a colour.</summary>
public sealed class MG_latinSquares : MiniGameController<MG_latinSquares.LatinSquaresConfig>
{
    /// <summary>Seconds for which a mistake shakes. Taps on cells are ignored meanwhile.</summary>
    private const float MistakeTime = 0.5f;

    /// <summary>
    /// MinLift is how far a tile must be above its button before a cell can take it. Gap is the
    /// space between cells as a share of a cell's side.
    /// </summary>
    private const float MinLift = 200,
        Flight = 0.3f,
        Gap = 0.055f;

    /// <summary>Scale of the numbers in the row, which leaves room for the selected one to grow.</summary>
    private const float InRow = 0.95f;

    /// <summary>True if no shape is chosen. Stored lists have no null entries, so an empty one has no key.</summary>
    internal static bool IsEmpty(ConfigurableMinigameAssetInfo? shape) => string.IsNullOrEmpty(shape?.key);

    /// <summary>
    /// Indexed by the colour group of a cell. The length is also the number of digits that
    /// LatinNumbers offers, so it has to cover the largest gridSize that Clamp allows.
    /// </summary>
    internal static readonly Rgba[] colors = [Look.Coral, Look.Sky, Look.Gold, "#9BE37A"];

    public interface IModData : IBackgroundModData, IGameOptions
    {
        /// <summary>Shape for each number, in order. If one is missing, digits are shown.</summary>
        ConfigurableMinigameAssetInfo?[]? gridItems { get; set; }
        int gridSize { get; set; }
    }

    public sealed class LatinSquaresConfig : QuestionGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo?[]? gridItems { get; set; }
        public Gradient gradient { get; set; } = new([new("#36C2C2", 0), new("#4CD4DD", 0.01f), new("#0752A1", 1)]);
        public int gridSize { get; set; } = 3;

        /// <summary>Maximum number of gaps on a board.</summary>
        public int blankCellCount = 4;

        /// <summary>
        /// The size is limited before the gaps, because their upper limit depends on it: a size of
        /// 3 allows 1 to 9 gaps, a size of 4 allows 1 to 16.
        /// </summary>
        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            gridSize = Math.Clamp(gridSize, 3, 4);
            blankCellCount = Math.Clamp(blankCellCount, 1, gridSize * gridSize);
        }
    }

    /// <summary>A number in the row, and the tile that is dragged from it.</summary>
    private sealed record Number(LatinSquareCell Button, LatinSquareCell Tile, Draggable Drag);

    internal AnswerPointerWG answerPointer = null!;

    /// <summary>The board with its cells, and the row of numbers.</summary>
    internal Node board = null!,
        yudokuGrid = null!,
        userButtonsContainer = null!;

    /// <summary>Animals behind the row of numbers. They jump after a right number.</summary>
    internal Node[] dancers = [];

    /// <summary>
    /// Row by row from the top, the same order as LGrid.cellList. MG_prepareQuestion pairs the two
    /// by position, and Rivals works out row and column from the index.
    /// </summary>
    private readonly List<LatinSquareCell> _yudokuCells = [];
    private readonly List<Number> _numbers = [];
    /// <summary>
    /// The shape for number n is at index n - 1; null stands for the digit.
    /// </summary>
    private readonly List<Node?> _gridItemAssetTemplates = [];
    private Vector2 _home;
    private Number? _selected;
    /// <summary>
    /// Clock time until which Press ignores taps on cells.
    /// </summary>
    private double _mistakeUntil;
    /// <summary>
    /// Colour group of each cell, by the same index as _yudokuCells.
    /// </summary>
    private int[] _colors = [];

    public override string MgKey => "latinsquares";

    internal IReadOnlyList<LatinSquareCell> Cells => _yudokuCells;
    internal IReadOnlyList<LatinSquareCell> UserButtons => [.. _numbers.Select(number => number.Button)];

    /// <summary>The selected number, or 0 if there is none.</summary>
    internal int Selected => _selected?.Button.intTag ?? 0;

    protected override void MG_awake() => _home = board.Box.Place;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Drag bottom numbers\nto complete puzzle.\nDo not repeat numbers\nin rows, columns or colors!";
        // Accept and MG_processAnswer animate a right answer themselves.
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay, MgEndPause) = (0.7f, 1.2f, 0.8f);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        // The list stays empty, and all numbers become digits, if there are no items or one of
        // them is empty. A single shape that fails to load gives null and turns only its own
        // number into a digit.
        _gridItemAssetTemplates.Clear();
        if (_gameConfig.gridItems is not { Length: > 0 } items || items.Any(IsEmpty))
            return;
        // The store is switched off, so the loaded shapes are not seen. Setup clones them and
        // switches on the clone.
        var store = new Node("Shapes", Node) { On = false };
        var made = await Task.WhenAll(items.Take(_gameConfig.gridSize).Select(item => GameItems.TryLoad(_assetManager, store, item)));
        _gridItemAssetTemplates.AddRange(made.Select(shape => shape?.Node));
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        // With two templates A and B and a size of 3, the list becomes null, A, B: number 1 is a
        // digit, 2 shows A and 3 shows B.
        var size = _gameConfig.gridSize;
        // If shapes are missing, the lowest numbers are digits.
        while (_gridItemAssetTemplates.Count < size)
            _gridItemAssetTemplates.Insert(0, null);
        foreach (var cell in _yudokuCells)
            cell.Node.Destroy();
        foreach (var child in userButtonsContainer.Children.ToList())
            child.Destroy();
        _yudokuCells.Clear();
        _numbers.Clear();
        // Chosen so that the cells and the gaps between them fill the width exactly. For a width
        // of 660 and a size of 3, step is about 223.9 and side about 212.2: three sides and two
        // gaps of about 11.7 make 660.
        var step = yudokuGrid.Box.Size.X / (size - Gap / (1 + Gap));
        var side = step / (1 + Gap);
        for (var i = 0; i < size * size; i++)
        {
            var cell = LatinSquareCell.New(yudokuGrid, $"YudokuCell_{i}", side, Look.Cream);
            // Places count from the centre with y upwards. For a size of 3, cell 0 is at (-1, 1)
            // steps, the upper left corner, and cell 5 at (1, 0), the right end of the middle row.
            cell.Node.Box.Place = new Vector2(i % size - (size - 1) / 2f, (size - 1) / 2f - i / size) * step;
            cell.Pressed += () => Press(cell);
            _yudokuCells.Add(cell);
        }
        // The cells must exist by now, because AddNumber gives them to each tile as places to drop
        // on. Numbers are made in this loop too, so there must be at least as many dancers as
        // numbers. Both use the x of a board column.
        for (var i = 0; i < dancers.Length; i++)
        {
            var x = (i - (size - 1) / 2f) * step;
            dancers[i].On = i < size;
            dancers[i].Position = new(x, dancers[i].Position.Y);
            if (i < size)
                AddNumber(i, side * InRow, x);
        }
        yield return Wait.Frame;
    }

    /// <summary>
    /// The button stays in the row while the tile, its child, is dragged. Both show the number i +
    /// 1.
    /// </summary>
    private void AddNumber(int i, float side, float x)
    {
        var button = LatinSquareCell.New(userButtonsContainer, $"button_{i}", side, Look.Gold, 16);
        var tile = LatinSquareCell.New(button.Node, "Tile", side, Look.Gold, 16, Styles.ButtonShadow);
        button.Node.Box.Place = new(x, 0);
        foreach (var cell in new[] { button, tile })
            cell.Setup(i + 1, _gridItemAssetTemplates[i]);
        // A moving tile must not catch taps on the cells below it.
        tile.Node.Get<Box>()!.Hits = false;
        var drag = button.Node.Add<Draggable>();
        (drag.Thing, drag.Reach) = (tile.Node, float.PositiveInfinity);
        drag.Places.AddRange(_yudokuCells.Select(cell => cell.Node));
        var number = new Number(button, tile, drag);
        _numbers.Add(number);

        drag.MayHold = () => MG_playing && MG_waitForAnswer;
        // Only a gap takes a tile, and only after the tile has risen by MinLift: a lift of 150 is
        // not enough.
        drag.IsFree = place => !CellOf(place).isVisible && tile.Node.WorldPosition.Y - button.Node.WorldPosition.Y >= MinLift;
        // Marks the cell under the tile and clears the others, or clears all of them if the place
        // is none of the cells.
        drag.Hovers += place =>
        {
            foreach (var cell in _yudokuCells)
                cell.isSelected = cell.Node == place;
        };
        // Letting go only straightens the tile. The number stays selected, so that a tap on a cell
        // can still use it.
        drag.Held += held =>
        {
            tile.Node.Angle = held ? -5 : 0;
            if (!held)
                return;
            Log.Info($"Touch cell {button.Node.Name}");
            Select(number);
        };
        // A tap only selects the number.
        drag.Tapped += () => { };
        // This is more than a test: Accept also plays the sounds, reveals the cell and may end the
        // question.
        drag.Accepts = place => Accept(number, CellOf(place));
        // The cell now shows the number itself, so the tile goes back to the row for its next use.
        drag.Landed += place => drag.GoHome(0);
    }

    private static LatinSquareCell CellOf(Node place) => place.Get<LatinSquareCell>()!;

    /// <summary>
    /// Keeps at most one number selected; null clears the selection without a sound.
    /// </summary>
    private void Select(Number? number)
    {
        if (number != null)
            _soundManager.PlaySound(MiniGameSoundId.Shfff);
        _selected = number;
        foreach (var other in _numbers)
            other.Button.isSelected = other == number;
    }

    /// <summary>
    /// Sends the tile of the selected number to the tapped cell. Nothing happens if no number is
    /// selected.
    /// </summary>
    private void Press(LatinSquareCell cell)
    {
        if (MG_playing && MG_waitForAnswer && App.Clock.Time >= _mistakeUntil)
            _selected?.Drag.PutOn(cell.Node, Flight);
    }

    /// <summary>
    /// Right means equal to the number stored in the cell. A number that repeats nothing on the
    /// visible board is still refused if it differs, and then no rivals hop.
    /// </summary>
    private bool Accept(Number number, LatinSquareCell cell)
    {
        if (cell.intTag != number.Button.intTag)
        {
            _soundManager.PlaySound(MiniGameSoundId.WrongAnswer);
            _mistakeUntil = App.Clock.Time + MistakeTime;
            // Brings the cell in front of its neighbours while the mistake is shown.
            cell.Node.Index = int.MaxValue;
            answerPointer.ShowMistake(cell.Node);
            dancers[number.Button.intTag - 1].PunchAngle(14, MistakeTime, 4);
            foreach (var other in Rivals(cell, number.Button.intTag))
                other.Node.Hop();
            answerPointer.Hide(this, MistakeTime, 0.1f);
            return false;
        }
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        // Ends the pulsing that MG_hurry may have started on this gap.
        cell.Node.Breathe(false);
        cell.isVisible = true;
        cell.Shine();
        if (_yudokuCells.TrueForAll(other => other.isVisible))
        {
            // Blocks further drags and taps, since MayHold and Press both check this flag.
            MG_waitForAnswer = false;
            dancers.HopInTurn(70, 0.08f);
        }
        else
        {
            dancers[number.Button.intTag - 1].Hop(50);
        }
        return true;
    }

    /// <summary>Cells that already have the number in the same row, column or colour.</summary>
    private IEnumerable<LatinSquareCell> Rivals(LatinSquareCell cell, int number)
    {
        // Dividing the index by the size gives the row, and the remainder gives the column. For a
        // size of 3, cell 4 shares its row with cell 5 (both 1) and its column with cell 7 (both
        // 1). Hidden cells are left out, so a hop does not give away a gap.
        var (size, at) = (_gameConfig.gridSize, _yudokuCells.IndexOf(cell));
        return _yudokuCells.Where(
            (other, i) =>
                other != cell
                && other.isVisible
                && other.intTag == number
                && (i / size == at / size || i % size == at % size || _colors[i] == _colors[at])
        );
    }

    protected override void MG_prepareQuestion(int i)
    {
        Select(null);
        var grid = new LGrid(_gameConfig.gridSize, MG_Random);
        // Clamp keeps the count at 1 or more, so at least one cell is hidden.
        grid.hideNumbers(_gameConfig.blankCellCount, MG_Random);
        _colors = [.. grid.cellList.Select(cell => cell.color)];
        foreach (var (cell, shown) in grid.cellList.Zip(_yudokuCells))
        {
            // Leave may have shrunk the cells to nothing, partly with a delay. Old tweens are
            // stopped here and the full scale is set again below.
            Tweens.KillAll(shown.Node);
            // Hidden cells get their number as well, because Accept and Rivals compare with it.
            shown.Setup(cell.number, _gridItemAssetTemplates[cell.number - 1]);
            shown.isVisible = cell._value != LGrid.Blank;
            shown.isSelected = false;
            shown.color = colors[cell.color];
            shown.Node.Scale = Vector2.One;
        }
        // Both ends are measured from _home, so the board comes to rest in the same place on each
        // question. It slides in from above.
        board.PlaceTo(_home, 0.5f).From(_home + new Vector2(0, 1500)).Ease(Ease.OutQuint);
    }

    /// <summary>
    /// Succeeds only if no gap is left. Otherwise the remaining numbers are revealed and the answer
    /// counts as wrong.
    /// </summary>
    protected override bool MG_processAnswer()
    {
        Select(null);
        if (_yudokuCells.TrueForAll(cell => cell.isVisible))
        {
            if (!MG_isLastQuestion)
                Leave();
            return true;
        }
        MG_wrongAnswerShake(board, 20);
        // Shows the missing numbers before the next board.
        foreach (var cell in _yudokuCells.Where(cell => !cell.isVisible))
        {
            cell.isVisible = true;
            cell.Shine();
        }

        return false;
    }

    /// <summary>
    /// Cells with the same number shrink together, in order of the number: the 1s start after 0.1
    /// seconds, the 3s after 0.3.
    /// </summary>
    private void Leave()
    {
        foreach (var cell in _yudokuCells)
            cell.Node.ScaleTo(0, 0.4f).Ease(Ease.InBack).Delay(cell.intTag * 0.1f);
    }

    protected override void MG_rest(bool timeIsUp) => Leave();

    protected override void MG_hurry(bool late)
    {
        foreach (var cell in _yudokuCells.Where(cell => !cell.isVisible))
            cell.Node.Breathe(late, 1.06f);
    }
}
