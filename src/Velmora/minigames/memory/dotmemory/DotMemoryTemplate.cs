/*
 * Builds the board of the dot game and the panel for its settings. BuildController adds the
 * controller first and then hands it the grid for the dots, a hidden button as their template and
 * the celebration for answers.
 */
namespace Velmora;

public sealed class DotMemoryTemplate : MinigameAssetLocation
{
    public override string key => "dotmemory";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_DotIt();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_dotMemory>();
        // Added before the dots, so it lies behind them.
        board.Fill("Beside").Add<TapArea>();
        game._gridSizer = MG_GridSizer.On(board.Put("Dots", 25, 262, 700, 1234), ratio: 0, spacing: 0.06f);
        game._gridSizer.Node.Add<PreviewEnd>().Shrinks = true;
        game.dotButtonTemplate = DotMemoryButton.New(board);
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        return board;
    }
}

public sealed class ModPanelBuilder_DotIt : ModPanelBuilder<MG_dotMemory.dotMemoryConfig, MG_dotMemory.IModData>
{
    /// <summary>
    /// Completes when both tabs are built; choices are written straight into _moddedConfig.
    /// </summary>
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildObjectTab(tabs, "Shape", 0, Sleeper.Shapes, it => _moddedConfig.dotShapeInfo = it, _moddedConfig.dotShapeInfo, true),
            BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient)
        );
}
