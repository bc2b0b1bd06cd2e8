/*
 * Lays out two card sides with an answer button below each, and hands them to MG_brainShift, which
 * connects the clicks.
 */
using Material.Icons;

namespace Velmora;

public sealed class BrainShiftTemplate : MinigameAssetLocation
{
    public override string key => "brainshift";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_brainShift();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_brainShift>();
        // Two columns of 342 units with a gap of 16: 25 + 342 + 16 = 383. The buttons use the same
        // columns, but their answers apply to both sides.
        game._letterSide = ShiftSide.New(board, "Letters", 25, "A", BrainShiftQuestions.Vowels, Look.Cream);
        game._numberSide = ShiftSide.New(board, "Numbers", 383, "7", BrainShiftQuestions.EvenDigits, Look.Gold);
        game._noButton = board.AddAnswer("No", ButtonKind.Destructive, MaterialIconKind.CloseThick, 25, 1130, 342, 384);
        game._yesButton = board.AddAnswer("Yes", ButtonKind.Positive, MaterialIconKind.CheckBold, 383, 1130, 342, 384);
        return board;
    }
}

public sealed class ModPanelBuilder_brainShift : BackgroundModPanelBuilder<MG_brainShift.BrainShiftConfig, MG_brainShift.IModData>;
