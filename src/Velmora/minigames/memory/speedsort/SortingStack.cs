namespace Velmora;

/// <summary>The cards of one question from the bottom up: 0 for the left sample, 1 for the right one.</summary>
/// <param name="Left">Index of the item that is the left sample.</param>
public sealed record SortingStack(int[] Sides, int Left, int Right)
{
    /// <param name="items">Number of items from which the two samples are drawn.</param>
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
