namespace Velmora;

/// <summary>A colour and what it asks for. It stays into the next question: who erred has time to read it.</summary>
public sealed class RuleSign : Component
{
    private const float Width = 640,
        Height = 92,
        Dot = 56,
        Seen = 2.2f;

    private OpacityGroup _group = null!;
    private Box _dot = null!;
    private Label _words = null!;

    public static RuleSign New(Node board, float y)
    {
        var node = board.Put("Rule", (Look.Width - Width) / 2, y, Width, Height);
        node.On = false;
        node.Dress(new BoxStyle { Fill = Look.Ink.WithAlpha(0.82f), Corner = Height / 2 }).Hits = false;
        var sign = node.Add<RuleSign>();
        sign._group = node.Add<OpacityGroup>();
        sign._dot = node.Put("Color", 18, 18, Dot, Dot).Dress(new BoxStyle { Corner = Dot / 2 });
        sign._dot.Hits = false;
        sign._words = node.Put("Words", 88, 0, Width - 120, Height).Write("", TextStyle.Hero.At(50), Align.Middle).Shrink(30);
        sign._words.Wrap = false;
        return sign;
    }

    /// <param name="stays">Until somebody switches it off.</param>
    public void Show(Rgba color, string words, bool stays = false)
    {
        (_dot.Style, _words.Text) = (_dot.Style with { Fill = color }, words);
        Tweens.Kill(_group);
        (Node.On, _group.Alpha) = (true, 1);
        Node.PunchScale(0.12f, 0.3f, 1, 0);
        if (!stays)
            _group.FadeTo(0, 0.3f).Delay(Seen).OnEnd(() => Node.On = false);
    }
}
