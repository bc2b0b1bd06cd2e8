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
        game.frogs = [Frog(game._tiles.leftHalf, "wave-frog", 189), Frog(game._tiles.rightHalf, "mirror-frog", 11)];
        return board;
    }

    /// <summary>It looks over the upper edge, and so does its picture in the mirror.</summary>
    private static Onlooker Frog(Node half, string animal, float x)
    {
        var window = half.Put("Window", x, -118, 160, 130);
        window.Add<Mask>();
        return Onlooker.New(window, animal, 0, 26, 160);
    }
}

public sealed class ModPanelBuilder_mirrorMe2 : BackgroundModPanelBuilder<MG_mirrorMe2.mirrorMe2Config, MG_mirrorMe2.IModData>;
