namespace Velmora;

/// <summary>Which card of a collection lies in each cell: every one twice, except one when the number of cells is odd.</summary>
public static class DealtPairs
{
    /// <param name="collectionSize">At least half the cells.</param>
    public static List<int> Make(int cells, int collectionSize, ISeededRandom random)
    {
        var values = new List<int>();
        while (values.Count < cells)
        {
            var value = random.Range(0, collectionSize);
            if (values.Contains(value))
                continue;
            values.Add(value);
            values.Add(value);
        }
        return random.RandomizeList(values)[..cells];
    }
}
