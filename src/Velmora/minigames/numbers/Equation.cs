namespace Velmora;

/// <summary>An equation of three numbers: n1 operator n2 = n3.</summary>
public struct Equation
{
    public enum Operator
    {
        Addition,
        Subtraction,
        Multiplication,
        Division,
        Any,
    }

    /// <summary>Order from which the operator is drawn if `op` is Any. Another order would change the seeded puzzles.</summary>
    public static IReadOnlyList<Operator> AllExplicitOperators { get; } =
    [Operator.Addition, Operator.Division, Operator.Multiplication, Operator.Subtraction];

    /// <summary>The operator of the equation. With Any, each operator is accepted.</summary>
    public Operator op;

    public Operator realOperator;

    public int n1;
    public int n2;
    public int n3;

    /// <summary>
    /// Draws three numbers that fit the operator in some order. For a subtraction they are a sum, and for a division a product.
    /// </summary>
    public int[] GenerateNumbers(int minNumberRange, int maxNumberRange, ISeededRandom random)
    {
        realOperator = op == Operator.Any ? AllExplicitOperators[random.Range(0, 4)] : op;
        n1 = random.Range(minNumberRange, maxNumberRange);
        n2 = random.Range(minNumberRange, maxNumberRange);
        if (n2 is 0 or 1)
            n2 = random.Range(2, maxNumberRange);
        n3 = realOperator is Operator.Multiplication or Operator.Division ? n1 * n2 : n1 + n2;
        return [n1, n2, n3];
    }

    public readonly bool isCorrect(int x, int y, int result) => FittingOperator(x, y, result) != Operator.Any;

    /// <summary>The operator with which x and y give the result; Any if there is none.</summary>
    public readonly Operator FittingOperator(int x, int y, int result)
    {
        if (Allows(Operator.Addition) && x + y == result)
            return Operator.Addition;
        if (Allows(Operator.Subtraction) && x - y == result)
            return Operator.Subtraction;
        if (Allows(Operator.Multiplication) && x * y == result)
            return Operator.Multiplication;
        if (Allows(Operator.Division) && y != 0 && x == y * result)
            return Operator.Division;
        return Operator.Any;
    }

    private readonly bool Allows(Operator candidate) => op == candidate || op == Operator.Any;
}

public static class EquationExtensions
{
    private static readonly VelmoraRandom Chance = new();

    /// <summary>Converts a sign to an operator. 'v' is a random one, 'w' a random one or Any, and unknown signs are an addition.</summary>
    public static Equation.Operator OperatorForChar(char sign) =>
        sign switch
        {
            '-' => Equation.Operator.Subtraction,
            '/' => Equation.Operator.Division,
            'x' => Equation.Operator.Multiplication,
            '?' => Equation.Operator.Any,
            'v' => (Equation.Operator)Chance.Range(0, 4),
            'w' => (Equation.Operator)Chance.Range(0, 5),
            _ => Equation.Operator.Addition,
        };
}
