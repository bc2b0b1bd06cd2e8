/*
 * Builds the board of the imposter game and the panel for its settings. `BuildController` creates
 * the grid, the spotlight and the mistake mark and hands them to `MG_theImposter`, which opens and
 * closes them later. The panel writes the picked theme into the config that the game reads.
 */
namespace Velmora;

public sealed class TheImposterTemplate : MinigameAssetLocation
{
    public override string key => "theimposter";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_TheImposter();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_theImposter>();
        // Subtracting the top of 262 makes the grid area end at `GameBoard.Bottom`.
        game._charGridSizer = MG_GridSizer.On(board.Put("Characters", 25, 262, 700, GameBoard.Bottom - 262), ratio: 0, spacing: 0.055f);
        game._charGridSizer.Node.Add<PreviewEnd>().Shrinks = true;
        game.revealSpotlight = board.Fill("Night").Add<Spotlight>();
        game.revealSpotlight.Node.On = false;
        // Added after the night layer so that the mark is drawn over the darkness.
        game.mistake = new Node("Mistake", board) { On = false }.Add<AnswerFrame>();
        (game.mistake.Correct, game.mistake.Corner) = (false, 48);
        return board;
    }
}

public sealed class ModPanelBuilder_TheImposter : ModPanelBuilder<MG_theImposter.TheImposterConfig, MG_theImposter.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildThemeTab(
                tabs,
                "Theme",
                0,
                [ImposterTextItems.Collection, .. StockCollection.Themes],
                2,
                picked => _moddedConfig.collectionInfo = picked,
                AssetCollectionList.Style.Card,
                _moddedConfig.collectionInfo
            ),
            BuildGroundTabs(tabs, "Back Color", 1, () => _moddedConfig)
        );
}
