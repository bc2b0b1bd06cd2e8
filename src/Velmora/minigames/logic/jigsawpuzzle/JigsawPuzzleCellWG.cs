namespace Velmora;

/// <summary>A cell of a jigsaw's board.</summary>
public sealed class JigsawPuzzleCellWG : Component, IPointerClick, IPressable
{
    private static readonly BoxStyle Blank = new() { Fill = Rgba.White.WithAlpha(0.4f), Corner = 30 };

    private static readonly BoxStyle Offered = new()
    {
        Fill = Look.Gold.WithAlpha(0.35f),
        Corner = 30,
        Border = 8,
        BorderColor = Look.Gold,
    };

    private Box _box = null!;

    /// <summary>What lies in it.</summary>
    public JigsawPuzzlePieceWG? droppedTile { get; set; }

    /// <summary>It would get the piece that is held.</summary>
    public bool IsOffered
    {
        set => _box.Style = value ? Offered : Blank;
    }

    public event Action? Tapped;

    /// <param name="inset">Free around what is seen.</param>
    public static JigsawPuzzleCellWG New(Node canvas, string name, float side, float inset = 10)
    {
        var node = new Node(name, canvas);
        node.Box.Size = new(side);
        var cell = node.Add<JigsawPuzzleCellWG>();
        cell._box = node.Fill("Blank", inset).Dress(Blank);
        return cell;
    }

    void IPointerClick.OnPointerClick(PointerEvent e) => Tapped?.Invoke();
}
