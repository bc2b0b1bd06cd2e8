/*
 * Builds the board for the comparison of two expressions and hands its nodes to MG_reflex: two
 * tilted cards, a sign between them, a row of animals and two buttons.
 */
using Material.Icons;

namespace Velmora;

public sealed class ReflexTemplate : MinigameAssetLocation
{
    public override string key => "reflex";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Reflex();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_reflex>();
        game.questionLBL = board.AddPaper("Top", 48, 360, 654, 350, 4, 228);
        game.answerLBL = board.AddPaper("Bottom", 48, 752, 654, 376, -4, 228);
        // Away from the disc between the cards, which would cover letters such as the g of "Eight".
        game.questionLBL.Node.Box.Place += new System.Numerics.Vector2(0, 34);
        game.answerLBL.Node.Box.Place -= new System.Numerics.Vector2(0, 16);
        game.answerLBL.Node.Parent!.Add<PreviewEnd>();
        // MG_reflex.Explain adds a colour tag to these texts.
        game.questionLBL.Rich = game.answerLBL.Rich = true;
        // Each animal stands 8 units higher than the one to its left, which follows the tilt of
        // the top card. MG_rest undoes this slope when the card turns level.
        game.animals = new(
            2,
            [
                .. new[] { "bear", "bunny", "koala", "fox", "cat" }.Select(
                    (animal, i) => new[] { Spectator.On(board, animal, 143 + 116 * i, 376 - 8 * i) }
                ),
            ]
        );
        // The disc spans 664 to 814, so it overlaps the top card, which ends at 710, and the
        // bottom one, which starts at 752.
        game.sign = board.AddDisc(300, 664, 150);
        game.noButton = board.AddAnswer("No", ButtonKind.Destructive, MaterialIconKind.CloseThick, 25, 1226, 342, 286);
        game.yesButton = board.AddAnswer("Yes", ButtonKind.Positive, MaterialIconKind.CheckBold, 383, 1226, 342, 286);
        return board;
    }
}

public sealed class ModPanelBuilder_Reflex : BackgroundModPanelBuilder<MG_reflex.ReflexConfig, MG_reflex.IModData>;
