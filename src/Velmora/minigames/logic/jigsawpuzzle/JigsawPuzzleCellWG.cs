namespace Velmora;

/// <summary>A cell of a jigsaw's board.</summary>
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

    /// <summary>What lies in it.</summary>
    public JigsawPuzzlePieceWG? droppedTile { get; set; }

    /// <summary>It would get the piece that is held.</summary>
    public bool IsOffered
    {
        set => _box.Style = value ? Offered : _blank;
    }

    public event Action? Tapped;

    /// <param name="board">The cell is a little lighter; on a dark board as much white as on a pale one would be grey.</param>
    /// <param name="inset">Free around what is seen.</param>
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
