/*
 * Builds the board of the stacked discs game, with the large question pole above the tiles and a
 * small pole on each answer tile. BuildController hands the parts to MG_stacked_discs, and it
 * assigns Answers before it reads answerButtons.
 */
namespace Velmora;

public sealed class StackedDiscsTemplate : MinigameAssetLocation
{
    private const float AnswersTop = 832;

    public override string key => "stacked_discs";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_stacked_discs();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        board.AddFairView(880);
        var game = board.Add<MG_stacked_discs>();
        game._question = DiscHelper.New(board, 375, 782, 390, 0.5f);
        game.Answers = board.AddAnswers(25, AnswersTop, Look.Content, GameBoard.Bottom - AnswersTop, DiscQuestions.Stacks, 2);
        // The right answer stays cream too: one of the discs is gold.
        foreach (var tile in game.answerButtons)
            tile.Color = Look.Cream;
        // Made in the order of the tiles, so that a stack index from DiscQuestions picks a tile
        // and its discs alike.
        game._answerStacks = [.. game.answerButtons.Select(tile => DiscHelper.New(tile.Face, 170, 292, 216, 0.25f))];
        board.Put("Question", 180, 300, 390, 490).Add<PreviewSide>();
        game.Answers.Node.Add<PreviewSide>();
        game._scoreBubbleTarget = board.Put("Points", 650, 420, 0, 0);
        return board;
    }
}

public sealed class ModPanelBuilder_stacked_discs : BackgroundModPanelBuilder<MG_stacked_discs.DiscsConfig, MG_stacked_discs.IModData>;
