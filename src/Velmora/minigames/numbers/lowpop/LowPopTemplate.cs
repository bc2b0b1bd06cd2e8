/*
 * Assembles the board of the balloon game and hands its nodes to MG_LowPop, which adds the
 * balloons with each question. Strings, basket, passenger and balloon grid all hang under the node
 * "Bunch", so that one movement carries them together.
 */
namespace Velmora;

public sealed class LowPopTemplate : MinigameAssetLocation
{
    private const float Knot = 1190,
        BasketWidth = 190,
        Rim = 165;

    public override string key => "lowpop";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_LowPop();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        board.AddFairView();
        var game = board.Add<MG_LowPop>();
        game.particlesBurst = board.AddBurst();
        (float X, float Y, float Width)[] clouds = [(-90, 1040, 360), (470, 1130, 400), (420, 560, 300), (-60, 250, 260)];
        foreach (var (x, y, width) in clouds)
            board.Sprite("shapes/cloud", x, y, width, width).Color = Rgba.White.WithAlpha(0.2f);
        game.bunch = board.Fill("Bunch");
        game.strings = BalloonStrings.New(game.bunch, Knot);
        // The basket starts 8 above the knot, at 1182, so that the ends of the strings overlap it.
        game.basket = game.bunch.Put("Basket", (Look.Width - BasketWidth) / 2, Knot - 8, BasketWidth, 1.3f * BasketWidth);
        game.basket.Sprite("balloons/basket", 0, 0, BasketWidth, 1.3f * BasketWidth);
        game.passenger = Spectator.On(game.basket, MG_LowPop.Passengers[0], BasketWidth / 2, Rim);
        // Place and size hold only until the first question, when FillSky sets both anew.
        game._grid = game.bunch.Put("Balloons", 15, 284, 720, 720);
        game.answerPointer = AnswerPointerWG.New(board);
        return board;
    }
}

public sealed class ModPanelBuilder_LowPop : BackgroundModPanelBuilder<MG_LowPop.LowPopConfig, MG_LowPop.IModData>;
