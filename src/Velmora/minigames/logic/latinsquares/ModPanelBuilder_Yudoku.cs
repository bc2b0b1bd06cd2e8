/*
 * Builds the mod panel with one tab of shapes for each number and one for the background gradient.
 * Each choice is written to the modded config, and Exclude then passes the keys in use to all
 * shape lists. The panel accepts either a shape for each number or none at all.
 */
namespace Velmora;

/// <summary>Options for the shapes of the numbers and the background.</summary>
public sealed class ModPanelBuilder_Yudoku : ModPanelBuilder<MG_latinSquares.LatinSquaresConfig, MG_latinSquares.IModData>
{
    private static readonly string[] _shapeKeys =
    [
        .. new ShapeItems().Presets.Concat(new Critters().Presets).Concat(new Fruits().Presets.Take(12)).Select(preset => preset.key),
    ];

    /// <summary>
    /// Filled in the order in which the tabs finish loading, so an index here is not a number on
    /// the board.
    /// </summary>
    private readonly List<ModAssetList_Exclusive> _exclusiveAssetLists = [];

    /// <summary>
    /// The first read after a reset fills the config with one entry without a key for each number,
    /// so callers can write by index.
    /// </summary>
    private ConfigurableMinigameAssetInfo?[] Shapes =>
        _moddedConfig.gridItems ??= [.. Enumerable.Range(0, _stockConfig.gridSize).Select(_ => new ConfigurableMinigameAssetInfo())];

    public override async Task BuildTabs(ModPanelTabBuilder tabs)
    {
        _exclusiveAssetLists.Clear();
        var size = _stockConfig.gridSize;
        // Earlier choices are kept only if _goesOn is set.
        if (!_goesOn)
            _moddedConfig.gridItems = null;
        await Task.WhenAll([
            .. Enumerable.Range(0, size).Select(number => BuildShapeTab(tabs, number)),
            BuildGradientTab(tabs, "Back Color", size, gradient => _moddedConfig.gradient = gradient),
        ]);
        // Runs after all tabs are built, because a list that is still missing would not get the
        // exclusions.
        if (_goesOn)
            Exclude();
    }

    private async Task BuildShapeTab(ModPanelTabBuilder tabs, int number)
    {
        var shapes = await tabs.AddTab<ModAssetList_Exclusive>($"Shape {number + 1}", number, ModWidgetKeys.ASSET_LIST_EXCLUSIVE);
        if (shapes == null)
            return;
        _exclusiveAssetLists.Add(shapes);
        shapes.SetSelectionType(InfiniteListItemSelectionType.SingleOrNone);
        var digit = LatinNumbers.ItemKey(number);
        shapes.Init(
            _shapeKeys.Prepend(digit),
            null,
            ChangeOrNone<ConfigurableMinigameAssetInfo>(shape =>
            {
                // Choosing the digit or nothing stores an entry without a key, which IsEmpty and
                // ValidateConfig treat as no shape.
                Shapes[number] = shape == null || shape.key == digit ? new() : shape;
                Exclude();
            })
        );
        shapes.ShowPresent(digit);
        if (Shapes[number]?.key is { } chosen)
            shapes.SelectItem(chosen, animate: false);
    }

    private void Exclude()
    {
        // Entries without a key drop out here, so digits are not excluded.
        var taken = Shapes.Select(shape => shape?.key).OfType<string>().ToList();
        foreach (var list in _exclusiveAssetLists)
            list.SetExclusions(taken);
    }

    // With only some of the shapes chosen, the game would show digits.
    public override string? ValidateConfig() =>
        Shapes.Any(MG_latinSquares.IsEmpty) && !Shapes.All(MG_latinSquares.IsEmpty)
            ? $"Oops!  You have to select {Shapes.Length} shapes"
            : null;

    protected override void PreProcessPreview(ConfigurableMinigameAsset previewAsset) =>
        (previewAsset as ModPreview_Yudoku)?.SetItemCount(_stockConfig.gridSize);
}
