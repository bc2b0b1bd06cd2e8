using Material.Icons;

namespace Velmora;

/// <summary>What the boards of the question games are made of. Places count from the upper left corner of the screen.</summary>
public static class GameBoard
{
    /// <summary>Where the board begins and ends, below the score, the time and the bulbs.</summary>
    public const float Top = 240, Bottom = 1516;

    /// <summary>Lip and corner of big answer buttons.</summary>
    private const float Lip = 16, Corner = 44;

    /// <summary>They stand close together.</summary>
    private const float PressScale = 1.03f;

    /// <summary>Ground of the number games.</summary>
    public static readonly Gradient Numbers = new("#0CCCAD", "#00548E");

    private static readonly BoxStyle Badge = new()
    {
        Fill = Look.Gold,
        Lip = 12,
        LipColor = Look.GoldLip,
        Corner = 36,
        TopLight = 3,
        Shadow = Styles.SlabShadow,
    };

    /// <summary>A board that fills the screen: the game's gradient, rays and a soft light.</summary>
    public static Node New(string name, out BoardGround background)
    {
        var board = new Node(name);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        background = board.Fill("Ground").Add<BoardGround>();
        return board;
    }

    /// <summary>A cream card to read from, with its words.</summary>
    public static Label AddPaper(this Node board, string name, float x, float y, float width, float height, float angle = 0)
    {
        var paper = board.Put(name, x, y, width, height);
        paper.Dress(Styles.Paper).Hits = false;
        paper.Angle = angle;
        var words = paper.Put("Words", 24, 10, width - 48, height - 34);
        var label = words.Write("", TextStyle.Board.At(200), Align.Middle).Tone(Look.Ink).Shrink(60);
        label.Wrap = false;
        return label;
    }

    /// <summary>A gold badge between two cards.</summary>
    public static void AddBadge(this Node board, string text, float x, float y, float width, float height)
    {
        var badge = board.Put(text, x, y, width, height);
        badge.Dress(Badge).Hits = false;
        badge.Put("Sign", 0, 0, width, height - 12).Write(text, TextStyle.Hero.At(92), Align.Middle).Tone(Look.Ink);
    }

    /// <summary>A giant button with one word.</summary>
    public static Slab AddAnswer(
        this Node board,
        string text,
        SlabKind kind,
        MaterialIconKind sign,
        float x,
        float y,
        float width,
        float height
    ) => Giant(board.Put(text, x, y, width, height), kind, text, TextStyle.Hero.At(84), sign);

    private static Slab Giant(Node node, SlabKind kind, string text, TextStyle style, MaterialIconKind? sign)
    {
        var slab = Slab.On(node, kind, text, style, sign, Lip, Corner);
        slab.Click.PressScale = PressScale;
        return slab;
    }

    /// <summary>A button that shows an answer, whatever its size; the text shrinks to fit.</summary>
    public static AnswerTile AddAnswerTile(this Node parent, string name, float size = 150)
    {
        var (slab, face) = AddTile(parent, name);
        var label = face.Fill("Words", 18).Write("", TextStyle.Hero.At(size), Align.Middle).Tone(Look.Ink).Shrink(28);
        label.Wrap = false;
        return new AnswerTile(slab, label, slab.Node.Add<OpacityGroup>());
    }

    /// <summary>A button that shows one big sign.</summary>
    public static Slab AddSignTile(this Node parent, string name, MaterialIconKind sign)
    {
        var (slab, face) = AddTile(parent, name);
        var glyph = face.Fill("Sign", 50).Add<Glyph>();
        glyph.Kind = sign;
        glyph.Color = Look.Ink;
        return slab;
    }

    /// <summary>Bursts out of right answers.</summary>
    public static ParticlesBurst AddBurst(this Node board)
    {
        var burst = board.Add<ParticlesBurst>();
        burst.particleSFX = "particles";
        return burst;
    }

    private static (Slab Slab, Node Face) AddTile(Node parent, string name)
    {
        var slab = Giant(new Node(name, parent), SlabKind.Light, "", TextStyle.Hero, null);
        // What stands here moves with the face when it is pressed.
        var content = slab.Node.Find("Face/Content")!;
        content.Get<Row>()!.Enabled = false;
        return (slab, content);
    }
}

public sealed record AnswerTile(Slab Slab, Label Label, OpacityGroup Group)
{
    public Node Node => Slab.Node;
}
