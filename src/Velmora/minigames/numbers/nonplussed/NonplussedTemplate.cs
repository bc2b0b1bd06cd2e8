/*
 * Assembles the board for the chains of sums: a row for the stones, a slate with the chain and
 * three balls for the answers. MG_Nonplussed receives the nodes and fills them with each question,
 * while the stones are laid only when the game starts.
 */
namespace Velmora;

public sealed class NonplussedTemplate : MinigameAssetLocation
{
    private const float Ball = 344,
        Lip = 18;

    private static readonly BoxStyle Slate = new()
    {
        Fill = "#0B4F55",
        FillTo = "#083E48",
        Corner = 52,
        Lip = 14,
        LipColor = "#052B36",
        Shadow = Styles.CardShadow,
    };

    public override string key => "nonplussed";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_nonplussed();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_Nonplussed>();
        game.stones = board.Put("Stones", 25, 240, 700, 180).Add<SteppingStones>();
        var slate = board.Put("Chain", 25, 440, 700, 370);
        slate.Add<PreviewEnd>();
        slate.AddBox(Slate).Hits = false;
        // Leaves room for the result, so that the text keeps its size when it appears.
        game.questionLabel = slate
            .Put("Words", 30, 14, 640, 328)
            .Write("", TextStyle.Board.At(164), Align.Middle)
            .Tone(Rgba.White)
            .Shrink(50);
        (game.questionLabel.Rich, game.questionLabel.Wrap) = (true, true);

        // The order sets which ball shows which entry of a question's Values and Colors. Both have
        // three entries, so there can't be more balls than that.
        game._buttons = [AddBall(1, 25, 1152), AddBall(2, 203, 838), AddBall(3, 381, 1152)];
        return board;

        AnswerTile AddBall(int number, float x, float y)
        {
            var tile = board.AddAnswerTile($"Button{number}", Ball / 2);
            // The tile is 18 higher than the 344 of its round face, which leaves room for the lip
            // below it.
            tile.Node.At(x, y, Ball, Ball + Lip);
            tile.Label.Size = 210;
            tile.Face.Sprite("signs/round-light", 0, 0, Ball, Ball);
            return tile;
        }
    }
}

public sealed class ModPanelBuilder_nonplussed : BackgroundModPanelBuilder<MG_Nonplussed.nonplussedConfig, MG_Nonplussed.IModData>;
