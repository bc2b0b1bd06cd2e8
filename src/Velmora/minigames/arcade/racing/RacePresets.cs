/*
 * Holds the fixed choices for the racing game as static lists that are shared by their readers.
 * Small factory methods turn a name, a key and a few values into a preset with its icon path and
 * config. HeroOf goes the other way and finds the preset for a stored car. The template methods at
 * the end build the pictures for the scenery, and their names must match the art keys in that
 * list.
 */
namespace Velmora;

/// <summary>A decoration beside the road.</summary>
public sealed class RaceSceneryPreset : ConfigurableMinigameAssetPreset<DecorationConfig>;

/// <summary>Presets for cars, roads, grounds, items on the track and decorations beside it.</summary>
internal static class RacePresets
{
    /// <summary>
    /// Several cars share a key and differ in their two colours, so the order matters to HeroOf. It
    /// looks for an exact match first and then takes the first car with the same key. A "Car001" in
    /// unknown colours is therefore found as "Strawberry".
    /// </summary>
    public static readonly IReadOnlyList<HeroPreset> Heroes =
    [
        Car("Strawberry", "Car001", "#ED555D", "#6BDEF9"),
        Car("Lemon", "Car001", Look.Gold, Look.Ink),
        Car("Kiwi", "Car001", "#58C35A", Look.Cream),
        Car("Racer", "Car002", Look.Coral, Look.Cream),
        Car("Night racer", "Car002", "#5B55D8", Look.Gold),
        Car("Bumper", "Car003", Look.Mint, Look.Coral),
        Car("Candy bumper", "Car003", "#FF8CC6", Look.Cream),
    ];

    /// <summary>
    /// The second argument is the type that goes into the track config, and the first is just the
    /// shown name. "Asphalt" uses the default type, so a config that never set a type matches it.
    /// </summary>
    public static readonly IReadOnlyList<CarRacingTrackPreset> Tracks =
    [
        Track("Asphalt", Racetrack.StockType),
        Track("Boards", "Boards"),
        Track("Night lights", "Lights"),
    ];

    /// <summary>The only dark ground.</summary>
    public const string Evening = "CR_Tiled_Dusk";

    public static readonly IReadOnlyList<CarRacingBackgroundPreset> Backgrounds =
    [
        Ground("Meadow", "CR_Tiled_Grass"),
        Ground("Beach", "CR_Tiled_Sand"),
        Ground("Evening", Evening),
    ];

    /// <summary>
    /// The two numbers are width and height. "Block" passes null instead of an icon, so the drawer
    /// shows the item itself, and it is the one entry here with a tint.
    /// </summary>
    public static readonly IReadOnlyList<ObstaclePreset> Hurdles =
    [
        Item("Cone", "CR_Obstacle_Cone", "cone", 90, 90),
        Item("Barrel", "CR_Obstacle_Barrel", "barrel", 130, 130),
        Item("Tyres", "CR_Obstacle_TyreStack", "tyre-stack", 130, 130),
        Item("Wall", "CR_Obstacle_TyreWall", "tyre-wall", 600, 130),
        Item("Bale", "CR_Obstacle_HayBale", "hay-bale", 200, 140),
        Item("Arrows", "CR_Obstacle_ArrowBoard", "arrow-board", 300, 110),
        Item("Block", "CR_Obstacle_Block", null, 160, 160, Look.Coral),
        Item("Oil", "CR_Slick_Oil", "slick-oil", 230, 230),
        Item("Soap", "CR_Slick_Soap", "slick-soap", 230, 230),
    ];

    public static readonly IReadOnlyList<ObstaclePreset> Treats =
    [
        Item("Boost", "CR_Boost", "boost", 240, 240),
        Item("Star", "CR_Points_Star", "points-star", 140, 140),
        Item("Balloon", "CR_Points_Balloon", "points-balloon", 140, 140),
        Item("Cup", "CR_Points_Cup", "points-cup", 150, 150),
    ];

