/*
 * Builds the board for the odd-shade game and gives the controller the parts it needs: the frame,
 * the answer grid and two hidden effects. The number of tiles is not known here; MG_ColorImposter
 * sets the ratio and fills the grid when it starts.
 */
namespace Velmora;

public sealed class ColorImposterTemplate : MinigameAssetLocation
{
    public override string key => "colorimposter";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_ColorImposter();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_ColorImposter>();
        var room = board.Put("Frame", 25, 256, 700, GameBoard.Bottom - 256);
        // The preview shows four of the seven rows, enlarged, and nothing of the fifth.
        board.EndPreview(232 + room.Box.Height * 4 / 7);
        var frame = room.Fill("Tiles");
        game.gridFrameAR = frame.Add<FitAspect>();
        game.Answers = AnswerGrid.On(frame, corner: 40, lip: 15);
        game.poofANIM = Effect("poof");
        game.splatIM = Effect("splat");
        return board;

        SpritePicture Effect(string name)
        {
            // The size and place are provisional: Open in the controller sets both before the
            // effect is seen.
            var effect = board.Sprite("effects/" + name, 0, 0, 100, 100);
            // Hidden until a verdict, and never in the way of a tap.
            effect.Node.On = effect.Hits = false;
            return effect;
        }
    }
}

public sealed class ModPanelBuilder_ColorImposter
    : BackgroundModPanelBuilder<MG_ColorImposter.ColorImposterConfig, MG_ColorImposter.IModData>;
