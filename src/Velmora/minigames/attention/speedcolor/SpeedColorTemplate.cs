namespace Velmora;

public sealed class SpeedColorTemplate : MinigameAssetLocation
{
    private const float Corner = 44;

    public override string key => "speedcolor";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_SpeedColor();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_speedColor>();
        game.questionLBL = board.AddPaper("Question", 45, 300, 660, 214, 2, 150);
        // "Text" or "Color" has a plate of its own, apart from the name of the colour.
        var paper = game.questionLBL.Node.Parent!;
        game.questionLBL.Node.At(264, 10, 372, 180);
        var kind = paper.Put("Kind", 20, 20, 220, 160);
        game.kindPlate = kind.AddBox(new BoxStyle { Corner = 36 });
        game.kindPlate.Hits = false;
        game.kindLBL = kind.Fill("Words", 16).Write("", TextStyle.Board.At(88), Align.Middle);
        game.kindLBL.Wrap = false;
        game.Answers = board.AddAnswers(25, 548, 700, GameBoard.Bottom - 548, SpeedColorQuestions.Tiles, columns: 2, corner: Corner);
        game.Answers.Node.Add<PreviewEnd>().Shrinks = true;
        // The right answer stays cream too: gold would look like one more paint.
        foreach (var tile in game.answerButtons)
            tile.Color = Look.Cream;
        game._painted = [.. game.answerButtons.Select(tile => PaintedTile.On(tile, Corner))];
        return board;
    }
}

public sealed class ModPanelBuilder_SpeedColor : BackgroundModPanelBuilder<MG_speedColor.SpeedColorConfig, MG_speedColor.IModData>;
