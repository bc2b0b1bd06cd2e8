using SkiaSharp;

namespace Velmora;

/// <summary>Holds the stock card collections, deals one of them, and makes collections of players' own pictures.</summary>
public sealed class CardCollectionManager : RLConfig, IInitialize
{
    /// <summary>Picture collections; the label "cards/" + name lists the sprites of each.</summary>
    private static readonly string[] Pictures = ["Animals", "Fruits", "Things", "Shapes"];

    /// <summary>A player's collection holds no more. An opponent may name thousands, and the round would wait for all of them.</summary>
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

    /// <summary>Every collection of that kind with enough cards.</summary>
    public List<T> GetAllCollections<T>(int minSize)
        where T : CardCollection => _allCollections.OfType<T>().Where(collection => collection.size >= minSize).ToList();

    /// <summary>
    /// Deals a collection from the round's random, another one than last time when there is one. When none has enough
    /// cards, the largest of the kind.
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

    /// <summary>The collection that a player chose; a random one when there is none of that name.</summary>
    /// <param name="user">Whoever shows the player's pictures, until <see cref="ReleaseCollection"/>.</param>
    public async Task<ICardCollection?> GetCollectionFromModData<T>(IModCardCollection? chosen, int minSize, object user)
        where T : CardCollection =>
        chosen is { isCustom: true }
            ? await GenerateCustomImageCollection(chosen, user, isPreview: false)
            : Find(chosen) ?? GetRandomCollection<T>(minSize);

    /// <summary>For showing a choice: none when there is no such collection. Of a player's pictures the first one is enough.</summary>
    public async Task<ICardCollection?> GetCollectionPreviewFromModData(IModCardCollection? chosen, object user)
    {
        if (string.IsNullOrEmpty(chosen?.displayName))
        {
            Log.Error("Can't preview a random Card Collection");
            return null;
        }
        return chosen.isCustom ? await GenerateCustomImageCollection(chosen, user, isPreview: true) : Find(chosen);
    }

    /// <summary>The player's pictures in their order. Those that take too long come later.</summary>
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

    /// <summary>The user no longer shows these pictures.</summary>
    public void ReleaseCollection(CustomImageCardCollection? collection, object user)
    {
        foreach (var picture in collection?.Pictures ?? [])
            Release(picture);

        async void Release(Task<SKImage?> picture) => _mgTextureManager.ReleaseImage(await picture, user);
    }

    private CardCollection? Find(IModCardCollection? chosen) =>
        _allCollections.Find(collection => collection.displayName == chosen?.displayName);

    /// <summary>For seeded rounds: what was dealt before must not change what the seed deals.</summary>
    public void ForgetLast() => _lastCollection = null;

    public override void Reset()
    {
        ForgetLast();
        RLInitComplete();
    }
}
