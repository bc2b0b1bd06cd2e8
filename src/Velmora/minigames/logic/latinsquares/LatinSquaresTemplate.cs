namespace Velmora;

public sealed class LatinSquaresTemplate : MinigameAssetLocation
{
    private const float Left = 33,
        Side = 684,
        Rim = 20,
        Row = 1234,
        Dancer = 232;

    private static readonly string[] Dancers = ["fox", "panda", "frog", "bear"];

    private static readonly BoxStyle Plum = new()
    {
        Fill = "#5E1A62",
        Corner = 52,
        Lip = 16,
        LipColor = "#3D0F45",
        Shadow = Styles.CardShadow,
    };

    public override string key => "latinsquares";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Yudoku();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_latinSquares>();
        game.answerPointer = AnswerPointerWG.New(board);
        // They look over the edge of the row.
        game.dancers =
        [
            .. Dancers.Select(
                (dancer, i) =>
                {
                    var middle = Left + Side * (i + 0.5f) / Dancers.Length;
                    return board.Sprite($"critters/{dancer}", middle - Dancer / 2, Row - 200, Dancer, Dancer).Node;
                }
            ),
        ];
        foreach (var dancer in game.dancers)
            dancer.Add<Decoration>();
        var row = board.Put("Row", Left - Rim, Row, Side + 2 * Rim, 252);
        row.Dress(Plum).Hits = false;
        game.userButtonsContainer = row.Put("Numbers", Rim, 0, Side, 236);
        game.board = board.Put("Board", Left - Rim, 250, Side + 2 * Rim, Side + 2 * Rim + 16);
        game.board.Dress(Plum).Hits = false;
        game.yudokuGrid = game.board.Put("Cells", Rim, Rim, Side, Side);
        return board;
    }
}
