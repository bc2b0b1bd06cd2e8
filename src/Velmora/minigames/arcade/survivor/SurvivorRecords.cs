/*
 * Holds the looks and sounds for the parts of the survivor game, as configs that Json.NET can
 * store and that start with built-in defaults. Each config keeps its main art in a public field
 * and shows it again as `ArtAssetInfo`, the property it shares with the presets through
 * `IArtInfoContainer`. A preset wraps one config and passes that property on to it, so code that
 * knows just the interface can handle presets and configs alike. The sealed presets at the end
 * only choose the config type.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Look and sounds of the hero.</summary>
public sealed class ArcadeSurvivorHeroConfig : MinigameAssetConfig, IArtInfoContainer
{
    public ConfigurableMinigameAssetInfo? _artAssetInfo = new() { key = "AS_Hero_SpaceCat" };

    // Replace the default list. Otherwise stored sounds would be added to it and play twice as often.
    [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
    public List<ModSound> _heroProjectileFiredSound = [new("AS_Shoot_ST4")];
    public ModSound _heroShieldActivateSound = new("SFX_PaddleExpand_01");
    public ModSound _heroShieldHitSound = new("SFX_SpecialBrick_Negative_01");
    public ModSound _heroDamagedSound = new("AS_Hero_CM1");

    /// <summary>
    /// Another way to reach the public field above, which Json.NET stores by itself. Without the
    /// attribute the same art would be written twice, under two names.
    /// </summary>
    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => _artAssetInfo;
        set => _artAssetInfo = value;
    }
}

/// <summary>The sky, and the trail of the hero.</summary>
public sealed class ArcadeSurvivorBackgroundConfig : MinigameAssetConfig, IArtInfoContainer
{
    public ConfigurableMinigameAssetInfo? _artAssetInfo = new() { key = "AS_Background_BlueStars_1" };
    /// <summary>
    /// Second asset of this config. `ArtAssetInfo` does not reach it, so code that works through
    /// the interface sees only the sky.
    /// </summary>
    public ConfigurableMinigameAssetInfo? _advancedTrailFxInfo = new() { key = "Trail_CyanPurple_Fade" };

    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => _artAssetInfo;
        set => _artAssetInfo = value;
    }
}

public sealed class ArcadeSurvivorHazardConfig : MinigameAssetConfig, IArtInfoContainer
{
    public ConfigurableMinigameAssetInfo? _artAssetInfo = new() { key = "AS_Hazard_UFO" };

    [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
    public List<ModSound> _hazardDamagedSounds = [new("AS_Hazard_EFD06")];

    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => _artAssetInfo;
        set => _artAssetInfo = value;
    }
}

public sealed class ArcadeSurvivorPointsPickupConfig : MinigameAssetConfig, IArtInfoContainer
{
    public ConfigurableMinigameAssetInfo? _artAssetInfo = new() { key = "AS_Points_LightningBolt" };

    [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
    public List<ModSound> _collectedSounds = [new("AS_Points_RCPI20")];

    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => _artAssetInfo;
        set => _artAssetInfo = value;
    }
}

/// <summary>Preset for the look of one part of the game.</summary>
public abstract class SurvivorPreset<T> : ConfigurableMinigameAssetPreset<T>, IArtInfoContainer
    where T : MinigameAssetConfig, IArtInfoContainer, new()
{
    /// <summary>
    /// Keeps no art of its own: setting it changes the wrapped config, so `config` must not be null
    /// when this is used.
    /// </summary>
    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => config.ArtAssetInfo;
        set => config.ArtAssetInfo = value;
    }
}

public sealed class ArcadeSurvivorHeroPreset : SurvivorPreset<ArcadeSurvivorHeroConfig>;

public sealed class ArcadeSurvivorHazardPreset : SurvivorPreset<ArcadeSurvivorHazardConfig>;

public sealed class ArcadeSurvivorBackgroundPreset : SurvivorPreset<ArcadeSurvivorBackgroundConfig>;

public sealed class ArcadeSurvivorPointsPickupPreset : SurvivorPreset<ArcadeSurvivorPointsPickupConfig>;
