using Material.Icons;

namespace Velmora;

public sealed class SlidingPuzzleTemplate : MinigameAssetLocation
{
    private static readonly Rgba Plum = "#7A2348",
        Window = "#43102B",
        Words = "#F5C3AE";

    public override string key => "slidingpuzzle";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_NumberSlider();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_SlidingPuzzle>();
        game._bgGradient = background;
        game.particlesBurst = board.AddBurst();
        var style = SlidingPuzzleBoard.BoxStyle(Plum);
        game.puzzleBox = board.AddBox(style, out _);
        game.streaks = SlideStreaks.New(game.puzzleBox);
        board.Put("Score", 12, 962, 726, 534).Dress(style).Hits = false;
        game.moveBonusText = board.AddCounter(MaterialIconKind.GestureTap, "Moves", Window, Words, 30, 980, 690, 234);
        game.timeBonusText = board.AddCounter(MaterialIconKind.Timer, "Time bonus", Window, Words, 30, 1228, 690, 234);
        return board;
    }
}

public sealed class ModPanelBuilder_NumberSlider
    : BackgroundModPanelBuilder<MG_SlidingPuzzle.NumberSliderConfig, MG_SlidingPuzzle.IModData>;
