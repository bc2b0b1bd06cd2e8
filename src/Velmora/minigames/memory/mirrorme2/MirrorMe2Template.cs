namespace Velmora;

public sealed class MirrorMe2Template : MinigameAssetLocation
{
    public override string key => "mirrorme2";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_mirrorMe2();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_mirrorMe2>();
        game._bgGradient = background;
        game.particlesBurst = board.AddBurst();
        // Square above the lip.
        game._tiles = MirrorBoard.On(board, 1 - MirrormeButton.Lip);
        return board;
    }
}

public sealed class ModPanelBuilder_mirrorMe2 : BackgroundModPanelBuilder<MG_mirrorMe2.mirrorMe2Config, MG_mirrorMe2.IModData>;
