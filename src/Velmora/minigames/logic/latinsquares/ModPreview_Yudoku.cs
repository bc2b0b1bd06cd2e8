/*
 * Shows a small sample board with the chosen shapes and gradient. SetItemCount has to run first,
 * because it builds the cells and sets how many shapes ProcessConfig loads. ProcessConfig then
 * fills the existing cells again and leaves a digit wherever no shape is chosen or loading gives
 * nothing.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Preview of the options. It shows each shape as soon as it is chosen, while the game needs all of them.</summary>
public sealed class ModPreview_Yudoku : ConfigurableMinigameAsset<ModPreview_Yudoku.Config>
{
    private const float Side = 420,
        Gap = 12;

    public sealed class Config : MinigameAssetConfig, MG_latinSquares.IModData
    {
        public ConfigurableMinigameAssetInfo?[]? gridItems { get; set; }
        public Gradient gradient { get; set; } = new MG_latinSquares.LatinSquaresConfig().gradient;
        public int gridSize { get; set; }
    }

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private readonly List<LatinSquareCell> _previewCells = [];
    private BoardGround _previewGradient = null!;
    private Node _cellGrid = null!,
        _store = null!;
    private int _itemCount;

    public void SetItemCount(int count)
    {
        _itemCount = count;
        foreach (var cell in _previewCells)
            cell.Node.Destroy();
        _previewCells.Clear();
        // The last cell has no gap after it, so one Gap is added before dividing. For a count of
        // 3, step is 432 / 3 = 144 and each cell is 132 wide: 3 * 132 + 2 * 12 = 420.
        var step = (Side + Gap) / count;
        for (var i = 0; i < count * count; i++)
        {
            var (row, column) = Math.DivRem(i, count);
            var cell = LatinSquareCell.New(_cellGrid, $"Cell {i}", step - Gap, Look.Cream);
            cell.Node.Box.Place = new Vector2(column - (count - 1) / 2f, (count - 1) / 2f - row) * step;
            // Each row is one colour group, so a row without repeats also has no repeats in its
            // colour.
            cell.color = MG_latinSquares.colors[row];
            // Each row starts one number later than the row above. For a count of 3 the rows are 1
            // 2 3, 2 3 1 and 3 1 2, so no column repeats a number.
            cell.Setup((row + column) % count + 1, null);
            _previewCells.Add(cell);
        }
    }

    public override async Task ProcessConfig()
    {
        _previewGradient.Gradient = config!.gradient;
        var items = config.gridItems ?? [];
        var shapes = new Node?[_itemCount];
        for (var i = 0; i < _itemCount; i++)
        {
            if (items.ElementAtOrDefault(i) is { } item && !MG_latinSquares.IsEmpty(item))
                shapes[i] = (await _assetManager.Create(item, _store).Submit())?.Node;
        }
        // The preview may have been destroyed while the shapes were loading.
        if (!Node.Exists())
            return;
        foreach (var cell in _previewCells)
            cell.Setup(cell.intTag, shapes[cell.intTag - 1]);
        // Setup has put clones into the cells, so the loaded shapes are no longer needed.
        foreach (var shape in shapes)
            shape?.Destroy();
        await base.ProcessConfig();
    }

    [Template("ModPreview_Yudoku")]
    private static Node Build()
    {
        var node = GameBoard.New("Preview", out var ground);
        var group = node.Get<OpacityGroup>()!;
        (group.Interactable, group.BlocksHits) = (false, false);
        var preview = node.Add<ModPreview_Yudoku>();
        preview._previewGradient = ground;
        // Switched off, so that shapes waiting to be cloned are not seen.
        preview._store = new Node("Shapes", node) { On = false };
        preview._cellGrid = new Node("Cells", node);
        preview._cellGrid.Box.Size = new(Side);
        // Leaves room for the awning at the upper edge.
        preview._cellGrid.Box.Place = new(0, -16);
        return node;
    }
}
