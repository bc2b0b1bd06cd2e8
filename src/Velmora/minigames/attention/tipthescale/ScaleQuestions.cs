namespace Velmora;

/// <summary>Places things on scales so that all scales together show which thing is the heaviest.</summary>
/// <param name="scales">Number of scales in the second half of the round. The first half has two fewer.</param>
/// <param name="objects">Number of things in the second half. The first half has one fewer.</param>
/// <param name="items">Number of items from which the things are drawn.</param>
public sealed class ScaleQuestions(int scales, int objects, int questions, int items, ISeededRandom random)
{
    /// <summary>Number of places in the row of answers.</summary>
    public const int Places = 4;

    private const int None = -1;

    // Weights from left to right, two places for each pan. `Next` may reverse an array, which then stays reversed for later questions.
    private readonly List<int[]> required22 =
    [
        [1, None, None, 3],
    ];
    private readonly List<int[]> required33 =
    [
        [5, None, None, 3],
        [3, None, None, 1],
    ];
    private readonly List<int[]> varied33 =
    [
        [5, None, 3, 1],
        [5, None, 3, 3],
        [3, None, 1, 1],
    ];
    private readonly List<int[]> false33 =
    [
        [3, None, 1, 5],
        [3, None, 5, 5],
    ];
    private readonly List<int[]> required43 =
    [
        [7, None, 1, 5],
        [7, None, None, 5],
        [5, None, None, 3],
    ];
    private readonly List<int[]> varied43 =
    [
        [7, None, None, 3],
        [5, None, 1, 3],
        [7, None, 1, 1],
        [3, None, 1, 1],
    ];
    private readonly List<int[]> false43 =
    [
        [3, None, 5, 1],
        [5, None, 3, 3],
        [3, None, 1, 5],
    ];

    private List<int> _answerPlaces = [.. Enumerable.Range(0, Places)];
    private int _asked;

    /// <param name="Item">Index of the item that is shown.</param>
    public readonly record struct Thing(int Weight, int Item);

    /// <summary>The things on both pans. One side is always heavier.</summary>
    public sealed record Scale(IReadOnlyList<Thing> Left, IReadOnlyList<Thing> Right)
    {
        public bool RightIsHeavier => Right.Sum(thing => thing.Weight) > Left.Sum(thing => thing.Weight);
    }

    /// <param name="Answers">The things to choose from, in the order of the answers.</param>
    /// <param name="Heaviest">Index of the right answer.</param>
    public sealed record Question(IReadOnlyList<Thing> Answers, int Heaviest, IReadOnlyList<Scale> Scales);

    public Question Next()
    {
        var firstHalf = questions * 0.5f > _asked++;
        var scaleCount = firstHalf ? scales - 2 : scales;
        var symbolCount = firstHalf ? objects - 1 : objects;

        _answerPlaces = random.RandomizeList(_answerPlaces);
        var shuffled = random.RandomizeList(Enumerable.Range(0, items));
        var things = Enumerable.Range(0, symbolCount).Select(i => new Thing(2 * i + 1, shuffled[i])).ToList();
        var row = things.OrderBy(thing => _answerPlaces[thing.Weight / 2]).ToList();

        var placements = Placements(scaleCount, symbolCount);
        return new(row, row.IndexOf(things[^1]), [.. placements.Select((placement, i) => Load(placement, i % 2 == 1))]);

        Scale Load(int[] placement, bool turned)
        {
            if (random.Range(0, 10) >= 6 && placement[2] >= 0)
                (placement[2], placement[3]) = (placement[3], placement[2]);
            if (turned)
                Array.Reverse(placement);
            return new(Pan(placement[0], placement[1]), Pan(placement[3], placement[2]));
        }

        List<Thing> Pan(int first, int second) => second > 0 ? [Of(first), Of(second)] : [Of(first)];

        Thing Of(int weight) => things[weight / 2];
    }

    private List<int[]> Placements(int scaleCount, int symbolCount)
    {
        var (required, varied, wrong) = symbolCount switch
        {
            2 => (required22, [], []),
            3 => (required33, varied33, false33),
            _ => (required43, varied43, false43),
        };
        required = random.RandomizeList(required);
        varied = random.RandomizeList(varied);
        wrong = random.RandomizeList(wrong);

        var chosen = new List<int[]>();
        for (var i = 0; i < scaleCount; i++)
        {
            var proves = i < 2 || i == 2 && scaleCount >= 5 || varied.Count == 0;
            var kind =
                proves ? required
                : i % 2 == 0 && random.Range(0, 10) > 6 ? wrong
                : varied;
            chosen.Add(kind[i % kind.Count]);
        }
        return random.RandomizeList(chosen);
    }
}
