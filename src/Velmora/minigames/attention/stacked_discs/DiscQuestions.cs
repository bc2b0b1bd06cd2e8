namespace Velmora;

/// <summary>Makes stacks of coloured discs with gaps, and picks the one to find.</summary>
/// <param name="numberOfDisks">Number of visible discs in each stack of the first questions. Later ones show one more.</param>
public sealed class DiscQuestions(int numberOfDisks, ISeededRandom random)
{
    public const int Stacks = 4,
        FewestDiscs = 3;

    /// <summary>Colours of the discs. Each stack has as many slots as there are colours.</summary>
    public static readonly string[] Colors = ["violet", "gold", "coral", "mint", "pink", "leaf"];

    private const int EasyQuestions = 3;

    private int _asked;

    /// <param name="Stacks">Colour index of the disc in each slot from the bottom up; null for a gap.</param>
    /// <param name="Correct">Index of the stack to find.</param>
    public sealed record Question(IReadOnlyList<int?>[] Stacks, int Correct)
    {
        /// <summary>True for each stack that looks like the right one. Two may, if the discs in which they differ are missing.</summary>
        public bool IsRight(int stack) => Stacks[stack].SequenceEqual(Stacks[Correct]);
    }

    public Question Next()
    {
        var order = random.RandomizeList(Enumerable.Range(0, Stacks));
        var correct = order[random.Next(Stacks)];
        var shown = ++_asked > EasyQuestions ? numberOfDisks + 1 : numberOfDisks;
        var stacks = new IReadOnlyList<int?>[Stacks];
        var used = new List<List<int?>>();
        foreach (var stack in order)
        {
            var discs = GetUniqueRandomSequence(used);
            // Store a copy, because the gaps come next.
            used.Add([.. discs]);
            foreach (var slot in Missing(shown))
                discs[slot] = null;
            stacks[stack] = discs;
        }
        return new(stacks, correct);
    }

    private List<int?> GetUniqueRandomSequence(List<List<int?>> used)
    {
        while (true)
        {
            var sequence = random.RandomizeList(Enumerable.Range(0, Colors.Length).Select(color => (int?)color));
            if (!used.Exists(other => other.SequenceEqual(sequence)))
                return sequence;
        }
    }

    /// <summary>Slots to leave empty. The lowest disc always stays.</summary>
    private int[] Missing(int shown)
    {
        var last = Colors.Length - 1;
        switch (shown)
        {
            case 5:
                return [1 + random.Next() % last];
            case 4:
                return [last, 1 + random.Next() % Stacks];
            case 3:
                var second = random.Next() % 2 == 1;
                return second ? [last, 2, Stacks] : [last, 1, Stacks - 1 + random.Next() % 2];
            default:
                return [];
        }
    }
}
