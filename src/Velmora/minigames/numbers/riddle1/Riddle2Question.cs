using System.Globalization;

namespace Velmora;

/// <summary>A row of the riddle on a strip of paper, such as "3 × apple + 2 × pear = 26".</summary>
public sealed class Riddle2Question : Component
{
    private const float Gap = 16,
        Margin = 28,
        TextSize = 150,
        SignSize = 60,
        FieldSize = 158,
        WorthSize = 84;

    /// <summary>Size of a picture, and how far it may reach over its cell, because drawings have a margin.</summary>
    private const float PictureSize = 162,
        PictureOver = 26;

    private static readonly float[] Tilts = [1.2f, -1, 0.8f, -0.6f];
    private static readonly BoxStyle Open = new() { Fill = Look.Gold, Corner = 42 };
    private static readonly BoxStyle Solved = Open with { Fill = Look.Mint };
    private static readonly BoxStyle Worth = new() { Fill = Look.Mint, Corner = WorthSize / 2 };

    private readonly List<Label> _coefficients = [];
    private readonly List<Node> _pictures = [];
    private readonly List<Label> _worths = [];
    private Row _line = null!;
    private Label _total = null!,
        _sum = null!;
    private Box _field = null!;
    private Riddle2Questions.Row _row = null!;

    /// <summary>Adds the rows for this number of unknowns, as high as the room allows.</summary>
    public static Riddle2Question[] Stack(Node room, int unknowns)
    {
        foreach (var old in room.Children.ToArray())
            old.Destroy();
        var step = (room.Box.Size.Y + Gap) / (unknowns + 1);
        return
        [
            .. Enumerable
                .Range(0, unknowns + 1)
                .Select(r =>
                {
                    var (from, to) = Riddle2Questions.Span(r, unknowns);
                    return New(room.Put($"Row {r}", 0, r * step, room.Box.Size.X, step - Gap), to - from + 1, Tilts[r]);
                }),
        ];
    }

    private static Riddle2Question New(Node strip, int terms, float angle)
    {
        strip.AddBox(Styles.Paper).Hits = false;
        strip.Angle = angle;
        var row = strip.Add<Riddle2Question>();
        var node = strip.Fill("Line");
        node.Box.InsetMin = new(0, 14);
        row._line = node.Add<Row>();
        (row._line.Align, row._line.Spacing) = (Corner.Middle, terms == 1 ? 28 : 9);
        for (var i = 0; i < terms; i++)
        {
            if (i > 0)
                Sign(node, "signs/plus");
            row._coefficients.Add(Text(node));
            Sign(node, "signs/times");
            var place = Part(node, "Picture", PictureSize);
            row._pictures.Add(place.Fill("Item", -PictureOver));
            row._worths.Add(Coin(place));
        }
        Sign(node, "signs/equal");
        row._total = Text(node);
        row._field = Part(node, "Field", FieldSize).AddBox(Open);
        row._field.Hits = false;
        row._sum = row._field.Node.Fill("Sum", 12).Write("?", TextStyle.Board.At(126), Align.Middle).Tone(Look.Ink).Shrink(40);
        row._sum.Wrap = false;
        return row;
    }

    private static Node Part(Node line, string name, float side)
    {
        var node = new Node(name, line);
        node.Box.Size = new(side);
        return node;
    }

    /// <summary>Adds a coin that shows the value of a picture after the answer.</summary>
    private static Label Coin(Node place)
    {
        var coin = place.Put("Worth", PictureSize - WorthSize + 12, PictureSize - WorthSize + 12, WorthSize, WorthSize);
        coin.AddBox(Worth).Hits = false;
        coin.On = false;
        return coin.Fill("Words", 6).Write("", TextStyle.Board.At(66), Align.Middle).Tone(Look.Ink).Shrink(30);
    }

    private static void Sign(Node line, string key)
    {
        var sign = Part(line, key, SignSize).Add<SpritePicture>();
        (sign.Key, sign.Color, sign.Hits) = (key, Look.Ink, false);
    }

    private static Label Text(Node line)
    {
        var label = new Node("Number", line).Write("", TextStyle.Board.At(TextSize), Align.Middle).Tone(Look.Ink);
        label.Wrap = false;
        return label;
    }

    /// <param name="asked">True: show a question mark in place of the sum.</param>
    /// <param name="picture">Adds the picture of an unknown to a cell.</param>
    public void Show(Riddle2Questions.Row row, bool asked, Action<Node, int> picture)
    {
        for (var i = 0; i < row.Terms.Count; i++)
        {
            _coefficients[i].Text = Digits(row.Terms[i].Coefficient);
            picture(_pictures[i], row.Terms[i].Unknown);
            _worths[i].Node.Parent!.On = false;
        }
        _row = row;
        _total.Text = Digits(row.Total);
        _total.Node.On = !asked;
        _field.Node.On = asked;
        (_sum.Text, _field.Style) = ("?", Open);
        // Scales the row down until it fits.
        var room = Node.Box.Size - new System.Numerics.Vector2(2 * Margin, 0);
        _line.Node.Scale = new(MathF.Min(MathF.Min(1, room.X / _line.Preferred(0)), room.Y / 190));
    }

    /// <summary>Shows the values of the pictures.</summary>
    public void Reveal(IReadOnlyList<int> values)
    {
        for (var i = 0; i < _worths.Count; i++)
        {
            _worths[i].Text = Digits(values[_row.Terms[i].Unknown]);
            var coin = _worths[i].Node.Parent!;
            coin.On = true;
            coin.ScaleTo(1, 0.15f).From(default).Ease(Ease.OutBack);
        }
    }

    /// <summary>Shows the sum in its field.</summary>
    public void Solve()
    {
        (_sum.Text, _field.Style) = (Digits(_row.Total), Solved);
        _sum.Node.ScaleTo(1, 0.15f).From(new(1.6f)).Ease(Ease.OutBack);
    }

    public void Hop()
    {
        for (var i = 0; i < _pictures.Count; i++)
            _pictures[i].Hop(18, 0.25f, 0.05f * i);
    }

    /// <summary>Lets one picture hop where it appears in this row.</summary>
    public void Hop(int unknown, float delay)
    {
        for (var i = 0; i < _pictures.Count; i++)
        {
            if (_row.Terms[i].Unknown == unknown)
                _pictures[i].Hop(26, 0.3f, delay);
        }
    }

    /// <summary>Rocks the question mark when time is short.</summary>
    public void Rock(bool on) => _field.Node.Rock(on, 8);

    /// <summary>Moves the row off the screen.</summary>
    /// <param name="side">1 for the right side, -1 for the left.</param>
    public void SlideOff(int side) => Node.MoveBy(new(side * Look.Width, 0), 0.4f).Ease(Ease.InBack);

    private static string Digits(int number) => number.ToString(CultureInfo.InvariantCulture);
}
