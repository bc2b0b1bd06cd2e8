/*
 * Holds the fixed lists that the drawer tabs offer, and the small helpers that build their
 * entries. A helper derives key and icon path from a short name, so most entries are one line; an
 * entry that does not fit the pattern is written out or adjusted afterwards. The key tells which
 * asset a preset stands for, so it matters more than the shown name. The lists appear in the order
 * given here, and the first of the Waters is also the editor's default for a level without a
 * gradient.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// The empty preset classes from here on only fix the type of config, so that "config = new()" in
/// the helpers creates the right one.
/// </summary>
public sealed class AnchoredObstaclePreset : ConfigurableMinigameAssetPreset<AnchoredObstacle.AnchoredObstacleConfig>;

public sealed class FloatingObstaclePreset : ConfigurableMinigameAssetPreset<FloatingObstacle.FloatingObstacleConfig>;

public sealed class GapObstaclePreset : ConfigurableMinigameAssetPreset<GapObstacle.GapObstacleConfig>;

public sealed class TintedAnchoredObstactlePreset : ConfigurableMinigameAssetPreset<TintedAnchoredObstacle.TintedAnchoredObstacleConfig>;

public sealed class TintedFloatingObstaclePreset : ConfigurableMinigameAssetPreset<TintedFloatingObstacle.TintedFloatingObstacleConfig>;

public sealed class TintedGapObstaclePreset : ConfigurableMinigameAssetPreset<TintedGapObstacle.TintedGapObstacleConfig>;

public sealed class SquidItemPreset : ConfigurableMinigameAssetPreset<SquidItem.SquidItemConfig>;

public sealed class SeaPlantPreset : ConfigurableMinigameAssetPreset<DecorationConfig>;

/// <summary>Presets for squids, waters and the items of a course.</summary>
internal static class SquidPresets
{
    /// <summary>
    /// Gap is the opening of gates, which have a wall on both sides. HighGap goes to the single
    /// columns and rings, as their gapHeight.
    /// </summary>
    private const float Gap = 420,
        HighGap = 600;

    /// <summary>
    /// The ring gate is written out because Wall sets no tint.
    /// </summary>
    public static readonly IReadOnlyList<ConfigurableMinigameAssetPreset> Walls =
    [
        Wall("Reef gate", "Reef"),
        Wall("Pier gate", "Pier"),
        new TintedGapObstaclePreset
        {
            name = "Ring gate",
            key = "RR_Rings_Gap",
            uiIcon = Card("Rings_Gap"),
            config = new() { gapSize = Gap, tintColors = [Look.Coral] },
        },
        Column("Reef", "Reef_Bottom"),
        Column("Pole", "Pier_Bottom"),
        Rings("Rings", "Rings_Bottom", "#3BDCC0"),
        Column("Hanging reef", "Reef_Top"),
        Column("Hanging pole", "Pier_Top"),
        Rings("Hanging rings", "Rings_Top", Look.Gold),
    ];

    /// <summary>
    /// The numbers are obstacle sizes. The swim ring is written out because it has a tint, and its
    /// key and icon do not follow from its name.
    /// </summary>
    public static readonly IReadOnlyList<ConfigurableMinigameAssetPreset> Swimmers =
    [
        Floating("Puffer", 220),
        Floating("Jellyfish", 200),
        Floating("Shark", 300),
        Floating("Crab", 220),
        Floating("Urchin", 170),
        new TintedFloatingObstaclePreset
        {
            name = "Swim ring",
            key = "RR_SwimRing",
            uiIcon = Card("Swim_Ring"),
            config = new() { obstacleSize = 220, tintColors = [Look.Coral] },
        },
        Floating("Buoy", 200),
        Floating("Barrel", 190),
        Floating("Anchor", 220),
    ];

    /// <summary>
    /// Use only 100, 200 or 1000 points, because the slider in the editor offers no other values.
    /// </summary>
    public static readonly IReadOnlyList<SquidItemPreset> Treasures =
    [
        Treasure("Pearl", 100),
        Treasure("Starfish", 100),
        Treasure("Bottle", 100),
        Treasure("Conch", 200),
        Treasure("Chest", 200),
        Treasure("Crown", 1000),
        Photo(),
    ];

    /// <summary>
    /// Name, width, height and layer.
    /// </summary>
    public static readonly IReadOnlyList<SeaPlantPreset> Plants =
    [
        Plant("Kelp", 170, 400, 0),
        Plant("Grass", 160, 160, 1),
        Plant("Fan", 150, 150, 1),
        Plant("Tubes", 170, 170, 0),
    ];

    /// <summary>
    /// The second value is the art key, which the squid tab compares with the level's art to mark
    /// the current card. The third is used only for the icon.
    /// </summary>
    public static readonly IReadOnlyList<ConfigurableMinigameAssetPreset> Heroes =
    [
        Hero("Inky", SquidArt.Stock, "hero"),
        Hero("Minty", "Squid_Mint", "mint"),
        Hero("Honey", "Squid_Honey", "honey"),
        Hero("Violet", "Squid_Violet", "violet"),
    ];

    /// <summary>Colours from the sea bed up.</summary>
    public static readonly IReadOnlyList<Gradient> Waters =
    [
        new("#1B4FA8", "#6BEBE6"),
        new("#8A2F8C", "#FFB877"),
        new("#120F3C", "#4B6FE0"),
        new("#0E6B5B", "#9BF0C0"),
        new("#5B2A9E", "#FF9AC8"),
        new("#0B6C98", "#FFE9A8"),
        new("#3A1C71", "#6BDEF9"),
        new("#14375E", "#3BDCC0"),
        new("#7A1F4E", "#FF8F65"),
        new("#2A2F6E", "#C9B8FF"),
    ];

    /// <summary>
    /// "Rings_Gap" becomes "squid/card-rings-gap". The invariant form keeps the path the same in
    /// every system language.
    /// </summary>
    private static string Card(string name) => "squid/card-" + name.ToLowerInvariant().Replace('_', '-');

    /// <summary>
    /// The kind "Reef" gives the key "RR_Reef_Gap" and the icon "squid/card-reef-gap". The name is
    /// only shown, so it can change freely.
    /// </summary>
    private static GapObstaclePreset Wall(string name, string kind) =>
        new()
        {
            name = name,
            key = $"RR_{kind}_Gap",
            uiIcon = Card(kind + "_Gap"),
            config = new() { gapSize = Gap },
        };

    /// <summary>
    /// Whether the column stands or hangs is part of the key: "Reef_Bottom" or "Reef_Top". The
    /// config is the same for both.
    /// </summary>
    private static AnchoredObstaclePreset Column(string name, string key) =>
        new()
        {
            name = name,
            key = "RR_" + key,
            uiIcon = Card(key),
            config = new() { gapHeight = HighGap },
        };

    /// <summary>
    /// Like Column, but for the obstacle type that takes tints, with one colour to start with.
    /// </summary>
    private static TintedAnchoredObstactlePreset Rings(string name, string key, Rgba color) =>
        new()
        {
            name = name,
            key = "RR_" + key,
            uiIcon = Card(key),
            config = new() { gapHeight = HighGap, tintColors = [color] },
        };

    /// <summary>
    /// The name is also the source of key and icon: "Puffer" gives "RR_Puffer" and "squid/puffer".
    /// Renaming an entry therefore points it to another asset.
    /// </summary>
    private static FloatingObstaclePreset Floating(string name, float size) =>
        new()
        {
            name = name,
            key = "RR_" + name,
            uiIcon = "squid/" + name.ToLowerInvariant(),
            config = new() { obstacleSize = size },
        };

    /// <summary>
    /// As with Floating, the name decides the key: "Pearl" gives "RR_Item_Pearl" and
    /// "squid/item-pearl".
    /// </summary>
    private static SquidItemPreset Treasure(string name, int points) =>
        new()
        {
            name = name,
            key = "RR_Item_" + name,
            uiIcon = "squid/item-" + name.ToLowerInvariant(),
            config = new() { size = new(SquidItem.Side), pointsValue = points },
        };

    /// <summary>The player's own picture in a bubble.</summary>
    private static SquidItemPreset Photo()
    {
        // Built under the name "Picture" to get the key "RR_Item_Picture". The shown name and the
        // icon are replaced afterwards, which leaves the key as it is.
        var photo = Treasure("Picture", 100);
        (photo.name, photo.uiIcon, photo.config.canAddImage) = ("Photo", "squid/bubble-frame", true);
        // The art the bubble starts with, before the player chooses an image.
        photo.config.artAssetInfo = new() { key = "PictureShape_Circle" };
        return photo;
    }

    /// <summary>
    /// Plants share one key, that of decorations, and differ by their art: "Kelp" gives the art
    /// "RR_Weed_Kelp". Code that has to tell plants apart must look at artAssetInfo, not at the
    /// key.
    /// </summary>
    private static SeaPlantPreset Plant(string name, float width, float height, int layer) =>
        new()
        {
            name = name,
            key = DecorationMinigameAsset.Key,
            uiIcon = "squid/weed-" + name.ToLowerInvariant(),
            config = new()
            {
                size = new Vector2(width, height),
                layer = layer,
                artAssetInfo = new() { key = "RR_Weed_" + name },
            },
        };

    /// <summary>
    /// Sets no config, because the squid tab passes on only the Info of the preset. The look "mint"
    /// gives the icon "squid/mint-1".
    /// </summary>
    private static ConfigurableMinigameAssetPreset Hero(string name, string key, string look) =>
        new()
        {
            name = name,
            key = key,
            uiIcon = $"squid/{look}-1",
        };
}
