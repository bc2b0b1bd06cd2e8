using Material.Icons;

namespace Velmora;

/// <summary>Builds the boards of question games. Positions start at the upper left corner of the screen.</summary>
public static class GameBoard
{
    /// <summary>Upper and lower edge of the board, below the score, the timer and the bulbs.</summary>
    public const float Top = 240,
        Bottom = 1516;

    /// <summary>Upper edge of the board in games without questions, because they have no bulbs.</summary>
    public const float TopWithoutBulbs = 165;

    /// <summary>Lip height and corner radius of large answer buttons.</summary>
    internal const float Lip = 16,
        Corner = 44;

    /// <summary>Small, because the buttons are close to each other.</summary>
    private const float PressScale = 1.03f;

    /// <summary>Background of the number games.</summary>
    public static readonly Gradient Numbers = new("#0CCCAD", "#00548E");

    private static readonly BoxStyle GoldDisc = new()
    {
        Fill = Look.Gold,
        Lip = 12,
        LipColor = Look.GoldLip,
        Corner = 200,
        TopLight = 4,
        TopLightAlpha = 0.45f,
        Shadow = Styles.ButtonShadow,
    };

    /// <summary>A cream card for the objects of a game.</summary>
    public static readonly BoxStyle Card = new()
    {
        Fill = Look.Cream,
        Lip = CardLip,
        LipColor = "#D3BF9B",
        Corner = 40,
        Shadow = Styles.ButtonShadow,
    };

    private const float CardLip = 12;

    /// <summary>Scale of a correct answer. It is small enough not to touch the neighbours.</summary>
    public const float Swollen = 1.04f;

    /// <summary>
    /// Easing for objects that appear close to each other. They exceed their size only slightly and never touch a neighbour.
    /// </summary>
    public static readonly Ease Appearing = Ease.Out(Ease.Back(0.8f));

    /// <summary>Creates a board that fills the screen, with a gradient, rays and a soft light.</summary>
    public static Node New(string name) => New(name, out _);

    /// <inheritdoc cref="New(string)"/>
    public static Node New(string name, out BoardGround background)
    {
        var board = new Node(name);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        background = board.Fill("Ground").Add<BoardGround>();
        return board;
    }

    /// <summary>Adds a distant fairground to a board with much free space.</summary>
    /// <param name="foot">Lower edge of the view. Controls should start below it.</param>
    public static void AddFairView(this Node board, float foot = Look.Height, FarView view = FarView.Wheel) =>
        board.Find("Ground")!.Get<BoardGround>()!.ShowFair(foot, view);

    /// <summary>Limits the part of the screen that the preview in the options shows.</summary>
    /// <param name="from">Upper edge of the preview.</param>
    public static void EndPreview(this Node board, float y, float from = 0) =>
        board.Put("PreviewEnd", 0, from, Look.Width, y - from).Add<PreviewEnd>().Begins = from > 0;

    /// <summary>Adds a cream card with a text.</summary>
    /// <param name="size">Font size. Long texts get smaller.</param>
    public static Label AddPaper(
        this Node board,
        string name,
        float x,
        float y,
        float width,
        float height,
        float angle = 0,
        float size = 200
    )
    {
        var paper = board.Put(name, x, y, width, height);
        paper.AddBox(Styles.Paper).Hits = false;
        paper.Angle = angle;
        var words = paper.Put("Words", 24, 10, width - 48, height - 34);
        var label = words.Write("", TextStyle.Board.At(size), Align.Middle).Tone(Look.Ink).Shrink(60);
        label.Wrap = false;
        return label;
    }

    /// <summary>Adds a cream card for one item.</summary>
    /// <param name="face">The node for the item.</param>
    public static Node AddItemCard(this Node board, string name, float x, float y, float width, float height, out Node face)
    {
        var card = board.Put(name, x, y, width, height);
        card.AddBox(Card).Hits = false;
        face = card.Fill("Item", 2);
        face.Box.InsetMin += new System.Numerics.Vector2(0, CardLip);
        return card;
    }

    /// <summary>Adds a gold disc with a sign, usually between two cards.</summary>
    public static SignDisc AddDisc(this Node board, float x, float y, float side) =>
        SignDisc.On(board.Put("Disc", x, y, side, side + GoldDisc.Lip), GoldDisc, 0.14f);

    /// <summary>Adds a very large button with one word.</summary>
    public static RaisedButton AddAnswer(
        this Node board,
        string text,
        ButtonKind kind,
        MaterialIconKind sign,
        float x,
        float y,
        float width,
        float height
    )
    {
        var slab = Giant(board.Put(text, x, y, width, height), kind, text, TextStyle.Hero.At(96), sign);
        // Reduce the spacing, because the sign has its own margin. The content then looks centred.
        var row = slab.Node.Find("Face/Content")!.Get<Row>()!;
        (row.Spacing, row.Padding) = (8, new(-16, 0, 0, 0));
        return slab;
    }

    private static RaisedButton Giant(
        Node node,
        ButtonKind kind,
        string text,
        TextStyle style,
        MaterialIconKind? sign,
        float corner = Corner,
        float lip = Lip
    )
    {
        var slab = RaisedButton.On(node, kind, text, style, sign, lip, corner);
        slab.Click.PressScale = PressScale;
        return slab;
    }

    /// <summary>Adds an answer button of any size.</summary>
    /// <param name="corner">Corner radius. Half the height or more makes the button round.</param>
    public static AnswerTile AddAnswerTile(this Node parent, string name, float corner = Corner, float lip = Lip)
    {
        var node = new Node(name, parent);
        Giant(node, ButtonKind.Light, "", TextStyle.Hero, null, corner, lip);
        return node.Add<AnswerTile>();
    }

    public static AnswerGrid AddAnswers(
        this Node board,
        float x,
        float y,
        float width,
        float height,
        int count = 0,
        int columns = 0,
        float corner = Corner,
        float lip = Lip
    )
    {
        var grid = AnswerGrid.On(board.Put("Answers", x, y, width, height), corner, lip);
        grid.Init(count, columns);
        return grid;
    }

    /// <summary>Adds an instruction that is readable on any background.</summary>
    public static Node AddNote(this Node board, string text, float y)
    {
        var note = board.Put("Note", 165, y, 420, 92);
        BoardPlate.On(note);
        note.Fill("Words").Write(text, TextStyle.Hero.At(56), Align.Middle).Wrap = false;
        return note;
    }

    /// <summary>Adds the particles for correct answers.</summary>
    public static ParticlesBurst AddBurst(this Node board)
    {
        var burst = board.Add<ParticlesBurst>();
        burst.particleSFX = "particles";
        return burst;
    }
}
