namespace Velmora;

public sealed class SpeedSignTemplate : MinigameAssetLocation
{
    public override string key => "whichsign";

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_speedSign>();
        game._bgGradient = background;
        var paper = board.Put("Equation", 25, 330, 700, 300);
        paper.Dress(Styles.Paper).Hits = false;
        game.questionLBL = EquationWithGap.On(paper.Put("Words", 20, 10, 660, 266));
        game._scoreBubbleTarget = board.Put("Points", 375, 350, 0, 0);
        var buttons = board.Put("Signs", 25, 690, 700, GameBoard.Bottom - 690);
        game._grid = MG_GridSizer.On(buttons, ratio: 0, spacing: 0.06f);
        game.answerButtons = Enum.GetValues<Equation.Operator>()
            .Where(op => op != Equation.Operator.Any)
            .Select(op => buttons.AddSignTile(op.ToString(), OperatorSign.Of(op)))
            .ToArray();
        game.answerPointer = AnswerPointerWG.New(board);
        game.particlesBurst = board.AddBurst();
        return board;
    }
}
