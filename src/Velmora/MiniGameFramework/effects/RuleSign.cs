/*
 * Builds a hidden plate through New; Show then recolours its dot, replaces its words and reveals
 * it.
 */
namespace Velmora;

/// <summary>A sign with a colour and the rule for that colour. It stays visible until it is switched off.</summary>
public sealed class RuleSign : Component
{
    private const float Width = 640,
        Height = 92,
        Dot = 56;

    private Box _dot = null!;
    private Label _words = null!;

    public static RuleSign New(Node board, float y)
    {
        var node = board.Put("Rule", (Look.Width - Width) / 2, y, Width, Height);
        node.On = false;
        BoardPlate.On(node);
        var sign = node.Add<RuleSign>();
        // The inset of 18 centres the dot vertically, as 18 + 56 + 18 = 92; a corner of half its
        // side makes it round.
        sign._dot = node.Put("Color", 18, 18, Dot, Dot).AddBox(new BoxStyle { Corner = Dot / 2 });
        sign._dot.Hits = false;
        sign._words = node.Put("Words", 88, 0, Width - 120, Height).Write("", TextStyle.Hero.At(50), Align.Middle).Shrink(30);
        sign._words.Wrap = false;
        return sign;
    }

    /// <summary>
    /// Replaces only the fill of the style, so the dot stays round in each new colour.
    /// </summary>
    public void Show(Rgba color, string words)
    {
        (_dot.Style, _words.Text) = (_dot.Style with { Fill = color }, words);
        Node.On = true;
        Node.PunchScale(0.12f, 0.3f, 1, 0);
    }
}