    /// <summary>
    /// One number gives a square, so "Round tree" is 320 by 320. "Stand" also gives a height and
    /// becomes 900 by 340.
    /// </summary>
    public static readonly IReadOnlyList<RaceSceneryPreset> Scenery =
    [
        Beside("Round tree", "CR_Tree_Round", "tree-round", 320),
        Beside("Blossom", "CR_Tree_Blossom", "tree-blossom", 300),
        Beside("Pine", "CR_Tree_Pine", "tree-pine", 290),
        Beside("Palm", "CR_Tree_Palm", "tree-palm", 330),
        Beside("Tent", "CR_Tent", "tent", 480),
        Beside("Stand", "CR_Grandstand", "grandstand", 900, 340),
    ];

    /// <summary>Finds the preset of a car. Some cars differ only in their colours.</summary>
    public static HeroPreset? HeroOf(ConfigurableMinigameAssetInfo record) =>
        Heroes.FirstOrDefault(preset => preset.Info.EqualsKeyAndInfo(record)) ?? Heroes.FirstOrDefault(preset => preset.key == record.key);

    /// <param name="sprite">Icon in the drawer. Null shows the item itself.</param>
    private static ObstaclePreset Item(string name, string key, string? sprite, float width, float height, params Rgba[] colors) =>
        new()
        {
            name = name,
            key = key,
            uiIcon = sprite == null ? null : "race/" + sprite,
            config = new() { size = new(width, height), tintColors = colors },
        };

    /// <summary>
    /// These presets share one key, because the same decoration asset shows them all. What tells
    /// them apart is the key in artAssetInfo, so code that looks for a decoration cannot go by the
    /// preset key.
    /// </summary>
    private static RaceSceneryPreset Beside(string name, string art, string sprite, float width, float height = 0) =>
        new()
        {
            name = name,
            key = DecorationMinigameAsset.Key,
            uiIcon = "race/" + sprite,
            config = new()
            {
                size = new(width, height > 0 ? height : width),
                layer = 1,
                artAssetInfo = new() { key = art },
            },
        };

    /// <summary>
    /// The key gets a prefix here, so "Car001" becomes "CarRacingHero_Car001". The order of the
    /// colours counts: the same two colours swapped are a different list.
    /// </summary>
    private static HeroPreset Car(string name, string key, Rgba first, Rgba second) =>
        new()
        {
            name = name,
            key = "CarRacingHero_" + key,
            config = new() { tintColors = [first, second] },
        };

    private static CarRacingTrackPreset Track(string name, string type)
    {
        // Lower case is for the icon path alone, as in "race/swatch-boards". The config below
        // keeps the type as written, because the panel compares it exactly.
        var swatch = "race/swatch-" + type.ToLowerInvariant();
        return new()
        {
            name = name,
            key = "Track_" + type,
            uiIcon = swatch,
            config = new() { trackType = type },
        };
    }

    /// <summary>
    /// The sprite key serves as preset key and as config value, but the icon comes from the shown
    /// name. "Evening" uses the sprite "CR_Tiled_Dusk" and the icon "race/swatch-evening", so
    /// renaming a ground also changes its icon path.
    /// </summary>
    private static CarRacingBackgroundPreset Ground(string name, string sprite) =>
        new()
        {
            name = name,
            key = sprite,
            uiIcon = "race/swatch-" + name.ToLowerInvariant(),
            config = new() { spriteKey = sprite },
        };

    // ---- decorations beside the road

    [Template("CR_Tree_Round")]
    private static Node BuildRound() => PictureAsset.New("race/tree-round");

    /// <summary>
    /// The template name repeats the art key of the "Blossom" entry in Scenery, and the picture is
    /// the same as its icon. Change them together.
    /// </summary>
    [Template("CR_Tree_Blossom")]
    private static Node BuildBlossom() => PictureAsset.New("race/tree-blossom");

    [Template("CR_Tree_Pine")]
    private static Node BuildPine() => PictureAsset.New("race/tree-pine");

    [Template("CR_Tree_Palm")]
    private static Node BuildPalm() => PictureAsset.New("race/tree-palm");

    [Template("CR_Tent")]
    private static Node BuildTent() => PictureAsset.New("race/tent");

    /// <summary>
    /// No size is set here. The 900 by 340 are in the config of the "Stand" entry.
    /// </summary>
    [Template("CR_Grandstand")]
    private static Node BuildGrandstand() => PictureAsset.New("race/grandstand");
}
