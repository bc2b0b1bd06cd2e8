/*
 * Builds the node tree of the colour-tapping game and hands its parts to the MG_tapTheColor
 * controller through that controller's fields, then returns the board with the controller on it.
 * The one drop made here stays switched off and serves as a template. The panel class adds nothing
 * of its own and only binds the game's config types to the theme builder.
 */
using Material.Icons;

namespace Velmora;

public sealed class TapTheColorTemplate : MinigameAssetLocation
{
    private const float DropSide = 270;

    public override string key => "tapthecolor";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_tapthecolor();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_tapTheColor>();
        game.answerPointer = AnswerPointerWG.New(board);
        game.boxesGrid = board.Put("Pails", 17, 572, 716, 944);
        board.EndPreview(1020);
        game.dotsParent = board.Put("Drops", 60, 240, DropSide, DropSide);
        game.dotTemplate = Drop(board);
        game.remember = board.AddNote("Remember!", GameBoard.Top);
        game.goButton = board.AddAnswer("Go", ButtonKind.Primary, MaterialIconKind.Play, 125, 344, 500, 188);
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        return board;
    }

    private static Node Drop(Node board)
    {
        var drop = new Node("Drop", board) { On = false };
        // As wide as the visible part of the picture.
        drop.Box.Size = new(145, DropSide);
        // The picture is 270 wide in a box of 145, so x is (145 - 270) / 2 = -62.5 and it sticks
        // out equally on both sides.
        drop.Put("Art", (145 - DropSide) / 2, 0, DropSide, DropSide).Picture("shapes/drop").Hits = false;
        var label = drop.Put("Label", 145 / 2f - 52, DropSide * 0.6f - 52, 104, 104);
        label.AddBox(new BoxStyle { Fill = Look.Cream, Corner = 52 }).Hits = false;
        label.Fill("Item", 9);
        return drop;
    }
}

public sealed class ModPanelBuilder_tapthecolor : ThemeModPanelBuilder<MG_tapTheColor.TapTheColorConfig, MG_tapTheColor.IModData>;
