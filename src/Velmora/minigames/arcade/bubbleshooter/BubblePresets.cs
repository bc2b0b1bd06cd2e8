/*
 * Builds the ready-made looks of a bubble level, from shooters and lines to palettes and
 * backgrounds, with small factory methods that derive key, icon and config from a word or two.
 * Lines pair with shooters and ceilings with styles by index alone. KeyBeside uses this to find
 * the partner of a chosen preset, and treats a preset that is not in the list as index 0.
 * PaletteArt draws the icon of four bubbles: Build creates them and tints them from the first
 * palette, and ProcessConfig tints them again from its config.
 */
namespace Velmora;

public sealed class BubbleShooterBackgroundPreset
    : ConfigurableMinigameAssetPreset<BubbleShooterBackground.BubbleShooterBackgroundConfig>,
        IArtInfoContainer
{
    /// <summary>
    /// Reads and writes the config itself, so a picture set through the interface is the one that
    /// BubbleShooterBackground shows in place of the sprite or tiles.
    /// </summary>
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => config.customArtAssetInfo;
        set => config.customArtAssetInfo = value;
    }
}

public sealed class BubbleShooterShooterPreset : ConfigurableMinigameAssetPreset<BubbleShooterShooterConfig>;

public sealed class BubbleShooterLinePreset : ConfigurableMinigameAssetPreset<BubbleShooterLineConfig>;

public sealed class BubbleShooterCeilingPreset : ConfigurableMinigameAssetPreset<CeilingConfig>;

public sealed class BubbleStylePreset : ConfigurableMinigameAssetPreset<MG_BubbleShooter.BubbleStyleConfig>;

public sealed class ColorPaletteAssetPreset : ConfigurableMinigameAssetPreset<MG_BubbleShooter.ColorPaletteConfig>;

/// <summary>Presets for the look of a level, in the options and in the editor. Stored games refer to their keys.</summary>
public static class BubblePresets
{
    /// <summary>
    /// Adding, removing or moving a shooter needs the same change in Lines. With a fourth shooter
    /// and only three lines, KeyBeside would look up index 3 and throw.
    /// </summary>
    public static IReadOnlyList<BubbleShooterShooterPreset> Shooters { get; } =
    [Shooter("Tent", "Glossy"), Shooter("Octopus", "Octopus"), Shooter("Robot", "Robot")];

    /// <summary>Each line belongs to the shooter at the same index.</summary>
    public static IReadOnlyList<BubbleShooterLinePreset> Lines { get; } =
    [Line("Dots", BubbleShooterLineAsset.Stock, "dot"), Line("Hearts", "BS_Line_Hearts", "heart"), Line("Stars", "BS_Line_Stars", "star")];

    /// <summary>
    /// This list follows BubbleArt.Styles in order and length, so a new style there needs a ceiling
    /// at the same index in Ceilings.
    /// </summary>
    public static IReadOnlyList<BubbleStylePreset> Styles { get; } =
    [
        .. BubbleArt.Styles.Select(style => new BubbleStylePreset
        {
            name = style,
            key = "BS_Style_" + style,
            config = new() { style = style },
        }),
    ];

    /// <summary>Each ceiling belongs to the style at the same index.</summary>
    public static IReadOnlyList<BubbleShooterCeilingPreset> Ceilings { get; } =
    [Ceiling("Lamps", "Default"), Ceiling("Plain", "Flat"), Ceiling("Candy", "Candy"), Ceiling("Crystal", "Gem")];

    /// <summary>
    /// The first palette also colours the style icons in PaletteArt.Build. That method pairs the
    /// colours with four bubbles and stops at the shorter list, so with fewer than four colours
    /// here some bubbles would keep their initial colour.
    /// </summary>
    public static IReadOnlyList<ColorPaletteAssetPreset> Palettes { get; } =
    [
        Palette("Fair", Look.Coral, Look.Gold, Look.Mint, Look.Sky),
        Palette("Candy", "#FF9AE0", "#9C8CFF", "#FFF6E4", Look.Coral),
        Palette("Sea", Look.Sky, Look.Mint, "#4F7BE8", "#FFF6E4"),
        Palette("Garden", "#8EE05A", Look.Gold, "#FF9AE0", Look.Violet),
        Palette("Sunset", Look.Gold, "#FFF6E4", Look.Coral, "#C9417A", "#7A5BE0"),
    ];

