namespace Velmora;

/// <summary>A named configuration of an asset, as the pickers offer it.</summary>
public class ConfigurableMinigameAssetPreset
{
    public string name { get; set; } = "";
    public string key { get; set; } = "";

    /// <summary>The store item that sells the preset, when it is not the asset itself.</summary>
    public string storeOverrideKey { get; set; } = "";

    /// <summary>Key of its picture.</summary>
    public string? uiIcon { get; set; }

    /// <summary>Marks a player's own copy.</summary>
    public GameLabFavoriteIcon badgeIcon { get; set; }

    public string PresetId => badgeIcon == GameLabFavoriteIcon.Default ? name : $"{name}.{badgeIcon}";

    public virtual ConfigurableMinigameAssetInfo Info => new() { key = key };

    public virtual void SetAssetConfigJson(string configJson) { }

    /// <summary>A player's own variant of it.</summary>
    public ConfigurableMinigameAssetPreset As(GameLabFavoriteIcon badge, string configJson)
    {
        var copy = (ConfigurableMinigameAssetPreset)MemberwiseClone();
        copy.badgeIcon = badge;
        copy.SetAssetConfigJson(configJson);
        return copy;
    }
}

public class ConfigurableMinigameAssetPreset<T> : ConfigurableMinigameAssetPreset
    where T : MinigameAssetConfig, new()
{
    public T config { get; set; } = new();

    public override ConfigurableMinigameAssetInfo Info =>
        new() { key = key, configJson = ConfigurableMinigameAssetManager.GetConfigJson(config) };

    public override void SetAssetConfigJson(string configJson) =>
        config = ConfigurableMinigameAssetManager.ReadConfigJson<T>(configJson) ?? new T();
}

/// <summary>A configuration that carries a picture of the player's choice.</summary>
public interface IArtInfoContainer
{
    ConfigurableMinigameAssetInfo? ArtAssetInfo { get; set; }
}

/// <summary>Assets are made in this order.</summary>
public sealed record ConfigurableAssetPresetCollection(IReadOnlyList<ConfigurableMinigameAssetPreset> presetList);

public enum ConfigurableMinigameAssetCollectionType
{
    PlayerImage = 0,
    Tintable = 5,
    SwiperCollection = 6,
    ArrowSwipeCollection = 7,
    Picture = 10,
    BackgroundTileCollection = 11,
    SH_platformCollection = 12,
    SH_heroCollection = 14,
    KO_WheelCollection = 15,
    KO_ProjectileCollection = 16,
    CM_Collection = 20,
}

/// <summary>Assets of one kind, by key.</summary>
public sealed record ConfigurableMinigameAssetCollection(
    ConfigurableMinigameAssetCollectionType collectionType,
    IReadOnlyList<string> assets
);

/// <summary>The asset that shows a player's picture, and what there is of each kind.</summary>
public sealed record ConfigurableMinigameAssetCollections(
    IReadOnlyList<ConfigurableMinigameAssetCollection> collections,
    string playerImageMinigameAsset
);
