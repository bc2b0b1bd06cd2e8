using Material.Icons;

namespace Velmora;

/// <summary>Three places for numbers with the operator and the equals sign between them.</summary>
public sealed class EquationRow : Component
{
    private const float Side = 158, Sign = 74;
    private static readonly Rgba HighlightColor = Look.Cream, MutedColor = Look.Cream.WithAlpha(0.45f);
    private static readonly BoxStyle Right = Frame(Look.Mint, 0.3f), Wrong = Frame(Look.Coral, 0.7f);
    private static readonly float[] Columns = [104, 375, 646];
    private static readonly BoxStyle Empty = new()
    {
        Fill = Look.Ink.WithAlpha(0.22f),
        Corner = 32,
        Border = 4,
        BorderColor = Look.Cream.WithAlpha(0.35f),
        Dashed = true,
    };
    private static readonly BoxStyle Next = Empty with { BorderColor = Look.Gold, Border = 6, Glow = Styles.GoldGlow };

    private readonly Box[] _slots = new Box[EquationGridPuzzle.NumbersPerEquation];
    private Glyph _operator = null!, _equals = null!;
    private Box _verdict = null!;
    private Equation.Operator _op;

    public static EquationRow New(Node board, int index, float y)
    {
        var node = board.Put($"Equation {index}", 0, y, Look.Width, Side);
        var row = node.Add<EquationRow>();
        row._verdict = node.Put("Verdict", 12, -10, Look.Width - 24, Side + 20).Dress(Right);
        row._verdict.Hits = false;
        for (var i = 0; i < row._slots.Length; i++)
        {
            row._slots[i] = board.Put("Slot", Columns[i] - Side / 2, y, Side, Side).Dress(Empty);
            row._slots[i].Hits = false;
        }
        row._operator = node.Sign(
            MaterialIconKind.PlusThick,
            HighlightColor,
            (Columns[0] + Columns[1] - Sign) / 2,
            (Side - Sign) / 2,
            Sign
        );
        row._equals = node.Sign(MaterialIconKind.Equal, HighlightColor, (Columns[1] + Columns[2] - Sign) / 2, (Side - Sign) / 2, Sign);
        return row;
    }

    public Node OperatorNode => _operator.Node;

    public Node Slot(int index) => _slots[index].Node;

    public void SetOperator(Equation.Operator op)
    {
        _op = op;
        SetOperatorDisplay(op);
        ShowVerdict(null);
    }

    /// <summary>Any is a question mark.</summary>
    public void SetOperatorDisplay(Equation.Operator op) => _operator.Kind = OperatorSign.Of(op);

    /// <param name="next">The place that is filled next; none below 0.</param>
    public void SetHighlighted(bool on, int next, bool hasResult)
    {
        _operator.Color = _equals.Color = on ? HighlightColor : MutedColor;
        if (_op == Equation.Operator.Any && !hasResult) SetOperatorDisplay(_op);
        for (var i = 0; i < _slots.Length; i++) _slots[i].Style = i == next ? Next : Empty;
    }

    /// <param name="right">None while there is nothing to judge.</param>
    public void ShowVerdict(bool? right)
    {
        _verdict.Node.On = right != null;
        if (right == null) return;
        _verdict.Style = right == true ? Right : Wrong;
        _verdict.Node.ScaleTo(1, 0.25f).From(new(0.9f)).Ease(Ease.OutBack);
    }

    private static BoxStyle Frame(Rgba color, float fill) =>
        new()
        {
            Fill = color.WithAlpha(fill),
            Corner = 42,
            Border = 5,
            BorderColor = color,
        };
}