    public static IReadOnlyList<BubbleShooterBackgroundPreset> Backgrounds { get; } =
    [
        Background("Dusk", "dusk-hills"),
        Background("Fair", "night-fair"),
        Background("Clouds", "clouds"),
        Background("Sea", "sea"),
        Background("Forest", "forest"),
        Background("City", "city"),
        Background("Space", "space"),
        Background("Candy", "candy"),
        Background("Ice", "ice"),
        Background("Grass", "tile-grass", tiled: true),
        Background("Water", "tile-water", tiled: true),
    ];

    /// <summary>Key of the preset in another list, at the index of the chosen one.</summary>
    public static string KeyBeside<TOne, TOther>(
        IReadOnlyList<TOne> list,
        ConfigurableMinigameAssetPreset chosen,
        IReadOnlyList<TOther> others
    )
        where TOne : ConfigurableMinigameAssetPreset
        where TOther : ConfigurableMinigameAssetPreset => others[list.Index().FirstOrDefault(entry => entry.Item == chosen).Index].key;

    private static BubbleShooterShooterPreset Shooter(string name, string art)
    {
        // The key comes from the art, not from the name: the Tent is stored as
        // BS_ShooterArt_Glossy. A new name leaves stored games alone, but a new art word changes
        // the key they refer to.
        var sprite = "BS_ShooterArt_" + art;
        return new()
        {
            name = name,
            key = sprite,
            uiIcon = sprite,
            config = new() { sprite = sprite },
        };
    }

    private static BubbleShooterLinePreset Line(string name, string key, string sign) =>
        new()
        {
            name = name,
            key = key,
            uiIcon = "bubbles/aim-" + sign,
        };

    private static BubbleShooterCeilingPreset Ceiling(string name, string art)
    {
        var sprite = "BS_CeilingArt_" + art;
        return new()
        {
            name = name,
            key = sprite,
            uiIcon = sprite,
            config = new() { sprite = sprite },
        };
    }

    /// <summary>
    /// Here the key does come from the name, so renaming a palette changes the key that stored
    /// games refer to.
    /// </summary>
    private static ColorPaletteAssetPreset Palette(string name, params Rgba[] colors) =>
        new()
        {
            name = name,
            key = "BS_Palette_" + name,
            config = new() { colors = colors },
        };

    private static BubbleShooterBackgroundPreset Background(string name, string sprite, bool tiled = false) =>
        new()
        {
            name = name,
            key = sprite,
            uiIcon = sprite,
            config = new()
            {
                backgroundType = tiled
                    ? BubbleShooterBackground.BubbleShooterBackgroundConfig.TiledSprite
                    : BubbleShooterBackground.BubbleShooterBackgroundConfig.Sprite,
                spriteKey = sprite,
            },
        };
}

/// <summary>Icon of a palette or a style: four bubbles.</summary>
public sealed class PaletteArt : ConfigurableMinigameAsset<MG_BubbleShooter.ColorPaletteConfig>
{
    private SpritePicture[] _bubbles = [];

    public override Task ProcessConfig()
    {
        for (var i = 0; i < _bubbles.Length; i++)
        {
            // With fewer colours than bubbles the palette starts again: two colours give 0, 1, 0,
            // 1. With five, as in Sunset, the last one is not shown. An empty palette leaves the
            // bubbles as they are, and the check keeps the remainder from dividing by zero.
            if (config!.colors.Length > 0)
                _bubbles[i].Color = config.colors[i % config.colors.Length];
        }

        return Task.CompletedTask;
    }

    internal static Node Build(string style)
    {
        var node = PictureAsset.Square(out PaletteArt art);
        // Each pair is the lower corner of a quarter of the square, and the upper corner lies 0.5
        // further on both axes. So (0.5, 0) covers x from 0.5 to 1 and y from 0 to 0.5.
        art._bubbles =
        [
            .. new[] { (0f, 0.5f), (0.5f, 0.5f), (0f, 0f), (0.5f, 0f) }.Select(at =>
            {
                var bubble = node.Fill("Bubble");
                (bubble.Box.AnchorMin, bubble.Box.AnchorMax) = (new(at.Item1, at.Item2), new(at.Item1 + 0.5f, at.Item2 + 0.5f));
                (bubble.Box.InsetMin, bubble.Box.InsetMax) = (default, default);
                return BubbleArt.On(bubble, style);
            }),
        ];
        // Show a style in the colours of the first palette.
        foreach (var (bubble, color) in art._bubbles.Zip(BubblePresets.Palettes[0].config.colors))
            bubble.Color = color;
        art.DetectSpriteRenderers();
        return node;
    }
}
