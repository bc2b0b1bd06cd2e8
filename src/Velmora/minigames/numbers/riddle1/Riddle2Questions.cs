namespace Velmora;

/// <summary>
/// Draws riddles: rows of sums in which pictures stand for numbers. Each row adds an unknown, and the last one asks for its sum.
/// </summary>
/// <param name="pictures">Number of pictures, at least one for each unknown.</param>
/// <param name="shuffle">Random for the pictures. They are not part of the riddle, so they must not take draws from `random`.</param>
public sealed class Riddle2Questions(MG_riddle2.Riddle2Config config, int pictures, ISeededRandom random, ISeededRandom shuffle)
{
    public const int Answers = 4;

    private readonly int _unknowns = config.numberOfUnknowns;
    private readonly List<int> _unused = [];

    public readonly record struct Term(int Coefficient, int Unknown);

    public sealed record Row(IReadOnlyList<Term> Terms, int Total);

    /// <param name="Pictures">Index of the picture for each unknown.</param>
    public sealed record Question(IReadOnlyList<Row> Rows, IReadOnlyList<int> Values, IReadOnlyList<int> Pictures, int FirstAnswer)
    {
        public int Answer => Rows[^1].Total;
        public int Correct => Answer - FirstAnswer;
    }

    /// <summary>First and last unknown in a row.</summary>
    public static (int From, int To) Span(int row, int unknowns) => row == unknowns ? (0, unknowns - 1) : (Math.Max(row - 1, 0), row);

    public Question Next(int index)
    {
        var values = new int[_unknowns];
        for (var u = 0; u < _unknowns; u++)
            values[u] = random.Range(1, config.maxNumberRange + 1);
        var shown = Pictures(index);

        var rows = new Row[_unknowns + 1];
        var above = new int[_unknowns];
        for (var r = 0; r < rows.Length; r++)
        {
            for (var u = 0; u < _unknowns; u++)
            {
                var coefficient = random.Range(2, config.maxNumberRange + 1);
                above[u] = coefficient == above[u] ? coefficient + 1 : coefficient;
            }
            var (from, to) = Span(r, _unknowns);
            var terms = Enumerable.Range(from, to - from + 1).Select(u => new Term(above[u], u)).ToArray();
            rows[r] = new(terms, terms.Sum(term => term.Coefficient * values[term.Unknown]));
        }
        return new(rows, values, shown, Math.Max(rows[^1].Total - random.Range(0, Answers), 1));
    }

    /// <summary>Chooses different pictures for the unknowns. A picture is not used again until all others were shown.</summary>
    private int[] Pictures(int index)
    {
        if (_unused.Count < _unknowns)
        {
            _unused.Clear();
            _unused.AddRange(shuffle.RandomizeList(Enumerable.Range(0, pictures)));
        }
        var shown = Enumerable.Range(index, _unknowns).Select(at => _unused[at % _unused.Count]).ToArray();
        _unused.RemoveAll(shown.Contains);
        return shown;
    }
}
