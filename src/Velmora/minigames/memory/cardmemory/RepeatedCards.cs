namespace Velmora;

/// <summary>Deals one card after the other; about every second one is the same again.</summary>
/// <param name="collectionSize">Two or more.</param>
public sealed class RepeatedCards(int collectionSize, ISeededRandom random)
{
    private const int MaxAlike = 4;

    private int _alike;
    private bool? _last;

    public int Card { get; private set; }

    /// <summary>The card is the one that lay there before.</summary>
    public bool Same { get; private set; }

    /// <summary>The card to remember.</summary>
    public int First() => Card = random.Range(0, collectionSize);

    /// <summary>The same answer is never right more than four times in a row after the first one.</summary>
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
