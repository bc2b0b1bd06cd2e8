/*
 * Builds the fixed lists of bricks, paddles, balls and backgrounds that the drawer panels of the
 * editor offer. The lists are filled once, when the class is initialised, and the panels then read
 * the same preset objects, so code that changes a level has to work on a copy or on the level's
 * own config. Brick presets pass through one helper that sets key and size, and Plain and Photo
 * add hits, art or picture settings on top. Paddles and balls are drawn mostly from the looks that
 * PaddleArt and BallArt list.
 */
using static Velmora.DrawerPanel_SpawnablePresetList;

namespace Velmora;

/// <summary>Presets of the brick breaker's editor. Stored games refer to their keys.</summary>
public static class BrickPresets
{
    /// <summary>Width for all looks, the same as in the levels of the game.</summary>
    private const float PaddleWidth = 110;

    /// <summary>
    /// Has to stay above Categories, because static initialisers run in textual order and
    /// Categories would otherwise read null here. The names are shown to the player, and the small
    /// bricks reuse them in lower case, as in "Small coral".
    /// </summary>
    private static readonly (string Name, string Color)[] Colors =
    [
        ("Coral", "#FF6D63"),
        ("Cream", "#FFF6E4"),
        ("Gold", "#FFC53D"),
        ("Mint", "#3BDCC0"),
        ("Blue", "#8E9BE8"),
        ("Wood", "#C77A3C"),
    ];

    /// <summary>
    /// The two spreads turn the six colours into twelve bricks, six of 2 by 1 cells and six of 1 by
    /// 1. Many entries share a key, such as NormalBrickObject.Key, so a key tells the kind of brick
    /// but not which preset it came from.
    /// </summary>
    public static IReadOnlyList<PresetCategory> Categories { get; } =
    [
        new(
            "Plain",
            [
                .. Colors.Select(color => Plain(color.Name, color.Color, 2, 1)),
                .. Colors.Select(color => Plain("Small " + color.Name.ToLowerInvariant(), color.Color, 1, 1)),
                Plain("Long", "#FF6D63", 3, 1),
                Plain("Tall", "#FFC53D", 1, 2),
                Plain("Big", "#3BDCC0", 2, 2),
                Plain("Giant", "#8E9BE8", 3, 2),
                Plain("Two hits", "#FF6D63", 2, 1, hits: 2),
                Plain("Five hits", "#8E9BE8", 2, 1, hits: 5),
                Photo("Photo", NormalBrickObject.Key),
            ]
        ),
        new(
            "Special",
            [
                Special("Points", PointsBrickObject.Key),
                Special("Fire ball", FireBallBrickObject.Key),
                Special("More balls", BallMultiplierBrickObject.Key),
                Special("Bomb", BombBrickObject.Key),
                Special("Wide paddle", PaddleExpansionBrickObject.Key),
                Special("Slim paddle", PaddleShrinkBrickObject.Key),
                Special("Floor shield", ShieldBrickObject.Key),
                Special("Lasers", PaddleShooterBrickObject.Key),
                Special("Penalty", PenaltyPointsBrickObject.Key),
            ]
        ),
        new(
            "Walls",
            [
                Brick("Wall", WallBrickObject.Key, 2, 1),
                Brick("Small wall", WallBrickObject.Key, 1, 1),
                Brick("Long wall", WallBrickObject.Key, 3, 1),
                Brick("Tall wall", WallBrickObject.Key, 1, 2),
                Brick("Big wall", WallBrickObject.Key, 2, 2),
                Brick("Giant wall", WallBrickObject.Key, 3, 2),
                Photo("Photo wall", WallBrickObject.Key),
            ]
        ),
    ];

    /// <summary>
    /// One preset per look, with the look's key used both for the preset and for its art. The
    /// paddle panel finds the current paddle by that art key, so two looks must not share one. The
    /// height is not set here and keeps the default of the config.
    /// </summary>
    public static IReadOnlyList<BrickBreakerPaddlePreset> Paddles { get; } =
    [
        .. PaddleArt.Looks.Select(look => new BrickBreakerPaddlePreset
        {
            name = look.Title,
            key = look.Key,
            uiIcon = look.Icon,
            config = new()
            {
                artAssetInfo = new() { key = look.Key },
                paddleWidth = PaddleWidth,
            },
        }),
    ];

