using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Makes every configurable asset. Keys may come from other players' games: only assets answer to them.</summary>
public sealed partial class ConfigurableMinigameAssetManager(Scope container, ContentStore content, SignalBus signalBus)
    : RLConfig(signalBus),
        IInitialize
{
    /// <summary>Seconds. Levels of others name their sounds: music for a lost ball would go on for a minute in whatever is played next.</summary>
    private const double LongestSound = 5;

    private readonly Dictionary<string, Task> _preloads = [];

    public void Initialize() => RLInitComplete();

    /// <summary>Assets and icons outlive a reload.</summary>
    public override void Reset() => RLInitComplete();

    public AssetRequest<ConfigurableMinigameAsset> Create(ConfigurableMinigameAssetInfo info, Node? parent) =>
        Create<ConfigurableMinigameAsset>(info, parent);

    /// <summary>Nothing happens until the request is submitted.</summary>
    public AssetRequest<T> Create<T>(ConfigurableMinigameAssetInfo info, Node? parent)
        where T : ConfigurableMinigameAsset => new(container, info, parent);

    public CollectionRequest<ConfigurableMinigameAsset> CreateCollection(ConfigurableAssetCollectionInfo info, Node? parent) =>
        new(this, info, parent);

    /// <summary>The assets of a collection in their order: presets, or one asset for each picture of the player.</summary>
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

    /// <summary>Reads the pictures of a stock collection on another thread, so that its assets are made without a pause.</summary>
    internal Task WarmPictures(string? collection)
    {
        var presets = content.Asset<ConfigurableAssetPresetCollection>(collection ?? "")?.presetList ?? [];
        return Sprites.Warm(presets.Select(preset => preset.uiIcon).OfType<string>());
    }

    public static string GetConfigJson(MinigameAssetConfig? config) => Json.Write(config);

    /// <summary>None for no text.</summary>
    public static T? DeserializeConfigJson<T>(string? configJson)
        where T : MinigameAssetConfig => string.IsNullOrEmpty(configJson) ? null : Json.ReadWhatFits<T>(configJson, LevelLimits.Text);

    /// <summary>Records come from other players too: here what cannot be read is as good as missing.</summary>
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
    /// The template's own asset, its drawings read on another thread: others are made of it without a pause then. Screens are no assets,
    /// and to build all that a level names takes long.
    /// </summary>
    public async Task<ConfigurableMinigameAsset?> PreloadAsset(ConfigurableMinigameAssetInfo info)
    {
        if (info.key is not { } key || key.Contains('/') || !Templates.Has(key))
            return null;
        // Several may ask for it at once: all of them wait.
        if (!_preloads.TryGetValue(key, out var reading))
            _preloads[key] = reading = Sprites.ReadApart(() => Templates.Sample<ConfigurableMinigameAsset>(key));
        await reading;
        return Templates.Sample<ConfigurableMinigameAsset>(key);
    }

    /// <summary>A palette, a preset or the like; none when there is no such thing.</summary>
    public Task<T?> LoadAsset<T>(string key)
        where T : class => Task.FromResult(content.Asset<T>(key));

    /// <summary>Reads the sprite on another thread; none when there is no such sprite.</summary>
    public Task<Sprite?> LoadSprite(string key) => content.Load(() => Sprites.Get(key));

    /// <summary>Makes a stock sound ready; false when there is none, or when it is music.</summary>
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
    /// <summary>Where assets wait until they are set up.</summary>
    public static readonly Vector2 OutOfSight = new(9999);
}

/// <summary>One asset to be made.</summary>
public sealed class AssetRequest<T>(Scope container, ConfigurableMinigameAssetInfo info, Node? assetParent)
    where T : ConfigurableMinigameAsset
{
    private Action<T>? _preSetupCallback,
        _completedCallback;
    private bool _stretchToFillParent;

    /// <summary>Called with the new asset before it takes its configuration; several callbacks add up.</summary>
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
    /// Keys come from other players' games. Screens and whole games are never made, and no preview inside a round, a preview or art. Art
    /// may wear art only once, because each step could multiply it; only what a game requests by its own class, such as a trail, may go
    /// deeper. Things of a level are refused as art: only their own level checks their size.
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

    /// <summary>The finished asset; none when there is no such asset, or no place for it any more.</summary>
    public async Task<T?> Submit()
    {
        if (info.key is not { } key || !Templates.Has(key) || assetParent is not null && !assetParent.Exists())
            return null;
        if (!MayBeMade(key))
        {
            Log.Error($"'{key}' is no part of a game");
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
            // Nothing half-made stays.
            node.Destroy();
            throw;
        }
    }
}

/// <summary>Several assets to be made together.</summary>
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

    /// <summary>0 or less: all of them.</summary>
    public CollectionRequest<T> SetLimit(int itemLimit)
    {
        _itemLimit = itemLimit;
        return this;
    }

    /// <summary>The assets in their order; what could not be made is left out.</summary>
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
