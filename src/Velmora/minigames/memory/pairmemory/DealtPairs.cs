namespace Velmora;

/// <summary>Chooses the card for each cell. Each card is there twice, except one if the number of cells is odd.</summary>
public static class DealtPairs
{
    /// <param name="collectionSize">Number of cards to choose from, at least half the number of cells.</param>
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
