using Material.Icons;

namespace Velmora;

public sealed class BrainShiftTemplate : MinigameAssetLocation
{
    public override string key => "brainshift";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_brainShift();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_brainShift>();
        game._background = background;
        game._letterSide = ShiftSide.New(board, "Letters", 25, "A", BrainShiftQuestions.Vowels, Look.Cream);
        game._numberSide = ShiftSide.New(board, "Numbers", 383, "7", BrainShiftQuestions.EvenDigits, Look.Gold);
        game._noListener = Verdict("No", SlabKind.Destructive, MaterialIconKind.CloseThick, 25);
        game._yesListener = Verdict("Yes", SlabKind.Positive, MaterialIconKind.CheckBold, 383);
        return board;

        AnswerTile Verdict(string text, SlabKind kind, MaterialIconKind sign, float x)
        {
            var tile = board.AddAnswerTile(text, corner: 56, lip: 18);
            tile.Node.At(x, 1062, 342, 450);
            tile.Slab.Kind = kind;
            tile.Face.Sign(sign, Look.Ink, 76, 64, 190);
            tile.Face.Text(text, TextStyle.Hero.At(104), 0, 270, 342, 120, Align.Middle).Tone(Look.Ink);
            return tile;
        }
    }
}

public sealed class ModPanelBuilder_brainShift : BackgroundModPanelBuilder<MG_brainShift.BrainShiftConfig, MG_brainShift.IModData>;
