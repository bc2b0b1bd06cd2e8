/*
 * Assembles the node tree of the number puzzle and hands the game the parts it works with. The
 * puzzle box has to exist before the streaks, which are created inside it. The goal stays empty
 * here, because its cells depend on the board's columns and are drawn when the game starts.
 */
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
        var board = GameBoard.New(key);
        var game = board.Add<MG_SlidingPuzzle>();
        game.particlesBurst = board.AddBurst();
        game.puzzleBox = board.AddBox(SlidingPuzzleBoard.BoxStyle(Plum), out _);
        game.streaks = SlideStreaks.New(game.puzzleBox);
        var note = board.Put("Note", 34, 976, 456, 476);
        note.Angle = 2;
        note.AddBox(Styles.Paper with { Corner = 40 }).Hits = false;
        // DrawGoal divides this width by the columns, so a new size rescales the whole picture.
        game.goal = note.Put("Goal", 22, 24, 412, 412);
        game.moveBonusText = board.AddCounter(MaterialIconKind.GestureTap, "Moves", Window, Words, 518, 966, 207, 242);
        game.timeBonusText = board.AddCounter(MaterialIconKind.Timer, "Time bonus", Window, Words, 518, 1224, 207, 242);
        return board;
    }
}

public sealed class ModPanelBuilder_NumberSlider
    : BackgroundModPanelBuilder<MG_SlidingPuzzle.NumberSliderConfig, MG_SlidingPuzzle.IModData>;
