namespace Velmora;

/// <summary>A cell on the board of a jigsaw puzzle.</summary>
public sealed class JigsawPuzzleCellWG : Component, IPointerClick, IPressable
{
    private static readonly BoxStyle Offered = new()
    {
        Fill = Look.Gold.WithAlpha(0.35f),
        Corner = 30,
        Border = 8,
        BorderColor = Look.Gold,
    };

    private Box _box = null!;
    private BoxStyle _blank = null!;

    /// <summary>Piece in the cell; null if it is empty.</summary>
    public JigsawPuzzlePieceWG? droppedTile { get; set; }

    /// <summary>True while the held piece would drop into this cell.</summary>
    public bool IsOffered
    {
        set => _box.Style = value ? Offered : _blank;
    }

    public event Action? Tapped;

    /// <param name="board">
    /// Colour of the board. The cell is slightly lighter; on a dark board it gets less white, or it would look grey.
    /// </param>
    /// <param name="inset">Distance from the edge of the cell to its visible part.</param>
    public static JigsawPuzzleCellWG New(Node canvas, string name, float side, Rgba board, float inset = 10)
    {
        var node = new Node(name, canvas);
        node.Box.Size = new(side);
        var cell = node.Add<JigsawPuzzleCellWG>();
        var light = 0.3f * board.R + 0.6f * board.G + 0.1f * board.B;
        cell._blank = new BoxStyle { Fill = Rgba.White.WithAlpha(0.06f + 0.34f * light), Corner = 30 };
        cell._box = node.Fill("Blank", inset).AddBox(cell._blank);
        return cell;
    }

    void IPointerClick.OnPointerClick(PointerEvent e) => Tapped?.Invoke();
}
