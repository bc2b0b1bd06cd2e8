/*
 * Builds a card from a box and a centred label, and lets the game change its text and its shade.
 * New must create the card, because Add<NumberCard>() alone leaves Label null and Text would then
 * fail. Depth picks one of the prepared styles, which are shared by the cards.
 */
namespace Velmora;

/// <summary>A card with a number. It is darker the deeper it is in the stack.</summary>
public sealed class NumberCard : Component
{
    /// <summary>
    /// One style for each depth from 0 to 6. The deepest is mixed 6 × 0.13 = 0.78 of the way to the
    /// dark colour.
    /// </summary>
    private static readonly BoxStyle[] Styles =
    [
        .. Enumerable
            .Range(0, 7)
            .Select(depth =>
                Velmora.Styles.Paper with
                {
                    Fill = Rgba.Lerp(Look.Cream, "#B7AE9F", depth * 0.13f),
                    LipColor = Rgba.Lerp("#D9CBAF", "#9A8F7C", depth * 0.13f),
                    TopLight = 3,
                }
            ),
    ];

    public Label Label { get; private set; } = null!;

    /// <summary>Adds a card in the middle of the parent.</summary>
    public static NumberCard New(Node parent, string name, float width, float height)
    {
        var node = new Node(name, parent);
        node.Box.Size = new(width, height);
        node.AddBox(Styles[0]).Hits = false;
        var card = node.Add<NumberCard>();
        var words = node.Fill("Number", 30);
        card.Label = words.Write("", TextStyle.Board.At(330), Align.Middle).Tone(Look.Ink).Shrink(60);
        card.Label.Wrap = false;
        return card;
    }

    public string Text
    {
        get => Label.Text;
        set => Label.Text = value;
    }

    /// <summary>
    /// Replaces the whole style of the box, including one set from outside. Depths above 6 use the
    /// last style; a negative one is out of range.
    /// </summary>
    public int Depth
    {
        set => Node.Get<Box>()!.Style = Styles[Math.Min(value, Styles.Length - 1)];
    }
}
