using R3;

namespace Velmora;

/// <summary>
/// The cards that a round is played with: the collection that the player chose, when it has enough, or else stock collections by
/// chance.
/// </summary>
/// <param name="game">The cards and their pictures end with it.</param>
public sealed class GameCards(CardCollectionManager collections, MG_card.CardFactory factory, Component game)
{
    private readonly List<MG_card> _dealt = [];

    /// <summary>What the player chose, when it has enough.</summary>
    public ICardCollection? Chosen { get; private set; }

    /// <summary>In the order in which they were dealt.</summary>
    public IReadOnlyList<MG_card> Dealt => _dealt;

    /// <param name="atLeast">A smaller collection is not played with.</param>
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

    /// <summary>What to deal from; without a choice another one each time, drawn from the round's random.</summary>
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
