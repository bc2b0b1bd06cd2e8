/*
 * Lays out the board of the tile game and hands its parts to MG_reflex2, which expects them all to
 * be set before it prepares a question.
 */
namespace Velmora;

public sealed class Reflex2Template : MinigameAssetLocation
{
    public override string key => "reflex2";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Reflex2();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_reflex2>();
        game.questionLBL = board.AddPaper("Top", 65, 372, 620, 272, 4, 210);
        // The pairs mirror each other around 375, the middle of the card: Twins(53) stands at 322
        // and 428. All six are 106 apart.
        game.twins = new(3, Twins(53), Twins(159), Twins(265));
        game.Answers = board.AddAnswers(25, 690, 700, GameBoard.Bottom - 690, Reflex2Questions.Tiles);
        game.Answers.Node.Add<PreviewEnd>().Shrinks = true;
        // Needs Answers from above. MG_reflex2 uses one index for a tile and its worth, so the
        // order must stay.
        game.worths = game
            .Answers.Tiles.Select(tile => tile.Face.PutLow("Worth", 130, 10).Write("", TextStyle.Hero.At(100), Align.Middle).Tone(Look.Ink))
            .ToArray();
        return board;

        // The card is tilted, so the animals are at different heights.
        Spectator[] Twins(float fromMiddle) =>
            [.. new[] { -fromMiddle, fromMiddle }.Select(x => Spectator.On(board, "penguin", 375 + x, 374 - 0.07f * x, 126))];
    }
}

public sealed class ModPanelBuilder_Reflex2 : BackgroundModPanelBuilder<MG_reflex2.Reflex2Config, MG_reflex2.IModData>;
