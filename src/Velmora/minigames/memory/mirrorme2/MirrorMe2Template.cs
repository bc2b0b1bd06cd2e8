/*
 * Builds the board for the key "mirrorme2" and names the panel for its options. The controller's
 * `_tiles` has to be set before its `MG_awake` runs, which reads the position of the right half.
 */
namespace Velmora;

public sealed class MirrorMe2Template : MinigameAssetLocation
{
    public override string key => "mirrorme2";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_mirrorMe2();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_mirrorMe2>();
        game.particlesBurst = board.AddBurst();
        // The face of a tile is square, without its lip.
        game._tiles = MirrorBoard.On(board, top: 306, 1 - MirrormeButton.Lip);
        game._tiles.AddSpectators("wave-frog", "mirror-frog", side: 160, hidden: 52);
        return board;
    }
}

public sealed class ModPanelBuilder_mirrorMe2 : BackgroundModPanelBuilder<MG_mirrorMe2.mirrorMe2Config, MG_mirrorMe2.IModData>;
