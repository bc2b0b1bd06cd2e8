/*
 * Supplies the choices in the ski slope editor's drawer: fixed lists of presets, and the tabs that
 * show them. The lists are built once from short names by the helpers below them, which add the
 * key and icon prefixes. The item tab hands over its lists as categories, while the skier and snow
 * tabs translate both ways: Find matches a stored record to a preset, and Take turns a chosen
 * preset into a new record. The lab panel gives these two their current record and a callback that
 * puts the new one on the slope.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Ground of a slope and the colour of the grid on it.</summary>
public sealed class DownhillSkiingBackgroundConfig : CarRacingBackground.CarRacingBackgroundConfig
{
    /// <summary>
    /// Light grey, 197 of 255 in each channel, until an initializer sets another colour, as Ground
    /// does for its presets.
    /// </summary>
    public Rgba gridGuideColor = new(0.77254903f, 0.77254903f, 0.77254903f);
}

public sealed class DownhillSkiingBackgroundPreset : ConfigurableMinigameAssetPreset<DownhillSkiingBackgroundConfig>;

/// <summary>Presets for items, skiers and grounds.</summary>
internal static class SkiPresets
{
    /// <summary>
    /// An entry's key and icon both get a prefix: "Points_Star" with "points-star" becomes key
    /// DHSkiing_Points_Star and icon ski/points-star.
    /// </summary>
    public static readonly IReadOnlyList<DownhillSkiingObstaclePreset> Treats =
    [
        Item("Star", "Points_Star", "points-star"),
        Item("Snowflake", "Points_Flake", "points-flake"),
        Item("Cocoa", "Points_Mug", "points-mug"),
        Item("Ramp", "Ramp", "ramp"),
        Item("Flag", "Obstacle_Checkpoint_001", "checkpoint"),
        Item("Ice water", "Slow_Patch", null),
        Item("Deep snow", "Slow_Powder", "powder"),
        Item("Party flag", "Flag_Party", null),
    ];

    public static readonly IReadOnlyList<DownhillSkiingObstaclePreset> Hurdles =
    [
        Item("Pine", "Obstacle_TreePine", "tree-pine"),
        Item("Green pine", "Obstacle_TreeGreen", "tree-green"),
        Item("Lit pine", "Obstacle_TreeLights", "tree-lights"),
        Item("Bare tree", "Obstacle_TreeBare", "tree-bare"),
        Item("Rock", "Obstacle_RockBig", "rock-big"),
        Item("Stones", "Obstacle_RockSmall", "rock-small"),
        Item("Stump", "Obstacle_Stump", "stump"),
        Item("Log", "Obstacle_Log", "log"),
        Item("Fence", "Obstacle_Fence", "fence"),
        Item("Red gate", "Obstacle_GateCoral", "gate-coral"),
        Item("Blue gate", "Obstacle_GateSky", "gate-sky"),
        Item("Snowman", "Obstacle_Snowman", "snowman"),
        Item("Igloo", "Obstacle_Igloo", "igloo"),
        Item("Cabin", "Obstacle_Cabin", "cabin"),
        Item("Cocoa stall", "Obstacle_Stall", "cocoa-stall"),
    ];

    /// <summary>
    /// The lab panel limits moving items by asking DownhillSkiingTrackItem.Moves about their key,
    /// not by looking in this list. A new entry here therefore counts towards the limit only if
    /// Moves accepts its key.
    /// </summary>
    public static readonly IReadOnlyList<DownhillSkiingObstaclePreset> Animals =
    [
        Item("Penguin", "Slider_Penguin", "slider-penguin"),
        Item("Bear", "Slider_Bear", "slider-bear"),
        Item("Goat", "Crasher_Goat", "crasher-goat"),
        Item("Snowball", "Crasher_Snowball", "crasher-snowball"),
        Item("Yeti", "Yeti_Dancer", "yeti-excited"),
        Item("Hungry yeti", "Yeti_Hungry", "yeti-chomp"),
    ];

    /// <summary>
    /// All share one key, so no two may have the same pair of colours: Find would return the
    /// earlier one for both.
    /// </summary>
    public static readonly IReadOnlyList<DownhillSkiingHeroPreset> Heroes =
    [
        Skier("Plum", "#9C74E8", "#9C74E8"),
        Skier("Cherry", Look.Coral, Look.Cream),
        Skier("Honey", Look.Gold, Look.Coral),
        Skier("Mint", Look.Mint, "#5B55D8"),
        Skier("Candy", "#FF9AE0", "#6BDEF9"),
        Skier("Night", "#5B55D8", Look.Gold),
    ];

    /// <summary>
    /// The lab panel takes the grid's starting colour from the first entry, so the list must not be
    /// empty and its order matters.
    /// </summary>
    public static readonly IReadOnlyList<DownhillSkiingBackgroundPreset> Grounds =
    [
        Ground("Morning", "Snow", "#86AEE6"),
        Ground("Glacier", "Mint", "#62B8AE"),
        Ground("Dusk", "Dusk", "#AEB4FF"),
    ];

    /// <param name="icon">Null shows the item itself in its colour.</param>
    private static DownhillSkiingObstaclePreset Item(string name, string key, string? icon) =>
        new()
        {
            name = name,
            key = "DHSkiing_" + key,
            uiIcon = icon == null ? null : "ski/" + icon,
        };

    /// <summary>
    /// The order shell, hat is also the order in which Find compares stored colours.
    /// </summary>
    private static DownhillSkiingHeroPreset Skier(string name, Rgba shell, Rgba hat) =>
        new()
        {
            name = name,
            key = DownhillSkiingHero.StockKey,
            config = new() { tintColors = [shell, hat] },
        };

    private static DownhillSkiingBackgroundPreset Ground(string name, string kind, Rgba guide)
    {
        // The kind "Snow" gives the sprite DHSkiing_BGTex_Tiled_Snow and the swatch
        // ski/swatch-snow. Invariant lower case keeps the swatch name independent of the system
        // language.
        var (sprite, swatch) = ("DHSkiing_BGTex_Tiled_" + kind, "ski/swatch-" + kind.ToLowerInvariant());
        return new()
        {
            name = name,
            key = sprite,
            uiIcon = swatch,
            config = new() { spriteKey = sprite, gridGuideColor = guide },
        };
    }
}

[DrawerTab(typeof(DownhillSkiingGameLabPanel), 1, "Items", MaterialIconKind.PineTree)]
public sealed class DrawerPanel_DownhillSkiingTrackItems : DrawerPanel_SpawnablePresetList
{
    private static readonly IReadOnlyList<PresetCategory> Categories =
    [
        new("Treats", SkiPresets.Treats),
        new("Hurdles", SkiPresets.Hurdles),
        new("Animals", SkiPresets.Animals),
    ];

    protected override IReadOnlyList<PresetCategory> PresetCategories => Categories;
}

[DrawerTab(typeof(DownhillSkiingGameLabPanel), 2, "Saved", MaterialIconKind.Star)]
public sealed class DrawerPanel_DownhillSkiingFavorites : DrawerPanel_Favorites;

[DrawerTab(typeof(DownhillSkiingGameLabPanel), 3, "Skier", MaterialIconKind.Ski)]
public sealed class DrawerPanel_DownhillSkiingHero : DrawerPanel_Choice<DownhillSkiingHeroPreset, ConfigurableMinigameAssetInfo>
{
    protected override IReadOnlyList<DownhillSkiingHeroPreset> Presets => SkiPresets.Heroes;
    protected override float CardHeight => DrawerLists.CardHeight;

    /// <summary>Skiers differ only in their colours.</summary>
    protected override DownhillSkiingHeroPreset? Find(ConfigurableMinigameAssetInfo record)
    {
        // A record without colours yields an empty list, which equals no preset's pair, so no
        // preset is found.
        var colors = ConfigurableMinigameAssetManager.DeserializeConfigJson<DownhillSkiingHeroConfig>(record.configJson)?.tintColors ?? [];
        // Both colours must match in order. Gold then Coral finds Honey, but Coral then Gold finds
        // nothing.
        return Presets.FirstOrDefault(preset => preset.config.tintColors!.SequenceEqual(colors));
    }

    /// <summary>
    /// The old record is ignored, so colours changed by hand are not carried over to the chosen
    /// skier.
    /// </summary>
    protected override ConfigurableMinigameAssetInfo Take(DownhillSkiingHeroPreset preset, ConfigurableMinigameAssetInfo record) =>
        preset.Info;
}

[DrawerTab(typeof(DownhillSkiingGameLabPanel), 4, "Snow", MaterialIconKind.Snowflake)]
public sealed class DrawerPanel_DownhillSkiingBackground
    : DrawerPanel_Choice<DownhillSkiingBackgroundPreset, CarRacingBackground.CarRacingBackgroundConfig>
{
    protected override IReadOnlyList<DownhillSkiingBackgroundPreset> Presets => SkiPresets.Grounds;
    protected override float CardHeight => TallCard;

    /// <summary>
    /// The sprite key alone decides, because the record's type has no grid colour to compare.
    /// </summary>
    protected override DownhillSkiingBackgroundPreset? Find(CarRacingBackground.CarRacingBackgroundConfig record) =>
        Presets.FirstOrDefault(preset => preset.config.spriteKey == record.spriteKey);

    protected override CarRacingBackground.CarRacingBackgroundConfig Take(
        DownhillSkiingBackgroundPreset preset,
        CarRacingBackground.CarRacingBackgroundConfig record
    )
    {
        // The grid colour cannot travel in the returned record, so it is set on the guide
        // directly. This needs the drawer to sit below the lab panel in the node tree.
        Node.FindParent<DownhillSkiingGameLabPanel>()!.Guide.Color = preset.config.gridGuideColor;
        // Builds a new record instead of changing the preset's config, which is shared through the
        // static list.
        return new() { spriteKey = preset.config.spriteKey };
    }
}
