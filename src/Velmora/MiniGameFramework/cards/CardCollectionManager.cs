namespace Velmora;

/// <summary>Holds the stock card collections and deals one of them.</summary>
public sealed class CardCollectionManager : RLConfig, IInitialize
{
    /// <summary>Picture collections; the label "cards/" + name lists the sprites of each.</summary>
    private static readonly string[] Pictures = ["Animals", "Fruits", "Things"];

    private readonly List<CardCollection> _allCollections = [new NumbersCardCollection(), new AlphabetCardCollection()];
    private readonly ISeededRandom MG_Random;
    private readonly ContentStore _content;
    private CardCollection? _lastCollection;

    public CardCollectionManager(ISeededRandom random, ContentStore content, SignalBus signalBus) : base(signalBus) =>
        (MG_Random, _content) = (random, content);

    public void Initialize()
    {
        foreach (var name in Pictures)
            if (_content.Under("cards/" + name) is { Count: > 0 } sprites)
                _allCollections.Add(new ImageCardCollection(name, sprites));
        RLInitComplete();
    }

    /// <summary>Every collection of that kind with enough cards.</summary>
    public List<T> GetAllCollections<T>(int minSize) where T : CardCollection =>
        _allCollections.OfType<T>().Where(collection => collection.size >= minSize).ToList();

    /// <summary>
    /// Deals a collection from the round's random, another one than last time when there is one. When none has enough
    /// cards, the largest of the kind.
    /// </summary>
    public T? GetRandomCollection<T>(int minSize) where T : CardCollection
    {
        var candidates = MG_Random.RandomizeList(GetAllCollections<T>(minSize));
        if (candidates.Count == 0)
        {
            Log.Error($"No {typeof(T).Name} has {minSize} cards");
            return _allCollections.OfType<T>().MaxBy(collection => collection.size);
        }
        var dealt = candidates[0] == _lastCollection ? candidates[Math.Min(1, candidates.Count - 1)] : candidates[0];
        _lastCollection = dealt;
        return dealt;
    }

    /// <summary>The collection that a player chose; a random one when there is none of that name.</summary>
    public ICardCollection? GetCollectionFromModData<T>(IModCardCollection? chosen, int minSize) where T : CardCollection =>
        Find(chosen) ?? GetRandomCollection<T>(minSize);

    /// <summary>For showing a choice: none when there is no such collection.</summary>
    public ICardCollection? GetCollectionPreviewFromModData(IModCardCollection? chosen)
    {
        if (string.IsNullOrEmpty(chosen?.displayName)) Log.Error("Can't preview a random Card Collection");
        return Find(chosen);
    }

    private CardCollection? Find(IModCardCollection? chosen) => _allCollections.Find(collection => collection.displayName == chosen?.displayName);

    /// <summary>Also called at the start of a duel turn, so that both players are dealt the same collections.</summary>
    public override void Reset()
    {
        _lastCollection = null;
        RLInitComplete();
    }
}
