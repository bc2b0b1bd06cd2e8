namespace Velmora;

public sealed class Reflex2Template : MinigameAssetLocation
{
    public override string key => "reflex2";

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_reflex2>();
        game._bgGradient = background;
        game.questionLBL = board.AddPaper("Top", 46, 300, 658, 330, 1.5f);
        var tiles = board.Put("Tiles", 25, 690, 700, GameBoard.Bottom - 690);
        game._grid = MG_GridSizer.On(tiles, ratio: 0, spacing: 0.06f);
        game.answerButtons = Enumerable.Range(0, Reflex2Questions.Tiles).Select(i => tiles.AddAnswerTile($"Tile {i}")).ToArray();
        game.answerPointer = AnswerPointerWG.New(board);
        game.particlesBurst = board.AddBurst();
        return board;
    }
}
