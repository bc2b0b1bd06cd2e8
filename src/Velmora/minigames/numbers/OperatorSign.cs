namespace Velmora;

/// <summary>Keys of the drawn operators.</summary>
public static class OperatorSign
{
    public const string Question = "signs/question",
        Equal = "signs/equal",
        Unequal = "signs/unequal";

    /// <summary>Key of the operator's drawing. Any is a question mark.</summary>
    public static string Of(Equation.Operator op) =>
        op switch
        {
            Equation.Operator.Addition => "signs/plus",
            Equation.Operator.Subtraction => "signs/minus",
            Equation.Operator.Multiplication => "signs/times",
            Equation.Operator.Division => "signs/divide",
            _ => Question,
        };

    /// <summary>Replaces '-', 'x' and '/' with their typographic signs. Texts without digits stay as they are.</summary>
    public static string InPrint(string expression) =>
        expression.Any(char.IsAsciiDigit) ? expression.Replace('-', '−').Replace('x', '×').Replace('/', '÷') : expression;
}
