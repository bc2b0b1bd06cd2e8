namespace Velmora;

/// <summary>Makes equations with a missing sign. Exactly one of the four signs makes each of them true.</summary>
public sealed class SpeedSignQuestions(LegacyGameConfig config, ISeededRandom random)
{
    /// <summary>From here on no equation holds with two different signs.</summary>
    public const int SmallestSecondOperand = 3;

    private readonly int _maxNumberRange = config.z;

    /// <param name="Sign">0 plus, 1 minus, 2 times, 3 divide.</param>
    public readonly record struct Question(int Left, int Right, int Result, int Sign)
    {
        public char SignText => "+-x/"[Sign];
    }

    public Question Next()
    {
        var a = random.Range(0, _maxNumberRange);
        var b = random.Range(SmallestSecondOperand, _maxNumberRange);
        var sign = random.Range(0, a != 0 ? 4 : 2);
        return sign switch
        {
            0 => new Question(a, b, a + b, sign),
            1 => new Question(a + b, b, a, sign),
            2 => new Question(a, b, a * b, sign),
            _ => new Question(a * b, b, a, sign),
        };
    }
}
