namespace Velmora;

/// <summary>The operators as the games draw them: all of one weight.</summary>
public static class OperatorSign
{
    public const string Question = "signs/question",
        Equal = "signs/equal",
        Unequal = "signs/unequal";

    /// <summary>Key of the drawing; a question mark where any may stand.</summary>
    public static string Of(Equation.Operator op) =>
        op switch
        {
            Equation.Operator.Addition => "signs/plus",
            Equation.Operator.Subtraction => "signs/minus",
            Equation.Operator.Multiplication => "signs/times",
            Equation.Operator.Division => "signs/divide",
            _ => Question,
        };

    /// <summary>An expression with the signs of print in place of the typewriter's. Words stay as they are.</summary>
    public static string InPrint(string expression) =>
        expression.Any(char.IsAsciiDigit) ? expression.Replace('-', '−').Replace('x', '×').Replace('/', '÷') : expression;
}
