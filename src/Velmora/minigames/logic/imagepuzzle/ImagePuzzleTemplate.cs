/*
 * Builds the screen of the sliding picture puzzle and the tabs of its editor. BuildController
 * creates the board, attaches the game component and hands it each part through its fields, so
 * that the game can rely on them once the node is returned. The panel builder writes the maker's
 * choices into the config which the game later reads.
 */
using Material.Icons;

namespace Velmora;

public sealed class ImagePuzzleTemplate : MinigameAssetLocation
{
    private static readonly Rgba Window = "#1B0F3D";

    public override string key => "imagepuzzle";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_ImageSlider();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_ImagePuzzle>();
        game.particlesBurst = board.AddBurst();
        game.picture = board.Add<RoundPicture>();
        game.puzzleBox = board.AddBox(SlidingPuzzleBoard.BoxStyle(Rgba.White), out game._gameBoardGraphic);
        game.streaks = SlideStreaks.New(game.puzzleBox);
        // The paper has a margin of 20 around the picture on three sides and 500 - 20 - 416 = 64
        // below it.
        var whole = board.Put("Whole", 34, 966, 456, 500);
        whole.Angle = 2;
        whole.AddBox(Styles.Paper with { Corner = 40 }).Hits = false;
        game.refTXT = whole.Put("Picture", 20, 20, 416, 416).Add<TexturePicture>();
        game.refTXT.Hits = false;
        // Two counters of 242 with a gap of 16 are as high as the paper: 2 * 242 + 16 = 500.
        game.moveBonusText = board.AddCounter(MaterialIconKind.GestureTap, "Moves", Window, Look.Mist, 518, 966, 207, 242);
        game.timeBonusText = board.AddCounter(MaterialIconKind.Timer, "Time bonus", Window, Look.Mist, 518, 1224, 207, 242);
        return board;
    }
}

public sealed class ModPanelBuilder_ImageSlider : PictureModPanelBuilder<MG_ImagePuzzle.ImageSliderConfig, MG_ImagePuzzle.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            BuildImageTab(tabBuilder, "Image"),
            BuildGradientTab(tabBuilder, "Back Color", 1, gradient => _moddedConfig.gradient = gradient),
            BuildColorTab(tabBuilder, "Board Color", 2, color => _moddedConfig.boardColor = color, of: options => options.boardColor)
        );
}
