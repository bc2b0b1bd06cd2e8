namespace Velmora;

/// <summary>The cards of one question: every picture is there twice, except one.</summary>
/// <param name="Single">The picture without a twin.</param>
/// <param name="Cells">Number of the picture in each cell; negative for an empty cell.</param>
public sealed record UniqueCards(int Single, IReadOnlyList<int> Cells)
{
    private const int Empty = -1;

    /// <param name="cells">Number of cells. Needs at least `2 * pairCount + 1`.</param>
    /// <param name="collectionSize">Number of pictures to choose from. Needs at least `pairCount + 1`.</param>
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
