namespace Velmora;

/// <summary>
/// One question: a row of cards, one of which will be missing, and the answers. Only one answer was in the row: the missing card.
/// </summary>
public sealed record FunnelCards(int Missing, List<int> Row, List<int> Answers)
{
    /// <summary>Number of different cards that a row of this length and its answers need.</summary>
    public static int Needed(int count) => 2 * count - 1;

    /// <summary>Longest row that a collection of this size is enough for.</summary>
    public static int Enough(int size) => size / 2 + size % 2;

    public static FunnelCards Make(int count, int collectionSize, ISeededRandom random)
    {
        var missing = random.Range(0, collectionSize);
        var row = Deal([]);
        return new(missing, row, Deal(row));

        List<int> Deal(List<int> seen)
        {
            var cards = new List<int> { missing };
            while (cards.Count < count)
            {
                var card = random.Range(0, collectionSize);
                if (!cards.Contains(card) && !seen.Contains(card))
                    cards.Add(card);
            }
            return random.RandomizeList(cards);
        }
    }
}