    /// <summary>
    /// The four flat balls share one key and differ only in the tint inside configJson, so telling
    /// them apart takes a comparison of key and config. The balls from BallArt have a key of their
    /// own and set no configJson.
    /// </summary>
    public static IReadOnlyList<BrickBreakerBallPreset> Balls { get; } =
    [
        .. new[] { ("Mint", "#76ECD5"), ("Gold", "#FFC53D"), ("Coral", "#FF8A80"), ("White", "#FFFFFF") }.Select(
            ball => new BrickBreakerBallPreset
            {
                name = ball.Item1,
                key = "BB_Ball_Flat",
                uiIcon = "brick/ball-" + ball.Item1.ToLowerInvariant(),
                config = new()
                {
                    artAssetInfo = new() { key = "BB_Ball_Flat", configJson = Tint(ball.Item2) },
                },
            }
        ),
        .. BallArt.Looks.Select(look => new BrickBreakerBallPreset
        {
            name = look.Title,
            key = look.Key,
            uiIcon = look.Icon,
            config = new() { artAssetInfo = new() { key = look.Key } },
        }),
    ];

    /// <summary>
    /// The second argument is stored in levels as spriteKey, so renaming one breaks the backgrounds
    /// already saved with it. The last two set the tiled flag.
    /// </summary>
    public static IReadOnlyList<BrickBreakerBackgroundPreset> Backgrounds { get; } =
    [
        Background("Dusk", "dusk-hills"),
        Background("Fair", "night-fair"),
        Background("Clouds", "clouds"),
        Background("Sea", "sea"),
        Background("Forest", "forest"),
        Background("Desert", "desert"),
        Background("City", "city"),
        Background("Space", "space"),
        Background("Candy", "candy"),
        Background("Ice", "ice"),
        Background("Garden", "garden"),
        Background("Snow", "snow"),
        Background("Grass", "tile-grass", tiled: true),
        Background("Water", "tile-water", tiled: true),
    ];

    /// <summary>
    /// Starts from the bare brick and adds hits and colour. Plain("Two hits", "#FF6D63", 2, 1,
    /// hits: 2) gives a brick of 100 by 50 that has a hitBreakCount of 2 and the tint #FF6D63.
    /// </summary>
    private static BrickPreset Plain(string name, string color, int wide, int high, int hits = 1)
    {
        var preset = Brick(name, NormalBrickObject.Key, wide, high);
        preset.config.hitBreakCount = hits;
        preset.config.artAssetInfo = new() { key = BrickArt.Key, configJson = Tint(color) };
        return preset;
    }

    /// <summary>
    /// The key decides whether the result is a normal brick or a wall; both start at 2 by 2 cells,
    /// which is 100 by 100.
    /// </summary>
    private static BrickPreset Photo(string name, string key)
    {
        var preset = Brick(name, key, 2, 2);
        // The settings panels of normal bricks and walls add their picture control only if this is
        // set.
        preset.config.canAddImage = true;
        preset.config.artAssetInfo = new()
        {
            key = PhotoBrickArt.Key,
            configJson = ConfigurableMinigameAssetManager.GetConfigJson(
                new AdvancedPlayerImageConfig { showFrame = true, tintColors = [Look.Cream] }
            ),
        };
        return preset;
    }

    /// <summary>
    /// Sets no art and no hit count, so both keep the defaults of the config.
    /// </summary>
    private static BrickPreset Special(string name, string key) => Brick(name, key, 2, 1);

    /// <summary>
    /// Size is stored twice, as cell counts and as sizeDelta, and the two must agree: snapping uses
    /// the counts, while bounds and overlap use sizeDelta. With 50 units per cell, 3 by 2 cells
    /// give 150 by 100. Resizing in the editor computes the counts back with
    /// BrickBreakerTemplate.Cell, so the 50 has to match that constant.
    /// </summary>
    private static BrickPreset Brick(string name, string key, int wide, int high) =>
        new()
        {
            name = name,
            key = key,
            config = new()
            {
                xCount = wide,
                yCount = high,
                sizeDelta = new(wide * 50, high * 50),
            },
        };

    /// <summary>
    /// The sprite name serves as icon and as spriteKey. The background panel compares spriteKey to
    /// mark the current choice, so the names must be unique.
    /// </summary>
    private static BrickBreakerBackgroundPreset Background(string name, string sprite, bool tiled = false) =>
        new()
        {
            name = name,
            uiIcon = sprite,
            config = new()
            {
                isSprite = true,
                isTiledSprite = tiled,
                spriteKey = sprite,
            },
        };

    /// <summary>
    /// With two dollar signs only double braces insert a value, and the single ones are part of the
    /// JSON: "#FFC53D" gives {"tintColors":["#FFC53D"]}. The colour goes in unescaped, so it must
    /// be plain text without quotes.
    /// </summary>
    private static string Tint(string color) => $$"""{"tintColors":["{{color}}"]}""";
}
