using Material.Icons;

namespace Velmora;

/// <summary>The operators as the games draw them.</summary>
public static class OperatorSign
{
    public static MaterialIconKind Of(Equation.Operator op) => op switch
    {
        Equation.Operator.Addition => MaterialIconKind.PlusThick,
        Equation.Operator.Subtraction => MaterialIconKind.MinusThick,
        Equation.Operator.Multiplication => MaterialIconKind.CloseThick,
        Equation.Operator.Division => MaterialIconKind.Division,
        _ => MaterialIconKind.Help,
    };
}
