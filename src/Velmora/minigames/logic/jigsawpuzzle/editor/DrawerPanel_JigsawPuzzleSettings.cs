/*
 * Lets the player choose the grid size and whether pieces are turned. The editor calls Setup with
 * the stored values and two callbacks; this panel keeps its own copy of the values and shows them
 * again on each activation. A tap updates that copy and reports the new value to the editor, which
 * redraws the puzzle.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Settings for the number of pieces and whether they are turned.</summary>
[DrawerTab(typeof(JigsawPuzzleGameLabPanel), 2, "Pieces", MaterialIconKind.Puzzle)]
public sealed class DrawerPanel_JigsawPuzzleSettings : DrawerPanel
{
    private static readonly int[] SIZE_OPTIONS = [2, 3, 4, 5];

    /// <summary>
    /// Has the same order as SIZE_OPTIONS, so one index serves both arrays.
    /// </summary>
    private readonly Toggle[] _sizeSelectionToggles = new Toggle[SIZE_OPTIONS.Length];
    private Toggle _rotatePieceToggle = null!;
    private int _gridSize;
    private bool _rotatePieces;
    private Action<int>? _onGridSizeChanged;
    private Action<bool>? _onRotatePiecesChanged;

    public void Setup(int puzzleGridSize, bool puzzleRotatePieces, Action<int> gridSizeCallback, Action<bool> rotatePiecesCallback)
    {
        (_gridSize, _rotatePieces) = (puzzleGridSize, puzzleRotatePieces);
        (_onGridSizeChanged, _onRotatePiecesChanged) = (gridSizeCallback, rotatePiecesCallback);
        ShowChoices();
    }

    protected override void OnActivate() => ShowChoices();

    private void ShowChoices()
    {
        _rotatePieceToggle.SetSilently(_rotatePieces);
        // All size toggles share one group, so the first one is enough to reach it.
        var group = _sizeSelectionToggles[0].Group!;
        // No button is selected if a stored puzzle has another size.
        group.MayBeEmpty = true;
        // A size of 3 turns on only the second toggle; a size of 6 matches none and leaves all of
        // them off, which the group must permit during this loop.
        foreach (var (i, toggle) in _sizeSelectionToggles.Index())
            toggle.SetSilently(SIZE_OPTIONS[i] == _gridSize);
        group.MayBeEmpty = false;
    }

    protected override void OnCreate()
    {
        // The new size is stored inside the call's argument. Before Setup the callback is null,
        // the argument is not evaluated, and _gridSize keeps its value.
        _sizeSelectionToggles.Listen(i => _onGridSizeChanged?.Invoke(_gridSize = SIZE_OPTIONS[i]));
        _rotatePieceToggle.Changed += on => _onRotatePiecesChanged?.Invoke(_rotatePieces = on);
    }

    protected internal override void Build()
    {
        _supportedDrawerModes.Remove(GameLabDrawer.DrawerMode.Small);
        var group = Node.Add<ToggleGroup>();
        // Places the cells in two columns. For i = 3 the offsets are 358 and 20 + 224 = 244; with
        // cells of 342 by 208, this leaves a gap of 16 both ways.
        for (var i = 0; i < SIZE_OPTIONS.Length; i++)
            _sizeSelectionToggles[i] = SizeToggle(SIZE_OPTIONS[i], Look.Margin + i % 2 * 358, 20 + i / 2 * 224, group);
        var turn = Node.AddRow("Turn", Look.Margin, 484, Look.Content, 100);
        turn.Sign(MaterialIconKind.RotateRight, Look.MintText, 26, 28, 44).Hits = false;
        turn.Text("Rotate pieces", TextStyle.Name, 92, 30, 420, 40);
        _rotatePieceToggle = turn.AddSwitch(592, 26).On(turn);
    }

    private Toggle SizeToggle(int size, float x, float y, ToggleGroup group)
    {
        const float side = 148;
        var node = Node.Put($"Size{size}", x, y, 342, 208);
        var cell = PickerCell.On(node);
        node.At(x, y, 342, 208);
        var drawing = node.Put("Cut", 26, 26, side, side).Add<Shape>();
        drawing.Outline = (width, _) => JigsawCut.Sample(size).Lines(width);
        (drawing.Color, drawing.Border, drawing.Hits) = ("#3A46A4", size > 3 ? 3 : 4, false);
        // The option counts pieces along one side, so 3 is shown as 9 pieces.
        var number = node.Text($"{size * size}", TextStyle.Hero, 190, 40, 136, 76, Align.Middle);
        var word = node.Text("pieces", TextStyle.Label.At(22), 190, 116, 136, 32, Align.Middle);
        var toggle = node.Add<Toggle>();
        toggle.ClickSound = "click";
        toggle.Group = group;
        toggle.Shown += Show;
        // The border and text colours are set only in Show, so it runs once here to give the cell
        // its unselected look.
        Show(false);
        return toggle;

        void Show(bool on)
        {
            cell.SetSelected(on, animate: true);
            drawing.BorderColor = on ? Look.Gold : Look.Mist;
            (number.Color, word.Color) = on ? (Look.Gold, Look.Cream) : (Look.Cream, Look.Mist);
        }
    }
}
