namespace Velmora;

public sealed class NonplussedTemplate : MinigameAssetLocation
{
    private const float Ball = 226, Lip = 18, Table = 1390;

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
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_Nonplussed>();
        game._bgGradient = background;
        var slate = board.Put("Chain", 25, 280, 700, 580);
        slate.Dress(Slate).Hits = false;
        game.questionLabel = slate
            .Put("Words", 36, 0, 628, 566)
            .Write("", TextStyle.Board.At(230), Align.Middle)
            .Tone(Rgba.White)
            .Shrink(50);
        (game.questionLabel.Rich, game.questionLabel.Wrap) = (true, false);

        // The balls stand on a table.
        board
            .Put("Table", 0, Table - 44, Look.Width, Look.Height - Table + 80)
            .Dress(Slate with { TopOnly = true, TopLight = 4, Lip = 0 })
            .Hits = false;
        game._buttons =
        [
            .. Enumerable
                .Range(0, NonplussedQuestions.Answers)
                .Select(i =>
                {
                    var tile = board.AddAnswerTile($"Button{i + 1}", Ball / 2);
                    tile.Node.At(25 + i * 237, Table - Ball - Lip, Ball, Ball + Lip);
                    return tile;
                }),
        ];
        game._scoreBubbleTarget = board.Put("Points", 375, 1060, 0, 0);
        return board;
    }
}

public sealed class ModPanelBuilder_nonplussed : BackgroundModPanelBuilder<MG_Nonplussed.nonplussedConfig, MG_Nonplussed.IModData>;
