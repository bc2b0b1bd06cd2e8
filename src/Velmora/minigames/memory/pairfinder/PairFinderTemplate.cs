/*
 * Builds the board of the "pairfinder" minigame and its settings panel. BuildController puts the
 * game, two pointers, a particle burst and a table on one board, and hands the parts to the game
 * before the board is returned. The panel writes the picked cards and gradient straight into the
 * modded config.
 */
namespace Velmora;

public sealed class PairFinderTemplate : MinigameAssetLocation
{
    public override string key => "pairfinder";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_PairFinder();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_pairFinder>();
        game.answerPointers = [AnswerPointerWG.New(board), AnswerPointerWG.New(board)];
        game.particlesBurst = board.AddBurst();
        var table = board.Put("Table", 33, 300, 684, 1206);
        table.Add<PreviewEnd>().Shrinks = true;
        // The grid gets a node of its own that fills the table, so that the cards stay apart from
        // the node that carries PreviewEnd.
        game._gridSizer = MG_GridSizer.On(table.Fill("Cards"), ratio: 0, spacing: 0.08f);
        return board;
    }
}

public sealed class ModPanelBuilder_PairFinder : ModPanelBuilder<MG_pairFinder.PairFinderConfig, MG_pairFinder.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildCardsTab(
                tabs,
                "Cards",
                0,
                _stockConfig.Cells - 1,
                picked => _moddedConfig.modCardCollection = picked,
                _moddedConfig.modCardCollection
            ),
            BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient)
        );
}
