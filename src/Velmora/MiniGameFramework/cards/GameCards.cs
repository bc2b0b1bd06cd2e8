using R3;

namespace Velmora;

/// <summary>
/// The cards of a round. They come from the collection that the player chose, or from random built-in ones if that is too small.
/// </summary>
/// <param name="game">The owner. When it is destroyed, its cards and pictures are released.</param>
public sealed class GameCards(CardCollectionManager collections, MG_card.CardFactory factory, Component game)
{
    private readonly List<MG_card> _dealt = [];

    /// <summary>The collection that the player chose. Null if it has too few cards.</summary>
    public ICardCollection? Chosen { get; private set; }

    /// <summary>All cards in the order in which they were dealt.</summary>
    public IReadOnlyList<MG_card> Dealt => _dealt;

    /// <param name="atLeast">Minimum number of cards. A smaller collection is ignored.</param>
    public async Task Load(IModCardCollection? choice, int atLeast)
    {
        if (choice is null or { isCustom: false, displayName: null or "" })
            return;
        var found = await collections.GetCollectionFromModData<CardCollection>(choice, 0, game);
        Disposable.Create(() => collections.ReleaseCollection(found as CustomImageCardCollection, game)).In(game.UntilDestroyed);
        if (found?.size >= atLeast)
        {
            Chosen = found;
        }
        else
        {
            Log.Error(
                "Error: card collection does not have enough items! Reverting to default behaviour"
                    + $" - Required: {atLeast}, itemCount: {found?.size}"
            );
        }
    }

    /// <summary>The collection for the next cards: the chosen one, or a new random one at each call.</summary>
    public ICardCollection Collection<T>(int atLeast)
        where T : CardCollection => Chosen ?? collections.GetRandomCollection<T>(atLeast)!;

    public MG_card Deal(Node place, ICardCollection collection, int index)
    {
        var card = factory.Create(place, collection.CardType);
        card.CardCollection = collection;
        card.index = index;
        _dealt.Add(card);
        return card;
    }

    public void Clear()
    {
        foreach (var card in _dealt)
            card.Dispose();
        _dealt.Clear();
    }
}
