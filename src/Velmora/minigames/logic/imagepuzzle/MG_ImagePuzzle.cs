/*
 * Runs a sliding puzzle whose tiles show parts of one picture. The base class supplies the board
 * and its tiles; here the picture is loaded into the reference view, and each tile takes its part
 * from there. When the puzzle is solved, the missing piece is added, and the next initialisation
 * removes it again.
 */
namespace Velmora;

/// <summary>A sliding puzzle with the parts of a picture.</summary>
public sealed class MG_ImagePuzzle : MG_SlidingPuzzle<MG_ImagePuzzle.ImageSliderConfig>
{
    public interface IModData : IPictureModData, IGameOptions;

    public sealed class ImageSliderConfig : SlidingPuzzleConfig, IModData
    {
        public IModImage? modImage { get; set; }
        public Rgba boardColor { get; set; } = Rgba.White;

        public override void Clamp()
        {
            base.Clamp();
            if (boardColor == default)
                boardColor = Rgba.White;
        }
    }

    internal RoundPicture picture = null!;
    internal Box _gameBoardGraphic = null!;

    /// <summary>The whole picture as a reference.</summary>
    internal TexturePicture refTXT = null!;

    private SlidingPuzzleTileWG? _lastPiece;

    public override string MgKey => "imagepuzzle";

    protected override void MG_initGame()
    {
        base.MG_initGame();
        // The piece from ShowSolved is kept in this field, so a replay has to destroy it here or
        // it would stay on the board.
        _lastPiece?.Node.Destroy();
        _lastPiece = null;
        shuffleDelay = 2;
        _gameBoardGraphic.Style = SlidingPuzzleBoard.BoxStyle(_gameConfig.boardColor);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        // The picture must be set before the loop, because SetTile reads it from refTXT.
        refTXT.Image = await picture.Load(_gameConfig.modImage);
        foreach (var tile in Tiles)
            SetTile(tile);
    }

    private void SetTile(SlidingPuzzleTileWG tile)
    {
        var part = 1f / Board.Columns;
        // Rows count from the top but the part's y from the bottom: with 4 columns, index 6 is row
        // 1, column 2, so x = 0.5 and y = 1 - 2 * 0.25 = 0.5.
        var (row, column) = Math.DivRem(tile.index, Board.Columns);
        tile.SetTexture(refTXT.Image!, new(column * part, 1 - (row + 1) * part, part, part));
    }

    protected override void ShowSolved()
    {
        // Adds the missing piece again.
        _lastPiece = AddTile(Board.Tiles);
        SetTile(_lastPiece);
        _lastPiece.Node.ScaleTo(1, 0.3f).From(default).Ease(Ease.OutBack);
        foreach (var tile in Tiles.Append(_lastPiece))
            tile.CloseGap();
    }
}
