using System.Globalization;

namespace Velmora;

/// <summary>Draws chains of small sums and differences with the result 1, 2 or 3.</summary>
/// <param name="terms">Number of drawn terms. Further ones are added to reach the result.</param>
/// <param name="colors">Number of colours from which those of the three answers are drawn.</param>
public sealed class NonplussedQuestions(int terms, int colors, ISeededRandom random)
{
    public const int Answers = 3;
    private const int MaxStep = 3;

    /// <summary>Limit for the intermediate results of a chain.</summary>
    public int Lowest => (1 - MaxStep) * (terms / 2);

    /// <inheritdoc cref="Lowest"/>
    public int Highest => MaxStep + (MaxStep - 1) * (Math.Max(terms - 1, 0) / 2);

    /// <param name="Colors">Index of each answer's colour.</param>
    /// <param name="Values">Numbers on the answers.</param>
    public sealed record Question(IReadOnlyList<int> Chain, IReadOnlyList<int> Colors, IReadOnlyList<int> Values, int Value)
    {
        public int Correct => Values.ToList().IndexOf(Value);

        /// <summary>The chain as a text such as "3 - 2 + 2 - 1".</summary>
        public string Text
        {
            get
            {
                var text = string.Concat(Chain.Select((term, i) => term.ToString(i > 0 ? "+0;-0" : "0", CultureInfo.InvariantCulture)));
                return string.Join(' ', text.ToCharArray());
            }
        }
    }

    public Question Next()
    {
        var shown = random.RandomizeList(Enumerable.Range(0, colors));
        var value = random.Range(1, Answers + 1);
        var chain = new List<int>();
        for (var i = 0; i < terms; i++)
            chain.Add((i % 2 == 0 ? 1 : -1) * random.Range(1, MaxStep + 1));
        chain.AddRange(Steps(value - chain.Sum()));
        return new(chain, shown[..Answers], random.RandomizeList(Enumerable.Range(1, Answers)), value);
    }

    private static IEnumerable<int> Steps(int difference)
    {
        for (; Math.Abs(difference) > MaxStep; difference -= Math.Sign(difference) * MaxStep)
            yield return Math.Sign(difference) * MaxStep;
        if (difference != 0)
            yield return difference;
    }
}
