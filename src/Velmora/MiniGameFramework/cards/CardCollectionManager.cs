using SkiaSharp;

namespace Velmora;

/// <summary>Manages the built-in card collections and creates collections from players' pictures.</summary>
public sealed class CardCollectionManager : RLConfig, IInitialize
{
    /// <summary>The built-in picture collections. The content label "cards/" + name lists the sprites of each.</summary>
    private static readonly string[] Pictures = ["Animals", "Fruits", "Things", "Shapes"];

    /// <summary>
    /// Maximum number of pictures in a player's collection. An opponent may list thousands, and the round would wait for all of
    /// them.
    /// </summary>
    private const int MaxPictures = 200;

    private readonly List<CardCollection> _allCollections = [new NumbersCardCollection(), new AlphabetCardCollection()];
    private readonly ISeededRandom MG_Random;
    private readonly ContentStore _content;
    private readonly TextureManager _mgTextureManager;
    private readonly ConfigurableMinigameAssetManager _assetManager;
    private CardCollection? _lastCollection;

    public CardCollectionManager(
        ISeededRandom random,
        ContentStore content,
        TextureManager textures,
        ConfigurableMinigameAssetManager assets,
        SignalBus signalBus
    )
        : base(signalBus) => (MG_Random, _content, _mgTextureManager, _assetManager) = (random, content, textures, assets);

    public void Initialize()
    {
        foreach (var name in Pictures)
        {
            if (_content.Under("cards/" + name) is { Count: > 0 } sprites)
                _allCollections.Add(new ImageCardCollection(name, sprites));
        }

        _allCollections.Add(new ConfigurableAssetCardCollection("Kites", new() { assetKey = Kites.Collection }, _assetManager));
        RLInitComplete();
    }

    /// <summary>All collections of type <c>T</c> with enough cards.</summary>
    public List<T> GetAllCollections<T>(int minSize)
        where T : CardCollection => _allCollections.OfType<T>().Where(collection => collection.size >= minSize).ToList();

    /// <summary>
    /// Draws a collection with the random numbers of the round. Avoids the previous one if possible. If none has enough cards,
    /// returns the largest.
    /// </summary>
    public T? GetRandomCollection<T>(int minSize)
        where T : CardCollection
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

    /// <summary>The collection that the player chose. If it does not exist, returns a random one.</summary>
    /// <param name="user">The object that shows the player's pictures until it calls <see cref="ReleaseCollection"/>.</param>
    public async Task<ICardCollection?> GetCollectionFromModData<T>(IModCardCollection? chosen, int minSize, object user)
        where T : CardCollection =>
        chosen is { isCustom: true }
            ? await GenerateCustomImageCollection(chosen, user, isPreview: false)
            : Find(chosen) ?? GetRandomCollection<T>(minSize);

    /// <summary>The collection for a preview, or null if it does not exist. Of a player's pictures, only the first is loaded.</summary>
    public async Task<ICardCollection?> GetCollectionPreviewFromModData(IModCardCollection? chosen, object user)
    {
        if (string.IsNullOrEmpty(chosen?.displayName))
        {
            Log.Error("Can't preview a random Card Collection");
            return null;
        }
        return chosen.isCustom ? await GenerateCustomImageCollection(chosen, user, isPreview: true) : Find(chosen);
    }

    /// <summary>Creates a collection of the player's pictures in order. Pictures that load slowly are added later.</summary>
    public async Task<CustomImageCardCollection> GenerateCustomImageCollection(IModCardCollection chosen, object user, bool isPreview)
    {
        var pictures = (chosen.fileNames ?? [])
            .Take(isPreview ? 1 : MaxPictures)
            .Select(name => new ModImage { fileName = name, isCustom = true })
            .Select(image => _mgTextureManager.GetModImageSprite(image, ModImageSize.Thumbnail, user))
            .ToList();
        await Task.WhenAny(Task.WhenAll(pictures), Task.Delay(_mgTextureManager.Patience, App.Timers));
        return new(pictures);
    }

    /// <summary>Releases the pictures of this user.</summary>
    public void ReleaseCollection(CustomImageCardCollection? collection, object user)
    {
        foreach (var picture in collection?.Pictures ?? [])
            Release(picture);

        async void Release(Task<SKImage?> picture) => _mgTextureManager.ReleaseImage(await picture, user);
    }

    private CardCollection? Find(IModCardCollection? chosen) =>
        _allCollections.Find(collection => collection.displayName == chosen?.displayName);

    /// <summary>
    /// Forgets the previous collection. Call this before a round with a seed, which must always give the same collection.
    /// </summary>
    public void ForgetLast() => _lastCollection = null;

    public override void Reset()
    {
        ForgetLast();
        RLInitComplete();
    }
}
