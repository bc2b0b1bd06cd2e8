using Material.Icons;

namespace Velmora;

public sealed class ReflexTemplate : MinigameAssetLocation
{
    public override string key => "reflex";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Reflex();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_reflex>();
        game._bgGradient = background;
        game.questionLBL = board.AddPaper("Top", 46, 345, 658, 350, 2);
        game.answerLBL = board.AddPaper("Bottom", 46, 742, 658, 350, -2);
        board.AddBadge("=?", 287, 657, 176, 126);
        game.noButton = board.AddAnswer("No", SlabKind.Destructive, MaterialIconKind.CloseThick, 25, 1222, 342, 290);
        game.yesButton = board.AddAnswer("Yes", SlabKind.Positive, MaterialIconKind.CheckBold, 383, 1222, 342, 290);
        return board;
    }
}

public sealed class ModPanelBuilder_Reflex : BackgroundModPanelBuilder<MG_reflex.ReflexConfig, MG_reflex.IModData>;
