namespace Velmora;

/// <summary>Scatters circles and asks for one of them.</summary>
public sealed class BackgroundQuestions(int circles, ISeededRandom random)
{
    public const int Cells = 15,
        Columns = 4,
        Rows = 4;

    /// <param name="Correct">Number of the circle to find.</param>
    /// <param name="Places">The cell of each circle.</param>
    public sealed record Question(int Correct, IReadOnlyList<int> Places);

    public Question Next()
    {
        var correct = random.Next(circles);
        var shuffled = Enumerable.Range(0, Cells).OrderBy(_ => random.Next(1f)).ToList();
        return new(correct, shuffled[..circles]);
    }
}
