namespace Velmora;

/// <summary>Draws the dice to add and to subtract. Their difference is always one of the answers.</summary>
public sealed class SliceAndDiceQuestions(MG_SliceAndDice.SliceAndDiceConfig config, ISeededRandom random)
{
    /// <summary>Number of answers: the digits from 0 to 9.</summary>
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

        // One unused draw for each die. Without it, stored seeds would give other puzzles.
        for (var i = 0; i < positive.Count + negative.Length; i++)
            random.Next(1f);
        return new(positive, negative, answer, delays);
    }
}
