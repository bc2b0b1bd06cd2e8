/*
 * Builds the screen of the jigsaw puzzle and hands its parts to the game component through fields.
 * The pool is only a background: the pieces are children of the board even while they lie in the
 * pool. The order of creation is also the order of the layers, from the cells through the pieces
 * to the whole picture with its shine.
 */
using Material.Icons;

namespace Velmora;

public sealed class JigsawPuzzleTemplate : MinigameAssetLocation
{
    private const float Side = 600,
        Left = 75,
        Top = 250,
        Rim = 28,
        Lip = 16;

    private static readonly BoxStyle Frame = new()
    {
        Fill = Look.Cream,
        Corner = 44,
        Lip = Lip,
        LipColor = "#D9B9B4",
        Shadow = Styles.CardShadow,
    };

    public override string key => "jigsawpuzzle";
    public override string gameLabPanel => JigsawPuzzleGameLabPanel.Template;

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_JigsawPuzzle();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_JigsawPuzzle>();
        game.picture = board.Add<RoundPicture>();
        game.particlesBurst = board.AddBurst();
        game.particlesBurst.particleSFX = "pieceLocks";
        game.poolWG = board.Put("Pool", 25, 908, Look.Content, 608);
        game.poolWG.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.24f), Corner = 44 }).Hits = false;

        // The frame surrounds the canvas by Rim, and Lip adds height only below: 656 by 672 at
        // (47, 222), which ends at 894, above the pool at 908.
        var whole = game._canvasTF = board.Put("Board", Left - Rim, Top - Rim, Side + 2 * Rim, Side + 2 * Rim + Lip);
        whole.AddBox(Frame).Hits = false;
        game.canvasWG = whole.Put("Canvas", Rim, Rim, Side, Side);
        game._gameBoardGraphic = game.canvasWG.AddBox(new BoxStyle { Corner = 8 });
        game._gameBoardGraphic.Hits = false;
        // Must have the same place and size as the canvas, because the game gives a cell and its
        // piece the same coordinates in these two parents.
        game.piecesParent = whole.Put("Pieces", Rim, Rim, Side, Side);

        var shown = whole.Put("Whole", Rim, Rim, Side, Side);
        // Clips the picture and also the shine, which is larger than the board and starts and ends
        // its sweep outside it.
        shown.Add<Mask>().Corner = 8;
        game.canvasGuideTXT = shown.Fill("Picture").Add<TexturePicture>();
        game.canvasGuideTXT.Hits = false;
        // Centred at 240 + 60 = 300 and 120 longer at both ends, so the tilted strip still covers
        // the full height.
        game.shimmerTF = shown.Put("Shine", 240, -120, 120, Side + 240);
        game.shimmerTF.Angle = -20;
        game.shimmerTF.AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.35f) }).Hits = false;

        whole.Add<PreviewSide>();
        game.poolWG.Add<PreviewSide>();
        game.guideBT = RaisedButton.On(
            board.Put("Guide", 323, 156, 104, 104),
            ButtonKind.Light,
            "",
            TextStyle.Button,
            MaterialIconKind.Eye,
            10,
            52
        );
        return board;
    }
}

public sealed class ModPanelBuilder_JigsawPuzzle : PictureModPanelBuilder<MG_JigsawPuzzle.JigsawPuzzleConfig, MG_JigsawPuzzle.IModData>;
