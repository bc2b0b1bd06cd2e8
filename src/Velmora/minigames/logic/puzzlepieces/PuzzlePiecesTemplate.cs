/*
 * Builds the board of the jigsaw game: a raised frame with a dark hole, the nine places of the
 * picture in it, the gap, a fox on the frame and the answer area below. It stores them in the
 * fields of MG_puzzlePieces, which later moves, hides and fills them but relies on the layout made
 * here.
 */
namespace Velmora;

public sealed class PuzzlePiecesTemplate : MinigameAssetLocation
{
    private const float Side = 558,
        Rim = 26,
        Left = 96,
        Top = 356;
    private static readonly Rgba Gap = "#4B2A78";

    public override string key => "puzzlepieces";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_puzzlePieces();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_puzzlePieces>();
        game.picture = board.Add<RoundPicture>();
        // The frame reaches one Rim beyond the picture on each side, 558 + 52 = 610. The extra 16
        // in height is the room for the Lip below.
        var frame = board.Put("Frame", Left - Rim, Top - Rim, Side + 2 * Rim, Side + 2 * Rim + 16);
        game._gameBoardGraphic = frame.AddBox(
            new BoxStyle
            {
                Corner = 44,
                Lip = 16,
                Shadow = Styles.CardShadow,
            }
        );
        game._gameBoardGraphic.Hits = false;
        board.EndPreview(Top + Side + Rim + 2);
        var hole = frame.Put("Hole", Rim, Rim, Side, Side);
        hole.AddBox(new BoxStyle { Fill = Gap, Corner = 6 }).Hits = false;
        // The mask hides the picture outside the frame while it slides in.
        hole.Add<Mask>();
        game._puzzleGrid = hole.Put("Picture", 0, 0, Side, Side);
        var side = Side / PieceQuestion.Columns;
        game.puzzleGridPieces =
        [
            .. Enumerable
                .Range(0, PieceQuestion.Pieces)
                .Select(i =>
                {
                    // Piece 5 is in row 1, column 2 and so at (372, 186). The index has to match
                    // the numbering of PieceQuestion.
                    var (row, column) = Math.DivRem(i, PieceQuestion.Columns);
                    var piece = game._puzzleGrid.Put($"PuzzlePiece_{i}", column * side, row * side, side, side).Add<PicturePiece>();
                    piece.Hits = false;
                    return piece;
                }),
        ];
        // Added after the pieces to lie in front of them. MG_prepareQuestion moves it to the
        // missing piece and sets its outline.
        game.gap = game._puzzleGrid.Put("Gap", 0, 0, side, side).Add<Shape>();
        (game.gap.Color, game.gap.Hits) = (Gap, false);
        // A border, because some pictures are as dark as the gap.
        (game.gap.Border, game.gap.BorderColor) = (4, Look.Cream.WithAlpha(0.6f));
        game.fox = Spectator.On(board, "fox", 375, Top - Rim, 120);
        game.Answers = board.AddAnswers(25, 974, 700, 536);
        return board;
    }
}

public sealed class ModPanelBuilder_puzzlePieces : PictureModPanelBuilder<MG_puzzlePieces.puzzlePiecesConfig, MG_puzzlePieces.IModData>;
