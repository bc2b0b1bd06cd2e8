using System.Globalization;

namespace Velmora;

/// <summary>An equation in big letters. A gold field stands for its sign until the sign is known.</summary>
public sealed class EquationWithGap : Component
{
    private const float FieldSide = 134, MostWidth = 640;
    private static readonly Rgba Right = "#00FF9F", Wrong = "#FF5A4D";
    private static readonly TextStyle Style = TextStyle.Board.At(136);
    private static readonly BoxStyle Open = new() { Fill = Look.Gold, Corner = 34 };
    private static readonly BoxStyle Closed = new() { Fill = Look.Ink, Corner = 34 };

    private Label _left = null!, _rest = null!;
    private Glyph _sign = null!;
    private Box _field = null!;
    private Row _row = null!;

    public static EquationWithGap On(Node node)
    {
        var equation = node.Add<EquationWithGap>();
        var line = node.Fill("Line");
        equation._row = line.Add<Row>();
        equation._row.Align = Corner.Middle;
        equation._row.Spacing = 26;
        equation._left = Part("Left");
        var field = new Node("Field", line);
        field.Box.Size = new(FieldSide);
        equation._field = field.Dress(Open);
        equation._field.Hits = false;
        equation._sign = field.Fill("Sign", 18).Add<Glyph>();
        equation._rest = Part("Rest");
        return equation;

        Label Part(string name)
        {
            var label = new Node(name, line).Write("", Style, Align.Middle).Tone(Look.Ink);
            label.Wrap = false;
            return label;
        }
    }

    public void Ask(int left, int right, int result)
    {
        _left.Text = left.ToString(CultureInfo.InvariantCulture);
        _rest.Text = string.Create(CultureInfo.InvariantCulture, $"{right} = {result}");
        Show(Equation.Operator.Any, Open, Look.Ink);
        _row.Node.Scale = new(MathF.Min(1, MostWidth / _row.Preferred(0)));
    }

    /// <summary>Puts the sign into its place, green when the player knew it.</summary>
    public void Complete(Equation.Operator sign, bool isCorrect)
    {
        Show(sign, Closed, isCorrect ? Right : Wrong);
        _field.Node.PunchScale(0.25f, 0.3f, 1, 0);
    }

    private void Show(Equation.Operator sign, BoxStyle style, Rgba color)
    {
        _sign.Kind = OperatorSign.Of(sign);
        _sign.Color = color;
        _field.Style = style;
    }
}
