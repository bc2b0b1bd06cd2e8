/*
 * Builds the board of the "dontbelong" minigame and the panel that changes its look.
 * BuildController lays two grids over the same area, hands both to the game component and returns
 * the board. The panel reads the stock pictures and writes the picks into the modded config.
 */
namespace Velmora;

public sealed class UniqueTemplate : MinigameAssetLocation
{
    private const float Spacing = 0.055f;

    /// <summary>Background of a cell, visible while it has no card.</summary>
    internal static readonly BoxStyle Place = new() { Fill = Look.Ink.WithAlpha(0.1f), Corner = 48 };

    public override string key => "dontbelong";

    public override ModPanelBuilder modPanelBuilder => new MonPanelBuilder_Unique();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_unique>();
        // Both grids share one rectangle, ratio and spacing, so their cells line up as long as
        // both get the same columns and rows.
        game._places = Grid("Places");
        game._mgGridSizer = Grid("Cards");
        return board;

        MG_GridSizer Grid(string name)
        {
            // The height is measured from `GameBoard.Bottom`, so the top offset 266 must change in
            // both places.
            var room = board.Put(name, 25, 266, 700, GameBoard.Bottom - 266);
            room.Add<PreviewEnd>().Shrinks = true;
            return MG_GridSizer.On(room, ratio: 0, Spacing);
        }
    }
}

public sealed class MonPanelBuilder_Unique : ModPanelBuilder<MG_unique.UniqueConfig, MG_unique.IModData>
{
    public override string PreviewAssetKey => "ModPreview_Unique";

    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildCardsTab(
                tabs,
                "Theme",
                0,
                _stockConfig.Pictures,
                picked => _moddedConfig.modCardCollection = picked,
                _moddedConfig.modCardCollection
            ),
            BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient)
        );
}
