namespace Velmora;

/// <summary>
/// One question: a row of cards of which one goes missing, and the answers. Of these only the missing card was in the row.
/// </summary>
public sealed record FunnelCards(int Missing, List<int> Row, List<int> Answers)
{
    /// <summary>So many different cards a row and its answers need.</summary>
    public static int Needed(int count) => 2 * count - 1;

    /// <summary>The longest row for a collection of that size.</summary>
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
