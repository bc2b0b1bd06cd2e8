/*
 * Lists palettes by their store keys and hands the selected one, loaded, to a callback. The list
 * and its items each load through StockPalettes, then compare keys again, because the selection or
 * the item's entry can change during the wait. Each item has four boxes, which are created once
 * and repainted for each palette.
 */
namespace Velmora;

/// <summary>Colours that match each other.</summary>
public sealed record ColorPalette(Rgba[] colors);

/// <summary>A picker for palettes.</summary>
public sealed class ColorPaletteList : ModListWidget<string, ColorPaletteListItem>
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private Action<ColorPalette?>? _paletteSelectionCallback;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    /// <param name="selectionCallback">Receives each picked palette; null when nothing is selected any more.</param>
    public void Init(IEnumerable<string> paletteKeys, Action<ColorPalette?> selectionCallback)
    {
        _paletteSelectionCallback = selectionCallback;
        Init(paletteKeys, null, OnSelectionChanged);
    }

    protected override string GetAssetKey(string key) => key;

    private async void OnSelectionChanged(List<string> selected)
    {
        // With nothing selected, the key is null, nothing is loaded, and the callback receives
        // null.
        var key = selected.FirstOrDefault();
        var palette = string.IsNullOrEmpty(key) ? null : await StockPalettes.Load(_assetManager, key);
        // The player may have picked another palette while this one was loading.
        if (SelectedData.FirstOrDefault() == key)
            _paletteSelectionCallback?.Invoke(palette);
    }

    [Template(ModWidgetKeys.COLOR_PALETTE_LIST)]
    private static Node Build()
    {
        var node = new Node("ColorPaletteList");
        PickerCell.Grid(node);
        node.Add<ColorPaletteList>();
        return node;
    }
}

public sealed class ColorPaletteListItem : PickerItem<string>
{
    [WidgetPool("ModPanel/ColorPaletteListItem", 10)]
    public sealed class Factory : WidgetFactory<ColorPaletteListItem>;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    /// <summary>
    /// Row by row from the upper left: 0 and 1 are the upper boxes, 2 and 3 the lower ones.
    /// </summary>
    private readonly Box[] _colorTargets = new Box[4];

    public override async void Refresh()
    {
        // The order matters: the last comparison runs after the wait and drops a palette whose
        // item has moved on to another key. In each of these cases the boxes keep their present
        // colours.
        if (Data is not { } key || await StockPalettes.Load(_assetManager, key) is not { } palette || Data != key)
            return;
        // Missing colours become the default, with all channels 0, and colours after the fourth
        // are not shown. With three, the fourth box is therefore transparent and doesn't cover the
        // widened third one.
        foreach (var (i, target) in _colorTargets.Index())
            target.Style = target.Style with { Fill = palette.colors.ElementAtOrDefault(i) };
        // With three colours, the last one fills the lower half.
        _colorTargets[2].Node.Box.AnchorMax = new(palette.colors.Length == 3 ? 1 : 0.5f, 0.5f);
    }

    [Template("Injected/Widgets/ModPanel/ColorPaletteListItem")]
    private static Node Build()
    {
        var node = InCell<ColorPaletteListItem>(12, out var item, out var face);
        for (var i = 0; i < item._colorTargets.Length; i++)
        {
            // Two rows of two colours.
            var quarter = new Node("Color", face);
            // The remainder gives the column and the integer division the row, counted from the
            // top. Box 0 starts at (0, 0.5) and box 3 at (0.5, 0); each spans half the face, less
            // an inset of 3 on each side.
            quarter.Box.AnchorMin = new(i % 2 * 0.5f, 0.5f - i / 2 * 0.5f);
            quarter.Box.AnchorMax = quarter.Box.AnchorMin + new System.Numerics.Vector2(0.5f);
            (quarter.Box.InsetMin, quarter.Box.InsetMax) = (new(3), new(-3));
            var paint = quarter.AddBox(new BoxStyle { Corner = 14 });
            paint.Hits = false;
            item._colorTargets[i] = paint;
        }
        return node;
    }
}
