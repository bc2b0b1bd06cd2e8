using SkiaSharp;

namespace Velmora;

/// <summary>A picture of 3 x 3 pieces with one missing, and some pieces that might fit. Pieces are counted from the upper left.</summary>
public sealed class PieceQuestion
{
    public const int Columns = 3,
        Pieces = Columns * Columns;

    // Range of an unused draw. Without it, the same seed would give other questions.
    private const int Colors = 8;

    // Two seams for each piece, at its right and its lower side. 1 or -1 is the side of the knob.
    private readonly int[] _seams = new int[2 * Pieces];

    public PieceQuestion(int candidates, ISeededRandom random)
    {
        random.Range(1, Colors);
        Missing = random.Range(0, Pieces);
        for (var i = 0; i < _seams.Length; i++)
            _seams[i] = 2 * random.Range(0, 2) - 1;
        Fitting = random.Next(candidates);
        var wrong = 0;
        Candidates = [.. Enumerable.Range(0, candidates).Select(i => i == Fitting ? this[Missing] : Changed(this[Missing], wrong++))];
    }

    public int Missing { get; }

    /// <summary>Index of the candidate that fits.</summary>
    public int Fitting { get; }

    public IReadOnlyList<JigsawOutline> Candidates { get; }

    public JigsawOutline this[int piece]
    {
        get
        {
            var (row, column) = Math.DivRem(piece, Columns);
            return new(
                row > 0 ? _seams[2 * (piece - Columns) + 1] : 0,
                column < Columns - 1 ? _seams[2 * piece] : 0,
                row < Columns - 1 ? -_seams[2 * piece + 1] : 0,
                column > 0 ? -_seams[2 * (piece - 1)] : 0
            );
        }
    }

    /// <summary>Changes one side: the top for the first wrong piece, then right, bottom and left.</summary>
    private static JigsawOutline Changed(JigsawOutline piece, int wrong) =>
        (wrong % 4) switch
        {
            0 => piece with { Top = Other(piece.Top) },
            1 => piece with { Right = Other(piece.Right) },
            2 => piece with { Bottom = Other(piece.Bottom) },
            _ => piece with { Left = Other(piece.Left) },
        };

    private static int Other(int side) => side == -1 ? 1 : -1;

    /// <summary>Cuts the pieces of the picture, followed by the candidates.</summary>
    /// <param name="side">Side of one cell.</param>
    public Task<CutPicture[]> Cut(SKImage picture, float side)
    {
        var whole = Enumerable.Range(0, Pieces).Select(piece => At(piece, this[piece]));
        var candidates = Candidates.Select(outline => At(Missing, outline));
        return CutPicture.Cut(Sprite.Of(picture), new(Columns * side, Columns * side), [.. whole, .. candidates]);

        PictureCut At(int piece, JigsawOutline outline) =>
            new(outline.Path(side, side), SKRect.Create(piece % Columns * side, piece / Columns * side, side, side));
    }
}
