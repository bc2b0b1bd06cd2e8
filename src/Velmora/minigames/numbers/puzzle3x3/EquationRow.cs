/*
 * Draws one equation as three slots with an operator and an equals sign between them. New builds
 * the parts; afterwards SetOperator starts the row afresh, SetHighlighted marks the slot to fill
 * and ShowVerdict frames the row as right or wrong. The row holds no numbers and checks nothing:
 * callers pass in the state and reach the slots through Slot.
 */
namespace Velmora;

/// <summary>Three slots for numbers, with the operator and the equals sign between them.</summary>
public sealed class EquationRow : Component
{
    private const float Side = 156,
        Sign = 92;
    private static readonly Rgba HighlightColor = Look.Cream,
        MutedColor = Look.Cream.WithAlpha(0.45f);
    /// <summary>
    /// Middles of the slots, 271 apart. The signs are centred between them: the first disc starts
    /// at (104 + 375 - 92) / 2 = 193.5.
    /// </summary>
    private static readonly float[] Columns = [104, 375, 646];

    private static readonly BoxStyle Right = new()
    {
        Fill = Look.Mint.WithAlpha(0.32f),
        Corner = 46,
        Border = 6,
        BorderColor = Look.MintText,
        Glow = new(0, 0, 26, Look.MintText.WithAlpha(0.45f)),
    };

    private static readonly BoxStyle Empty = new()
    {
        Fill = Look.Ink.WithAlpha(0.25f),
        Corner = 36,
        Border = 5,
        BorderColor = Look.Cream.WithAlpha(0.42f),
        Dashed = true,
    };

    /// <summary>
    /// Keeps the dashes and corners of Empty, which must be declared above it, because static
    /// fields are set in the order of the text.
    /// </summary>
    private static readonly BoxStyle Next = Empty with
    {
        Fill = Look.Gold.WithAlpha(0.2f),
        BorderColor = Look.Gold,
        Border = 7,
        Glow = Styles.GoldGlow,
    };

    /// <summary>A dark disc keeps the signs readable on any background.</summary>
    private static readonly BoxStyle Disc = new() { Fill = Look.Ink.WithAlpha(0.5f), Corner = Sign / 2 };

    private readonly Box[] _slots = new Box[EquationGridPuzzle.NumbersPerEquation];
    private SpritePicture _operator = null!,
        _equals = null!;
    private Node _right = null!,
        _wrong = null!;
    /// <summary>
    /// The operator given to SetOperator. SetOperatorDisplay leaves it alone, so a sign can be
    /// shown for a while without being lost as Any.
    /// </summary>
    private Equation.Operator _op;

    public static EquationRow New(Node board, int index, float y)
    {
        var node = board.Put($"Equation {index}", 0, y, Look.Width, Side);
        var row = node.Add<EquationRow>();
        row._right = node.Put("Right", 8, -12, Look.Width - 16, Side + 24);
        row._right.AddBox(Right).Hits = false;
        for (var i = 0; i < row._slots.Length; i++)
        {
            // The slots hang on the board, not on the row's node, so they need y themselves and
            // don't move with that node.
            row._slots[i] = board.Put("Slot", Columns[i] - Side / 2, y, Side, Side).AddBox(Empty);
            row._slots[i].Hits = false;
        }
        row._operator = Between(0, OperatorSign.Question);
        row._equals = Between(1, OperatorSign.Equal);
        row._wrong = node.Put("Wrong", 10, -10, Look.Width - 20, Side + 20);
        row._wrong.Add<AnswerFrame>().Corner = 46;
        return row;

        SpritePicture Between(int column, string sign)
        {
            var disc = node.Put("Sign", (Columns[column] + Columns[column + 1] - Sign) / 2, (Side - Sign) / 2, Sign, Sign);
            disc.AddBox(Disc).Hits = false;
            return disc.Sprite(sign, 12, 12, Sign - 24, Sign - 24);
        }
    }

    /// <summary>
    /// The disc around the sign, so that whoever uses the node gets both together.
    /// </summary>
    public Node OperatorNode => _operator.Node.Parent!;

    public Node Slot(int index) => _slots[index].Node;

    public void SetOperator(Equation.Operator op)
    {
        _op = op;
        SetOperatorDisplay(op);
        // Takes away the frames of an earlier verdict and turns an unequal sign back into an
        // equals sign.
        ShowVerdict(null);
    }

    /// <summary>Shows the operator. Any is a question mark.</summary>
    public void SetOperatorDisplay(Equation.Operator op) => _operator.Key = OperatorSign.Of(op);

    /// <param name="next">Index of the slot to fill next; negative for none.</param>
    /// <param name="late">True when time is short: the next slot pulses.</param>
    public void SetHighlighted(bool on, int next, bool hasResult, bool late)
    {
        _operator.Color = _equals.Color = on ? HighlightColor : MutedColor;
        // A row with an open operator may still show the sign that once fitted. Without a result
        // it goes back to the question mark.
        if (_op == Equation.Operator.Any && !hasResult)
            SetOperatorDisplay(_op);
        for (var i = 0; i < _slots.Length; i++)
        {
            // A negative next matches no slot, so all of them become Empty.
            _slots[i].Style = i == next ? Next : Empty;
            // Called for each slot, so that the pulse also stops on the one that was next before.
            _slots[i].Node.Breathe(late && i == next, 1.1f, 0.5f);
        }
    }

    /// <param name="right">Null removes the verdict.</param>
    public void ShowVerdict(bool? right)
    {
        (_right.On, _wrong.On) = (right == true, right == false);
        // Only a wrong row shows the unequal sign; null and true both give the equals sign.
        _equals.Key = right == false ? OperatorSign.Unequal : OperatorSign.Equal;
        if (right is { } known)
            (known ? _right : _wrong).ScaleTo(1, 0.25f).From(new(0.9f)).Ease(Ease.OutBack);
    }
}
