/*
 * Lays out the board of the picture riddle for MG_riddle2 and offers the panel in which its
 * pictures and background can be changed. The rows themselves are not made here: MG_riddle2 stacks
 * them in the empty "Riddle" area.
 */
namespace Velmora;

public sealed class Riddle2Template : MinigameAssetLocation
{
    public override string key => "riddle1";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Riddle2();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_riddle2>();
        // Riddle2Question.Stack divides this height: two unknowns give three rows with a step of
        // (610 + 16) / 3, about 209.
        game._questionsRoot = board.Put("Riddle", 25, 356, 700, 610);
        game._questionsRoot.Add<PreviewEnd>();
        // The animals sit 140 apart at 356, the top edge of the riddle area.
        game.animals = new(1, Sit("owl", 375), Sit("fox", 235), Sit("cat", 515), Sit("bunny", 95), Sit("koala", 655));
        game.Answers = board.AddAnswers(25, 1000, 700, GameBoard.Bottom - 1000, Riddle2Questions.Answers, 2);
        return board;

        Spectator[] Sit(string animal, float middle) => [Spectator.On(board, animal, middle, 356, 126)];
    }
}

public sealed class ModPanelBuilder_Riddle2 : ModPanelBuilder<MG_riddle2.Riddle2Config, MG_riddle2.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            BuildThemeTab(
                tabBuilder,
                "Theme",
                0,
                StockCollection.Themes,
                2,
                items => _moddedConfig.collectionInfo = items,
                AssetCollectionList.Style.Card,
                _moddedConfig.collectionInfo
            ),
            BuildGroundTabs(tabBuilder, "Back Color", 1, () => _moddedConfig)
        );
}
