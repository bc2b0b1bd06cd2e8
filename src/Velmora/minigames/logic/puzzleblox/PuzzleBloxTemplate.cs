/*
 * Builds the board of the block puzzle, with the goal on a small plate above the player's larger
 * field, both centred on x = 375. BuildController also fills the node fields of MG_puzzleBlox,
 * which uses them without creating them.
 */
namespace Velmora;

public sealed class PuzzleBloxTemplate : MinigameAssetLocation
{
    private static readonly BoxStyle Well = new() { Fill = ((Rgba)"#4A0D4C").WithAlpha(0.42f), Corner = 44 };

    public override string key => "puzzleblox";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_puzzleblox();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_puzzleBlox>();
        game.particlesBurst = board.AddBurst();
        game.particlesBurstGoal = board.AddBurst();
        var sample = board.Put("Goal", 155, 250, 440, 440);
        sample.AddBox(Well).Hits = false;
        // Places and Blocks have the same inset of 20, so that the painted cells lie exactly
        // behind the blocks. Places is added first to stay behind them.
        game.goalPlaces = sample.Fill("Places", 20).Add<BloxPlaces>();
        game.goalGrid = sample.Fill("Blocks", 20);
        game.lostMark = sample.Fill("Lost");
        game.lostMark.Add<AnswerFrame>().Corner = 44;
        var field = board.Put("Field", 25, 742, 700, 700);
        field.AddBox(Well).Hits = false;
        game.playPlaces = field.Fill("Places", 20).Add<BloxPlaces>();
        game.playGrid = field.Fill("Blocks", 20);
        sample.Add<PreviewSide>();
        field.Add<PreviewSide>();
        game.wayOut = RuleSign.New(board, 1445);
        game._scoreBubbleTarget = board.Put("Points", 656, 560, 0, 0);
        return board;
    }
}

public sealed class ModPanelBuilder_puzzleblox : BackgroundModPanelBuilder<MG_puzzleBlox.PuzzleBloxConfig, MG_puzzleBlox.IModData>;
