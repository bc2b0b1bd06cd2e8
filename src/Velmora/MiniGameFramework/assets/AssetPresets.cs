namespace Velmora;

/// <summary>A named configuration of an asset. Players choose from these in pickers.</summary>
public class ConfigurableMinigameAssetPreset
{
    public string name { get; set; } = "";
    public string key { get; set; } = "";

    /// <summary>The store item that contains the preset. Empty if the asset itself is sold.</summary>
    public string storeOverrideKey { get; set; } = "";

    /// <summary>Sprite key of the preset's picture.</summary>
    public string? uiIcon { get; set; }

    /// <summary>Marks the player's own variant.</summary>
    public GameLabFavoriteIcon badgeIcon { get; set; }

    public string PresetId => badgeIcon == GameLabFavoriteIcon.Default ? name : $"{name}.{badgeIcon}";

    public virtual ConfigurableMinigameAssetInfo Info => new() { key = key };

    public virtual void SetAssetConfigJson(string configJson) { }

    /// <summary>Creates the player's own variant of this preset.</summary>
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

/// <summary>A configuration with art that the player can choose.</summary>
public interface IArtInfoContainer
{
    ConfigurableMinigameAssetInfo? ArtAssetInfo { get; set; }
}

/// <summary>A group of presets. Their assets are created in this order.</summary>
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

/// <summary>Keys of all assets of one type.</summary>
public sealed record ConfigurableMinigameAssetCollection(
    ConfigurableMinigameAssetCollectionType collectionType,
    IReadOnlyList<string> assets
);

/// <summary>All assets by type, and the key of the asset that shows a player's picture.</summary>
public sealed record ConfigurableMinigameAssetCollections(
    IReadOnlyList<ConfigurableMinigameAssetCollection> collections,
    string playerImageMinigameAsset
);
