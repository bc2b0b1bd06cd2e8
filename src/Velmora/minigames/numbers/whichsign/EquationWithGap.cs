/*
 * Shows an equation whose sign is missing and later fills the gap. On builds the row once, Ask
 * sets the numbers and puts a question mark in the gap, and Complete reveals the sign. The sign
 * either flips in place or flies in from another node, carried by a separate picture that is
 * hidden between flights.
 */
using System.Globalization;

namespace Velmora;

/// <summary>An equation in large letters. A dark disc marks the missing sign until it is shown.</summary>
public sealed class EquationWithGap : Component
{
    private const float FieldSide = 176,
        EqualSide = 84,
        MaxWidth = 640,
        FlightTime = 0.22f;
    private static readonly Rgba Right = "#00FF9F",
        Wrong = "#FF5A4D";
    private static readonly TextStyle Style = TextStyle.Board.At(178);
    /// <summary>
    /// A corner of half the side makes the square a circle.
    /// </summary>
    private static readonly BoxStyle Disc = new() { Fill = Look.Ink, Corner = FieldSide / 2 };

    private Label _left = null!,
        _right = null!,
        _result = null!;
    private SignDisc _field = null!;
    private SpritePicture _flying = null!;
    private Row _row = null!;

    public Node Field => _field.Node;

    /// <summary>
    /// The parts are added to the row in reading order: left number, gap, right number, equals
    /// sign, result.
    /// </summary>
    public static EquationWithGap On(Node node)
    {
        var equation = node.Add<EquationWithGap>();
        var line = node.Fill("Line");
        equation._row = line.Add<Row>();
        equation._row.Align = Corner.Middle;
        equation._row.Spacing = 22;
        equation._left = Part("Left");
        equation._field = SignDisc.On(line.Put("Field", 0, 0, FieldSide, FieldSide), Disc, 0.1f);
        equation._right = Part("Right");
        line.Sprite(OperatorSign.Equal, 0, 0, EqualSide, EqualSide).Color = Look.Ink;
        equation._result = Part("Result");
        // A child of the node and not of the row, so that the row does not lay it out and it can
        // move freely.
        equation._flying = node.Sprite("", 0, 0, FieldSide * 0.8f, FieldSide * 0.8f);
        equation._flying.Color = Right;
        equation._flying.Node.On = false;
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
        (_left.Text, _right.Text, _result.Text) = (Digits(left), Digits(right), Digits(result));
        _field.Show(OperatorSign.Question, Look.Gold);
        _flying.Node.On = false;
        // Must follow the new texts, because the width is measured from them. A row 800 wide is
        // scaled to 640 / 800 = 0.8; one of 640 or less keeps its size.
        _row.Node.Scale = new(MathF.Min(1, MaxWidth / _row.Preferred(0)));
        static string Digits(int number) => number.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>Shows the sign in the gap, in green if the answer was right.</summary>
    /// <param name="from">Node from which the sign moves to the gap; null shows it at once.</param>
    public void Complete(Equation.Operator sign, bool isCorrect, Node? from)
    {
        // The colour depends on isCorrect only when the sign flips in place. A sign that flies is
        // green.
        var key = OperatorSign.Of(sign);
        if (from == null)
        {
            _field.Flip(key, isCorrect ? Right : Wrong);
            return;
        }
        _flying.Key = key;
        var node = _flying.Node;
        // Stops the tweens of an earlier flight before the picture is placed at its new start.
        Tweens.KillAll(node);
        node.On = true;
        node.WorldPosition = from.WorldPosition;
        // The picture is outside the row, so it must shrink to the row's scale itself to match the
        // gap on landing.
        node.ScaleTo(_row.Node.Scale, FlightTime).From(new(1.6f));
        node.MoveWorldTo(Field.WorldPosition, FlightTime)
            .Ease(Ease.InQuad)
            .OnEnd(() =>
            {
                // On landing the picture hands over to the disc, which shows the same sign in the
                // same colour.
                node.On = false;
                _field.Show(key, Right);
                Field.PunchScale(0.2f, 0.2f, 1, 0);
            });
    }
}
