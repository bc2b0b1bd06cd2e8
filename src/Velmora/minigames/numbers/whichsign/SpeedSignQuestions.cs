namespace Velmora;

/// <summary>Makes equations with a missing sign. Exactly one of the four signs makes each of them true.</summary>
public sealed class SpeedSignQuestions(LegacyGameConfig config, ISeededRandom random)
{
    /// <summary>From here on no equation holds with two different signs.</summary>
    public const int SmallestSecondOperand = 3;

    private readonly int _maxNumberRange = config.z;

    /// <param name="Sign">Never any.</param>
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
