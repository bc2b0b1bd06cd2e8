/*
 * Shows one dot pattern, either as an answer card or as the round question plate. New builds the
 * fixed nodes once, with a small marker and a larger holder at each grid position. SetTiles then
 * only switches markers, fills or clears holders and sets the angle, so one tile can serve
 * question after question.
 */
namespace Velmora;

public sealed class RotatorTile : TouchTile
{
    public const float Side = 234,
        Lip = 14;
    /// <summary>
    /// Step is 70.2, less than Thing, so the areas of neighbouring dots overlap by 17.8.
    /// </summary>
    private const float Step = Side * 0.3f,
        Thing = 88,
        Plate = 308,
        Place = 18;

    private static readonly BoxStyle Card = Styles.Paper with { Corner = 44, Lip = Lip };
    private static readonly BoxStyle Empty = new() { Fill = "#DDCFB4", Corner = Place / 2 };
    private static readonly BoxStyle Dimmer = new() { Fill = ((Rgba)"#7A50D6").WithAlpha(0.34f), Corner = 44 };

    private readonly Node[] _dots = new Node[RotatorQuestions.Dots],
        _empty = new Node[RotatorQuestions.Dots];

    /// <summary>Part that turns: the pattern on its round plate, or the whole card.</summary>
    public Node Turning { get; private set; } = null!;

    /// <summary>Darkens a wrong tile after the answer.</summary>
    public Node dimmer { get; private set; } = null!;

    /// <param name="isRound">True: the pattern is on a round plate that turns, as in the question.</param>
    public static RotatorTile New(Node parent, string name, bool isRound = false)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(Side, Side + Lip);
        var tile = node.Add<RotatorTile>();
        // The plate is larger than the tile, so its offset is (234 - 308) / 2 = -37 and it sticks
        // out on each side.
        var plate = isRound ? node.Put("Plate", (Side - Plate) / 2, (Side - Plate) / 2, Plate, Plate + Lip) : node;
        plate.AddBox(isRound ? Card with { Corner = Plate / 2 } : Card).Hits = !isRound;
        var dots = node.Put("Dots", 0, 0, Side, Side);
        // In the question only the dots turn, while the plate and its lip stay upright; an answer
        // turns as a whole card.
        tile.Turning = isRound ? dots : node;
        for (var i = 0; i < RotatorQuestions.Dots; i++)
        {
            var (row, column) = Math.DivRem(i, RotatorQuestions.Columns);
            // Column 1 and row 1 are the middle: dot 5 is row 1, column 2, so its centre is at
            // (187.2, 117).
            var (x, y) = (Side / 2 + (column - 1) * Step, Side / 2 + (row - 1) * Step);
            tile._empty[i] = dots.Put("Empty", x - Place / 2, y - Place / 2, Place, Place);
            tile._empty[i].AddBox(Empty).Hits = false;
            tile._dots[i] = dots.Put("Dot", x - Thing / 2, y - Thing / 2, Thing, Thing);
        }
        tile.dimmer = node.Fill("Dimmer", -1);
        tile.dimmer.AddBox(Dimmer).Hits = false;
        return tile;
    }

    /// <summary>Lets the dots hop one after another.</summary>
    public void HopInTurn() => _dots.Where(dot => dot.Children.Any()).HopInTurn(18, 0.05f);

    public void SetTiles(RotatorQuestions.Tile pattern, int turns, GameItems items, int item)
    {
        // Removes the darkening left from the previous answer.
        dimmer.On = false;
        Turning.Angle = turns * 90;
        for (var i = 0; i < _dots.Length; i++)
        {
            // Marker and thing exclude each other; clearing the holder also removes what an
            // earlier pattern put there.
            _empty[i].On = !pattern.Has(i);
            if (pattern.Has(i))
                _ = items.Show(_dots[i], item, card: false);
            else
                GameItems.Clear(_dots[i]);
        }
    }
}
