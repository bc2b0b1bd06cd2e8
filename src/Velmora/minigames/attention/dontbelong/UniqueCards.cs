namespace Velmora;

/// <summary>The cards of one question: every picture lies there twice but one.</summary>
/// <param name="Single">The picture without a twin.</param>
/// <param name="Cells">A picture for each cell; below 0 it is empty.</param>
public sealed record UniqueCards(int Single, IReadOnlyList<int> Cells)
{
    private const int Empty = -1;

    /// <param name="cells">At least one more than two for each pair.</param>
    /// <param name="collectionSize">At least one more than the pairs.</param>
    public static UniqueCards Make(int pairCount, int cells, int collectionSize, ISeededRandom random)
    {
        var single = random.Range(0, collectionSize);
        var values = new List<int> { single };
        while (values.Count < 2 * pairCount + 1)
        {
            var picture = random.Range(0, collectionSize);
            if (!values.Contains(picture))
                values.AddRange([picture, picture]);
        }
        while (values.Count < cells)
            values.Add(Empty);
        return new(single, random.RandomizeList(values));
    }
}
