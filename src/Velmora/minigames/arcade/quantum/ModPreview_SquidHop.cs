/*
 * Builds a small still board for the options panel: five by five tiles with the hero on one of
 * them. Build reads the Field pattern and sorts empty art slots into safe tiles, dangerous tiles
 * and grounds. ProcessConfig later loads the chosen art into these groups, so it needs a config
 * and the slots that Build has made.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Preview of the options: a part of the field with the hero.</summary>
public sealed class ModPreview_SquidHop : ConfigurableMinigameAsset<ModPreview_SquidHop.Config>
{
    /// <summary>
    /// Rows of tiles from the top: # is safe, x dangerous, . empty. The hero stands in the middle of the last row but one.
    /// </summary>
    private static readonly string[] Field = ["#.#.x", "x.x#.", ".x#x#", "..#x.", "x.x.#"];

    private const float Width = 140,
        Height = 116,
        Hero = 200;

    public sealed class Config : MinigameAssetConfig, MG_quantum.IModData
    {
        public ConfigurableMinigameAssetInfo heroAsset { get; set; } = new MG_quantum.QuantumConfig().heroAsset;
        public ConfigurableMinigameAssetInfo safeAsset { get; set; } = new MG_quantum.QuantumConfig().safeAsset;
        public ConfigurableMinigameAssetInfo dangerAsset { get; set; } = new MG_quantum.QuantumConfig().dangerAsset;
        public ConfigurableMinigameAssetInfo backgroundAsset { get; set; } = new MG_quantum.QuantumConfig().backgroundAsset;
    }

    private readonly List<ArtSlot> safeCells = [],
        dangerCells = [],
        grounds = [];
    private ArtSlot heroTF = null!;

    public override async Task ProcessConfig()
    {
        // The slots load side by side, and the base waits for the last of them.
        await Task.WhenAll([
            heroTF.Show(config!.heroAsset),
            .. safeCells.Select(cell => cell.Show(config.safeAsset)),
            .. dangerCells.Select(cell => cell.Show(config.dangerAsset)),
            .. grounds.Select(cell => cell.Show(config.backgroundAsset)),
        ]);
        await base.ProcessConfig();
    }

    [Template("ModPreview_SquidHop")]
    private static Node Build()
    {
        var node = GameBoard.New("Preview", out var ground);
        ground.Gradient = QuantumTemplate.Sea;
        var group = node.Get<OpacityGroup>()!;
        (group.Interactable, group.BlocksHits) = (false, false);
        var preview = node.Add<ModPreview_SquidHop>();
        for (var row = 0; row < Field.Length; row++)
        {
            // Field.Length counts the rows and serves for the columns too, so the pattern must
            // stay square. The 2 below is the middle index of five.
            for (var column = 0; column < Field.Length; column++)
            {
                var cell = node.PutMiddle("Cell", new((column - 2) * Width, (2 - row) * Height), Width, Height);
                preview.grounds.Add(cell.Fill("Ground").Add<ArtSlot>());
                // An empty tile keeps the ground that it has just been given.
                if (Field[row][column] == '.')
                    continue;
                (Field[row][column] == '#' ? preview.safeCells : preview.dangerCells).Add(cell.Fill("Thing", 10).Add<ArtSlot>());
            }
        }
        // The hero's tile is row 3, column 2, with its middle at y = -116. The hero's own middle
        // is 70 higher, at -46.
        preview.heroTF = node.PutMiddle("Hero", new(0, 0.35f * Hero - Height), Hero).Add<ArtSlot>();
        return node;
    }
}
