using SkiaSharp;

namespace Velmora;

/// <summary>Cuts a square picture into interlocking pieces. They are counted row by row upwards from the lower left.</summary>
public sealed class JigsawCut
{
    // Two seams for each piece, at its right and its upper side. 1 or -1 is the side of the knob.
    private readonly int[] _seams;

    public JigsawCut(int columns, ISeededRandom random)
    {
        Columns = columns;
        _seams = new int[2 * Pieces];
        for (var i = 0; i < _seams.Length; i++)
            _seams[i] = random.Next(100) <= 50 ? -1 : 1;
    }

    /// <summary>A cut that is always the same, for icons and pictures of the puzzle.</summary>
    public static JigsawCut Sample(int columns)
    {
        var random = new VelmoraRandom();
        random.SetSeed("sample");
        return new(columns, random);
    }

    public int Columns { get; }
    public int Pieces => Columns * Columns;

    public JigsawOutline this[int piece]
    {
        get
        {
            var (row, column) = Math.DivRem(piece, Columns);
            return new(
                row < Columns - 1 ? -_seams[2 * piece + 1] : 0,
                column < Columns - 1 ? _seams[2 * piece] : 0,
                row > 0 ? _seams[2 * (piece - Columns) + 1] : 0,
                column > 0 ? -_seams[2 * (piece - 1)] : 0
            );
        }
    }

    /// <summary>The outlines of all pieces, for icons and pictures of the puzzle.</summary>
    /// <param name="side">Side of the whole picture.</param>
    public SKPath Lines(float side)
    {
        using var lines = new SKPathBuilder();
        for (var piece = 0; piece < Pieces; piece++)
        {
            var (row, column) = Math.DivRem(piece, Columns);
            using var outline = this[piece].Path(side / Columns, side / Columns);
            lines.AddPath(outline, column * side / Columns, (Columns - 1 - row) * side / Columns);
        }
        return lines.Detach();
    }

    /// <param name="side">Side of one cell.</param>
    public Task<CutPicture[]> Cut(SKImage picture, float side)
    {
        var cuts = Enumerable
            .Range(0, Pieces)
            .Select(piece =>
            {
                var (row, column) = Math.DivRem(piece, Columns);
                var cell = SKRect.Create(column * side, (Columns - 1 - row) * side, side, side);
                return new PictureCut(this[piece].Path(side, side), cell);
            });
        return CutPicture.Cut(Sprite.Of(picture), new(Columns * side, Columns * side), [.. cuts]);
    }
}
