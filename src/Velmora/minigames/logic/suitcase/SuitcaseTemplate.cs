/*
 * Assembles the suitcase board: the original basket, the card with the missing fruit and the
 * larger basket that turns. The baskets have no cells yet, because their number comes from the
 * settings and MG_Suitcase builds them at the start of the game.
 */
namespace Velmora;

public sealed class SuitcaseTemplate : MinigameAssetLocation
{
    public override string key => "suitcase";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_suitcase();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_Suitcase>();
        // The position is the centre of the suitcase, not its corner: a body of 450 around x = 255
        // reaches from 30 to 480.
        game._originalBasket = SuitcaseBasket.New(board, "Original", 255, 530, 450);
        game._originalBasket.Node.Add<PreviewEnd>();
        game._questionCard = board.Put("Question", 510, 450, 215, 232);
        game._questionCard.AddBox(Styles.Paper).Hits = false;
        game
            ._questionCard.Put("Frame", 16, 16, 183, 186)
            .AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = 34,
                    Border = 7,
                    BorderColor = Look.Violet,
                    Dashed = true,
                }
            )
            .Hits = false;
        game._questionCell = game._questionCard.Put("Fruit", 28, 28, 160, 160);
        // Leaves room for the handle on all sides.
        game._rotatedBasket = SuitcaseBasket.New(board, "Turned", 375, 1140, 560);
        // Has no size, since only its position matters as a target.
        game._scoreBubbleTarget = board.Put("Points", 617, 405, 0, 0);
        return board;
    }
}

public sealed class ModPanelBuilder_suitcase : ThemeModPanelBuilder<MG_Suitcase.SuitcaseConfig, MG_Suitcase.IModData>;
