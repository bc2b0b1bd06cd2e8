namespace Velmora;

public sealed class MirrorMe2Template : MinigameAssetLocation
{
    private static readonly BoxStyle Leaf = new()
    {
        Fill = "#2FA36B",
        Lip = 6,
        LipColor = "#1D7A4E",
        Corner = 11,
    };

    public override string key => "mirrorme2";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_mirrorMe2();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_mirrorMe2>();
        game.particlesBurst = board.AddBurst();
        // Square above the lip.
        game._tiles = MirrorBoard.On(board, 1 - MirrormeButton.Lip);
        game.frogs = [Frog(game._tiles.Node, "wave-frog", 204), Frog(game._tiles.Node, "mirror-frog", 386)];
        return board;
    }

    /// <summary>It looks over a leaf above its half, and so does its picture in the mirror; both stay when the half slides away.</summary>
    private static Onlooker Frog(Node halves, string animal, float x)
    {
        var window = halves.Put("Window", x, -118, 160, 130);
        window.Add<Mask>();
        halves.Put("Leaf", x + 4, 0, 152, 22).Dress(Leaf).Hits = false;
        return Onlooker.New(window, animal, 0, 26, 160);
    }
}

public sealed class ModPanelBuilder_mirrorMe2 : BackgroundModPanelBuilder<MG_mirrorMe2.mirrorMe2Config, MG_mirrorMe2.IModData>;
