/*
 * Builds the board of the "reverserps" minigame, with the question frame above a row of answers,
 * one for each hand. The tiles get their pictures in the order of `Hands`, which the game relies
 * on to find the right button.
 */
namespace Velmora;

public sealed class ReverseRpsTemplate : MinigameAssetLocation
{
    /// <summary>
    /// The frame ends at 290 + 800 = 1090, which leaves a gap of 72.
    /// </summary>
    private const float AnswersTop = 1162;

    public override string key => "reverserps";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_reverseRPS();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_reverseRPS>();
        game.question = HandFrame.New(board, 55, 290, 640, 800);
        var hands = ReverseRpsQuestions.Hands;
        game.Answers = board.AddAnswers(25, AnswersTop, Look.Content, GameBoard.Bottom - AnswersTop, hands.Length, hands.Length, 48);
        // The right answer stays cream too, because each hand has a colour of its own.
        foreach (var (tile, hand) in game.answerButtons.Zip(hands))
        {
            tile.Color = Look.Cream;
            tile.Face.Sprite("hands/" + hand, -8, 49, 240, 240);
        }
        return board;
    }
}

public sealed class ModPanelBuilder_reverseRPS : BackgroundModPanelBuilder<MG_reverseRPS.reverseRPSConfig, MG_reverseRPS.IModData>;
