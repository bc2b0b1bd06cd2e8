/*
 * Builds the board of the missing-sign game and connects the controller to the nodes it drives.
 * BuildController makes one answer tile for each entry of Colors and gives tile i the drawing and
 * colour of operator i. The controller finds the correct tile by the same number, so the tiles
 * must keep the order of Equation.Operator.
 */
namespace Velmora;

public sealed class SpeedSignTemplate : MinigameAssetLocation
{
    /// <summary>Colour of each operator's tile.</summary>
    private static readonly Rgba[] Colors = [Look.Coral, Look.Gold, Look.Sky, Look.Cream];

    public override string key => "whichsign";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_SpeedSign();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_speedSign>();
        var paper = board.Put("Equation", 25, 348, 700, 296);
        paper.AddBox(Styles.Paper).Hits = false;
        game.cat = Spectator.On(board, "cat", 620, 348);
        game.questionLBL = EquationWithGap.On(paper.Put("Words", 20, 0, 660, 282));
        game.Answers = board.AddAnswers(25, 690, 700, GameBoard.Bottom - 690, Colors.Length, corner: 76, lip: 30);
        game.Answers.Node.Add<PreviewEnd>().Shrinks = true;
        for (var i = 0; i < Colors.Length; i++)
        {
            game.answerButtons[i].Drawing = OperatorSign.Of((Equation.Operator)i);
            game.answerButtons[i].Color = Colors[i];
        }
        return board;
    }
}

public sealed class ModPanelBuilder_SpeedSign : BackgroundModPanelBuilder<MG_speedSign.SpeedSignConfig, MG_speedSign.IModData>;
