namespace Velmora;

/// <summary>Throws the dice: those that add and those that take away, with a difference that one of the answers shows.</summary>
public sealed class SliceAndDiceQuestions(MG_SliceAndDice.SliceAndDiceConfig config, ISeededRandom random)
{
    /// <summary>0 to 9.</summary>
    public const int Answers = 10;

    /// <param name="Delays">Seconds after which each answer appears.</param>
    public sealed record Question(IReadOnlyList<int> Positive, IReadOnlyList<int> Negative, int Answer, IReadOnlyList<float> Delays);

    public Question Next()
    {
        var delays = new float[Answers];
        for (var i = 0; i < Answers; i++)
            delays[i] = random.Range(0, 0.3f);

        var negative = new int[random.Range(config.redDiceCountMin, config.redDiceCountMax)];
        for (var i = 0; i < negative.Length; i++)
            negative[i] = random.Range(config.minDiceValue, config.maxDiceValue);
        var answer = random.Range(negative.Length == 0 ? config.maxDiceValue : 0, config.maxAnswerValue);

        var positive = new List<int>();
        for (var missing = negative.Sum() + answer; missing > 0; missing -= positive[^1])
            positive.Add(random.Range(1, Math.Min(missing + 1, config.maxDiceValue)));

        // Each die takes one more draw: games that were sent before depend on it.
        for (var i = 0; i < positive.Count + negative.Length; i++)
            random.Next(1f);
        return new(positive, negative, answer, delays);
    }
}
