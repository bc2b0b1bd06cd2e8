namespace Velmora;

/// <summary>The cards of one question: for each, from the lowest up, whether it belongs to the left (0) or the right (1) sample.</summary>
/// <param name="Left">Number of the item at the left.</param>
public sealed record SortingStack(int[] Sides, int Left, int Right)
{
    /// <param name="items">How many there are to choose the two samples from.</param>
    public static SortingStack Make(int cards, int items, ISeededRandom random)
    {
        var sides = new int[cards];
        for (var i = 0; i < cards; i++)
            sides[i] = i % 2;
        for (var i = 0; i < cards; i++)
        {
            var other = (i + random.Range(1, cards)) % cards;
            (sides[i], sides[other]) = (sides[other], sides[i]);
        }
        var left = random.Range(0, items);
        return new(sides, left, (left + random.Range(1, items)) % items);
    }
}
