/*
 * Builds the board of the "pairmemory" minigame and its settings panel. BuildController creates
 * the game on the board and gives it the pointers, burst and card grid that it uses without null
 * checks. The panel edits the modded config through one callback for each setting.
 */
namespace Velmora;

public sealed class PairMemoryTemplate : MinigameAssetLocation
{
    public override string key => "pairmemory";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_PairMemory();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_PairMemory>();
        game.answerPointers = [AnswerPointerWG.New(board), AnswerPointerWG.New(board)];
        game.particlesBurst = board.AddBurst();
        // Starts higher than in other games, because this board has no bulbs.
        game._grid = MG_GridSizer.On(board.Put("Cards", 25, 186, 700, 1320), ratio: 0, spacing: 0.075f);
        game._grid.Node.Add<PreviewEnd>().Shrinks = true;
        return board;
    }
}

public sealed class ModPanelBuilder_PairMemory : ModPanelBuilder<MG_PairMemory.PairMemoryConfig, MG_PairMemory.IModData>
{
    /// <summary>
    /// The cards tab gets the number of different pictures that the modded board needs, rounded up
    /// for an odd board: 3 by 4 cells need 6, and 3 by 3 need 5. The tabs are built side by side,
    /// and the task ends when all are done.
    /// </summary>
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildCardsTab(
                tabs,
                "Cards",
                0,
                (_moddedConfig.Cells + 1) / 2,
                picked => _moddedConfig.modCardCollection = picked,
                _moddedConfig.modCardCollection
            ),
            BuildColorTab(tabs, "Card Back", 1, color => _moddedConfig.backColor = color, of: options => options.backColor),
            BuildGradientTab(tabs, "Back Color", 2, gradient => _moddedConfig.gradient = gradient)
        );
}
