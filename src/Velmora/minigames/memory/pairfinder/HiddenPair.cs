namespace Velmora;

/// <summary>The cards of one question: all are different, except one pair.</summary>
/// <param name="Twice">The card of the pair.</param>
public sealed record HiddenPair(int Twice, List<int> Cards)
{
    /// <param name="collectionSize">Number of cards to choose from, at least `count - 1`.</param>
    public static HiddenPair Make(int count, int collectionSize, ISeededRandom random)
    {
        var twice = random.Range(0, collectionSize);
        var cards = new List<int> { twice, twice };
        while (cards.Count < count)
        {
            var card = random.Range(0, collectionSize);
            if (!cards.Contains(card))
                cards.Add(card);
        }
        return new(twice, random.RandomizeList(cards));
    }
}
