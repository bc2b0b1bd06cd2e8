/*
 * Builds the node tree of the game and hands its parts to the controller: the animals, the row of
 * numbers and the board. Places here are only a start, since MG_startGame later spreads the
 * animals over the columns and fills the two empty containers.
 */
namespace Velmora;

public sealed class LatinSquaresTemplate : MinigameAssetLocation
{
    private const float Left = 45,
        Side = 660,
        Rim = 20,
        Row = 1246,
        Dancer = 232;

    /// <summary>
    /// The animal at index n - 1 belongs to number n. Four are enough for the largest board, and
    /// the controller switches off the fourth on a board of three.
    /// </summary>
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
        // The animals are behind the row of numbers, one above each.
        game.dancers =
        [
            .. Dancers.Select(dancer => board.Sprite($"critters/{dancer}", (Look.Width - Dancer) / 2, Row - 200, Dancer, Dancer).Node),
        ];
        foreach (var dancer in game.dancers)
            dancer.Add<Decoration>();
        var row = board.Put("Row", Left - Rim, Row, Side + 2 * Rim, 244);
        row.AddBox(Plum).Hits = false;
        game.userButtonsContainer = row.Put("Numbers", Rim, 0, Side, 228);
        game.board = board.Put("Board", Left - Rim, 250, Side + 2 * Rim, Side + 2 * Rim + 16);
        game.board.AddBox(Plum).Hits = false;
        game.yudokuGrid = game.board.Put("Cells", Rim, Rim, Side, Side);
        return board;
    }
}
