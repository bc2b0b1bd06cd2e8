namespace Velmora;

/// <summary>Deals cards. About every second one is the same as the one before.</summary>
/// <param name="collectionSize">Number of different cards, at least 2.</param>
public sealed class RepeatedCards(int collectionSize, ISeededRandom random)
{
    private const int MaxAlike = 4;

    private int _alike;
    private bool? _last;

    public int Card { get; private set; }

    /// <summary>True if the current card is the same as the previous one.</summary>
    public bool Same { get; private set; }

    public int First() => Card = random.Range(0, collectionSize);

    /// <summary>Deals the next card. The same answer is right at most four times in a row.</summary>
    public int Next()
    {
        Same = random.Next(100) > 50;
        _alike = Same == _last ? _alike + 1 : 0;
        if (_alike == MaxAlike)
            (Same, _alike) = (!Same, 0);
        _last = Same;
        var before = Card;
        while (!Same && Card == before)
            Card = random.Range(0, collectionSize);
        return Card;
    }
}
