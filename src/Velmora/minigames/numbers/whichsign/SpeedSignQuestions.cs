namespace Velmora;

/// <summary>Draws equations with a missing sign. Exactly one of the four signs makes an equation true.</summary>
public sealed class SpeedSignQuestions(LegacyGameConfig config, ISeededRandom random)
{
    /// <summary>Smallest second operand. With smaller ones, some equations are true with two different signs.</summary>
    public const int SmallestSecondOperand = 3;

    private readonly int _maxNumberRange = config.z;

    /// <param name="Sign">The missing sign, never `Any`.</param>
    public readonly record struct Question(int Left, int Right, int Result, Equation.Operator Sign);

    public Question Next()
    {
        var a = random.Range(0, _maxNumberRange);
        var b = random.Range(SmallestSecondOperand, _maxNumberRange);
        var sign = (Equation.Operator)random.Range(0, a != 0 ? 4 : 2);
        return sign switch
        {
            Equation.Operator.Addition => new Question(a, b, a + b, sign),
            Equation.Operator.Subtraction => new Question(a + b, b, a, sign),
            Equation.Operator.Multiplication => new Question(a, b, a * b, sign),
            _ => new Question(a * b, b, a, sign),
        };
    }
}
