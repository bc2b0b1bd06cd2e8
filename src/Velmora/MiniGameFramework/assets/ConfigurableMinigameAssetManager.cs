using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Creates all configurable assets. Keys may come from other players' games, so it creates nothing but assets.</summary>
public sealed partial class ConfigurableMinigameAssetManager(Scope container, ContentStore content, SignalBus signalBus)
    : RLConfig(signalBus),
        IInitialize
{
    /// <summary>
    /// Maximum seconds of a sound. Other players choose the sounds of their levels, and a long piece of music would continue in
    /// the next game.
    /// </summary>
    private const double LongestSound = 5;

    private readonly Dictionary<string, Task> _preloads = [];

    public void Initialize() => RLInitComplete();

    /// <summary>Assets and icons stay valid after a reload of the app.</summary>
    public override void Reset() => RLInitComplete();

    public AssetRequest<ConfigurableMinigameAsset> Create(ConfigurableMinigameAssetInfo info, Node? parent) =>
        Create<ConfigurableMinigameAsset>(info, parent);

    /// <summary>Prepares a request. The asset is created by <see cref="AssetRequest{T}.Submit"/>.</summary>
    public AssetRequest<T> Create<T>(ConfigurableMinigameAssetInfo info, Node? parent)
        where T : ConfigurableMinigameAsset => new(container, info, parent);

    public CollectionRequest<ConfigurableMinigameAsset> CreateCollection(ConfigurableAssetCollectionInfo info, Node? parent) =>
        new(this, info, parent);

    /// <summary>The assets of a collection in order: its presets, or one asset for each picture of the player.</summary>
    internal IEnumerable<ConfigurableMinigameAssetInfo> Infos(ConfigurableAssetCollectionInfo info)
    {
        if (info.fileNames is { Length: > 0 } files)
        {
            return files.Select(file => new ConfigurableMinigameAssetInfo
            {
                key = info.assetKey,
                configJson = GetConfigJson(new PlayerImageConfig { fileId = file }),
            });
        }

        return info.assetKey is { } key && content.Asset<ConfigurableAssetPresetCollection>(key) is { } collection
            ? collection.presetList.Select(preset => preset.Info)
            : [];
    }

    /// <summary>
    /// Reads the pictures of a built-in collection on another thread, so that creating its assets does not delay a frame.
    /// </summary>
    internal Task WarmPictures(string? collection)
    {
        var presets = content.Asset<ConfigurableAssetPresetCollection>(collection ?? "")?.presetList ?? [];
        return Sprites.Warm(presets.Select(preset => preset.uiIcon).OfType<string>());
    }

    public static string GetConfigJson(MinigameAssetConfig? config) => Json.Write(config);

    /// <summary>Null if the text is empty.</summary>
    public static T? DeserializeConfigJson<T>(string? configJson)
        where T : MinigameAssetConfig => string.IsNullOrEmpty(configJson) ? null : Json.ReadWhatFits<T>(configJson, LevelLimits.Text);

    /// <summary>
    /// Like <see cref="DeserializeConfigJson{T}"/>, but returns null if the text is unreadable. Use it for records that may come
    /// from other players.
    /// </summary>
    public static T? ReadConfigJson<T>(string? configJson)
        where T : MinigameAssetConfig
    {
        try
        {
            return DeserializeConfigJson<T>(configJson);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>
    /// Creates a sample of the asset and reads its drawings on another thread. Further ones can then be created without delaying
    /// a frame. Returns null if the key names no asset, such as a screen.
    /// </summary>
    public async Task<ConfigurableMinigameAsset?> PreloadAsset(ConfigurableMinigameAssetInfo info)
    {
        if (info.key is not { } key || key.Contains('/') || !Templates.Has(key))
            return null;
        // Several callers may wait for the same asset.
        if (!_preloads.TryGetValue(key, out var reading))
            _preloads[key] = reading = Sprites.ReadApart(() => Templates.Sample<ConfigurableMinigameAsset>(key));
        await reading;
        return Templates.Sample<ConfigurableMinigameAsset>(key);
    }

    /// <summary>Loads a palette, a preset or similar data. Null if it does not exist.</summary>
    public Task<T?> LoadAsset<T>(string key)
        where T : class => Task.FromResult(content.Asset<T>(key));

    /// <summary>Reads a sprite on another thread. Null if it does not exist.</summary>
    public Task<Sprite?> LoadSprite(string key) => content.Load(() => Sprites.Get(key));

    /// <summary>Loads a built-in sound. Returns false if it does not exist or is music.</summary>
    public async Task<bool> LoadAudioClip(ModSound? modSound)
    {
        if (modSound is null or { fileName: "" })
            return false;
        if (modSound.isCustom)
            Log.Error("Minigame Asset Manager cannot load custom sounds");
        else
            modSound.Loaded = await SoundClip.Load(modSound.fileName) is { Length: <= LongestSound };
        return modSound.Loaded;
    }
}

internal static class AssetRequest
{
    /// <summary>A position outside the screen, where assets wait until they are ready.</summary>
    public static readonly Vector2 OutOfSight = new(9999);
}

/// <summary>A request to create one asset.</summary>
public sealed class AssetRequest<T>(Scope container, ConfigurableMinigameAssetInfo info, Node? assetParent)
    where T : ConfigurableMinigameAsset
{
    private Action<T>? _preSetupCallback,
        _completedCallback;
    private bool _stretchToFillParent;

    /// <summary>Adds a callback that gets the new asset before its configuration is applied.</summary>
    public AssetRequest<T> OnPreSetup(Action<T> callback)
    {
        _preSetupCallback += callback;
        return this;
    }

    public AssetRequest<T> OnComplete(Action<T> callback)
    {
        _completedCallback += callback;
        return this;
    }

    public AssetRequest<T> StretchToFillParent()
    {
        _stretchToFillParent = true;
        return this;
    }

    /// <summary>
    /// Checks if this asset may be created here, because keys come from other players' games. Never creates screens or whole
    /// games, nor a preview inside a round, a preview or art. Art may contain other art only once, because each level could
    /// multiply the number. Only assets that a game requests by class, such as a trail, may go deeper. Objects of a level are
    /// refused as art, because only their own level checks their size.
    /// </summary>
    private bool MayBeMade(string key)
    {
        var (inGame, inPreview, wearers) = (false, false, 0);
        for (var above = assetParent; above != null && !inGame; above = above.Parent)
        {
            inGame = above.Get<IMiniGameController>() != null;
            if (above.Get<ConfigurableMinigameAsset>() is not { } wearer)
                continue;
            if (IsPreview(wearer.key))
                inPreview = true;
            else
                wearers++;
        }
        return !key.Contains('/')
            && (wearers < 2 || typeof(T) != typeof(ConfigurableMinigameAsset))
            && (!inGame && !inPreview && wearers == 0 || !IsPreview(key))
            && !((inGame || wearers > 0) && _stretchToFillParent && Templates.Sample<ConfigurableMinigameAsset>(key) is IHasWorkspaceItem);
    }

    private static bool IsPreview(string key) => key.StartsWith(ModPanelBuilder.PreviewPrefix, StringComparison.Ordinal);

    /// <summary>Creates the asset. Returns null if it does not exist or its parent was destroyed.</summary>
    public async Task<T?> Submit()
    {
        if (info.key is not { } key || !Templates.Has(key) || assetParent is not null && !assetParent.Exists())
            return null;
        if (!MayBeMade(key))
        {
            Log.Error($"The asset '{key}' may not be created here");
            return null;
        }
        if (Templates.Sample<T>(key) is null)
        {
            Log.Error($"spawned game object {key} does not have the desired component {typeof(T).Name}");
            return null;
        }
        var node = container.Instantiate(key, assetParent)!;
        var asset = node.FindChild<T>(true)!;
        asset.key = key;
        try
        {
            _preSetupCallback?.Invoke(asset);
            if (_stretchToFillParent && assetParent is not null)
                node.StretchToParent();
            node.WorldPosition = AssetRequest.OutOfSight;
            await asset.Setup(info.configJson);
            if (!node.Exists())
                return null;
            node.Position = Vector2.Zero;
            _completedCallback?.Invoke(asset);
            return asset;
        }
        catch
        {
            // Remove the unfinished asset.
            node.Destroy();
            throw;
        }
    }
}

/// <summary>A request to create several assets.</summary>
public sealed class CollectionRequest<T>(ConfigurableMinigameAssetManager manager, ConfigurableAssetCollectionInfo info, Node? assetParent)
    where T : ConfigurableMinigameAsset
{
    private Action<T>? _itemPreSetupCallback,
        _itemCompletedCallback;
    private Action<List<T>>? _collectionCompletedCallback;
    private int _itemLimit;

    public CollectionRequest<T> OnItemPreSetup(Action<T> callback)
    {
        _itemPreSetupCallback = callback;
        return this;
    }

    public CollectionRequest<T> OnItemComplete(Action<T> callback)
    {
        _itemCompletedCallback = callback;
        return this;
    }

    public CollectionRequest<T> OnCollectionComplete(Action<List<T>> callback)
    {
        _collectionCompletedCallback = callback;
        return this;
    }

    /// <summary>0 or less means no limit.</summary>
    public CollectionRequest<T> SetLimit(int itemLimit)
    {
        _itemLimit = itemLimit;
        return this;
    }

    /// <summary>Creates the assets in order. Skips those that fail.</summary>
    public async Task<List<T>> Submit()
    {
        var items = manager.Infos(info);
        if (_itemLimit > 0)
            items = items.Take(_itemLimit);
        var made = await Task.WhenAll(
            items
                .ToList()
                .Select(item =>
                    manager
                        .Create<T>(item, assetParent)
                        .StretchToFillParent()
                        .OnPreSetup(asset => _itemPreSetupCallback?.Invoke(asset))
                        .OnComplete(asset => _itemCompletedCallback?.Invoke(asset))
                        .Submit()
                )
        );
        var assets = made.OfType<T>().ToList();
        _collectionCompletedCallback?.Invoke(assets);
        return assets;
    }
}
