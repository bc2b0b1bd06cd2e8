namespace Velmora;

/// <summary>A card with a pattern.</summary>
public sealed class RotatorTile : TouchTile
{
    public const float Side = 220,
        Lip = 14;
    private const float Step = Side * 0.315f,
        Thing = 86,
        Plate = 67,
        Place = 18;

    private static readonly BoxStyle Card = Styles.Paper with { Corner = 44, Lip = Lip };
    private static readonly BoxStyle Full = new() { Fill = "#DCCBFF", Corner = 22 };
    private static readonly BoxStyle Empty = new() { Fill = "#DDCFB4", Corner = Place / 2 };
    private static readonly BoxStyle Dimmer = new() { Fill = ((Rgba)"#7A50D6").WithAlpha(0.34f), Corner = 44 };

    private readonly Node[] _dots = new Node[RotatorQuestions.Dots],
        _empty = new Node[RotatorQuestions.Dots],
        _full = new Node[RotatorQuestions.Dots];

    /// <summary>The pattern; it turns on the card.</summary>
    public Node Dots { get; private set; } = null!;

    /// <summary>Darkens a tile that was not asked for.</summary>
    public Node dimmer { get; private set; } = null!;

    public static RotatorTile New(Node parent, string name)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(Side, Side + Lip);
        var tile = node.Add<RotatorTile>();
        node.Dress(Card);
        tile.Dots = node.Put("Dots", 0, 0, Side, Side);
        for (var i = 0; i < RotatorQuestions.Dots; i++)
        {
            var (row, column) = Math.DivRem(i, RotatorQuestions.Columns);
            var (x, y) = (Side / 2 + (column - 1) * Step, Side / 2 + (row - 1) * Step);
            tile._empty[i] = tile.Dots.Put("Empty", x - Place / 2, y - Place / 2, Place, Place);
            tile._empty[i].Dress(Empty).Hits = false;
            tile._full[i] = tile.Dots.Put("Full", x - Plate / 2, y - Plate / 2, Plate, Plate);
            tile._full[i].Dress(Full).Hits = false;
            tile._dots[i] = tile.Dots.Put("Dot", x - Thing / 2, y - Thing / 2, Thing, Thing);
        }
        tile.dimmer = node.Fill("Dimmer", -1);
        tile.dimmer.Dress(Dimmer).Hits = false;
        return tile;
    }

    public void SetTiles(RotatorQuestions.Tile pattern, int turns, GameItems items, int item)
    {
        dimmer.On = false;
        Dots.Angle = turns * 90;
        for (var i = 0; i < _dots.Length; i++)
        {
            (_full[i].On, _empty[i].On) = (pattern.Has(i), !pattern.Has(i));
            if (pattern.Has(i))
                _ = items.Show(_dots[i], item, card: false);
            else
                GameItems.Clear(_dots[i]);
        }
    }
}
