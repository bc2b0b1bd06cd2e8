namespace Velmora;

/// <summary>
/// Art of all kinds of bubbles in all styles. The key names both, as in "BubblePower_Bomb_Glossy_Visual", so that a level can change its
/// style.
/// </summary>
public sealed class BubbleArt : StockCollection
{
    public const float Size = 75;
    public const string Stock = "Glossy",
        Fallback = "Bubble_Default_Visual";

    /// <summary>Styles to choose from. "Default" stands for the style of the level.</summary>
    public static readonly string[] Styles = [Stock, "Flat", "Candy", "Gem"];

    private const string Default = "Default",
        Plain = "Bubble";

    /// <summary>Type and sign of each power, by the key of the bubble.</summary>
    private static readonly Dictionary<string, (BubbleObjectType Type, string Sign)> Powers = new()
    {
        [BubbleObjectFireBall.Key] = (BubbleObjectType.FireBubble, "fire"),
        [BubbleObjectBomb.Key] = (BubbleObjectType.BombBubble, "bomb"),
        [BubbleObjectHorizontalLine.Key] = (BubbleObjectType.HorizontalBubble, "row"),
        [BubbleObjectRainbow.Key] = (BubbleObjectType.RainbowBubble, "rainbow"),
        [BubbleObjectColorEliminator.Key] = (BubbleObjectType.ColorEliminatorBubble, "colour"),
        [BubbleObjectShotsAdder.Key] = (BubbleObjectType.ShotsAdderBubble, "shots"),
        [BubbleObjectPoints.Key] = (BubbleObjectType.PointsBubble, "points"),
        [BubbleObjectColorSplash.Key] = (BubbleObjectType.ColorSplashBubble, "splash"),
        [BubbleObjectBubbleAdder.Key] = (BubbleObjectType.BubblesAdderBubble, "more"),
        [BubbleObjectShotsStealer.Key] = (BubbleObjectType.ShotsStealerBubble, "thief"),
    };

    public override string Key => "Collection_Bubbles";

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> Presets =>
        [.. Styles.Select(style => new ConfigurableMinigameAssetPreset { name = style, key = KeyOf(BubbleObjectDefault.Key, style) })];

    /// <summary>Sprite of the sign on a power.</summary>
    public static string SignOf(string power) => "bubbles/power-" + Powers[power].Sign;

    public static BubbleObjectType TypeOf(string power) => Powers[power].Type;

    /// <summary>Key of the art for a kind of bubble in a style.</summary>
    public static string KeyOf(string bubble, string style)
    {
        var family = Powers.ContainsKey(bubble) || bubble is BubbleObjectColorSwitcher.Key or BubbleObjectMultiColored.Key ? bubble : Plain;
        return $"{family}_{style}_Visual";
    }

    /// <summary>Key of the same art in another style. It accepts any text, because games of other players may contain any key.</summary>
    public static string InStyle(string artKey, string style)
    {
        var parts = artKey.Split('_');
        return parts.Length < 3 ? $"{Plain}_{style}_Visual" : string.Join('_', [.. parts[..^2], style, parts[^1]]);
    }

    /// <summary>Art of a bubble in the given colours.</summary>
    public static ConfigurableMinigameAssetInfo Of(string bubble, string style, params Rgba[] colors) =>
        new() { key = KeyOf(bubble, style), configJson = Json.Write(new MultiTintableMinigameAsset.Config { tintColors = colors }) };

    protected override void RegisterTemplates()
    {
        foreach (var palette in BubblePresets.Palettes)
            Templates.Register(palette.key, () => PaletteArt.Build(Stock));
        foreach (var style in BubblePresets.Styles)
            Templates.Register(style.key, () => PaletteArt.Build(style.config.style));
        foreach (var style in (string[])[Default, .. Styles])
        {
            var look = SpriteOf(style == Default ? Stock : style);
            foreach (var power in Powers.Keys)
                Add(power, SignOf(power), false);
            Add(BubbleObjectDefault.Key, null, false);
            Add(BubbleObjectColorSwitcher.Key, null, false);
            Add(BubbleObjectMultiColored.Key, null, true);

            void Add(string bubble, string? sign, bool two) => Templates.Register(KeyOf(bubble, style), () => Build(look, sign, two));
        }
    }

    private static Node Build(string look, string? sign, bool two)
    {
        var node = new Node("Bubble");
        node.Box.Size = new(Size);
        var asset = node.Add<MultiTintableMinigameAsset>();
        GraphicSet body = new(node.Picture(look));
        asset.ColoredGraphics = two ? [body, new(node.Fill("Second").Picture("bubbles/two-colours"))] : [body];
        node.Fill("Light").Picture(look + "-light");
        if (sign != null)
            node.Fill("Sign").Picture(sign);
        asset.DetectSpriteRenderers();
        return node;
    }

    /// <summary>Sprite of a plain bubble, without its highlight.</summary>
    internal static string SpriteOf(string style) => "bubbles/bubble-" + style.ToLowerInvariant();

    /// <summary>Shows a plain bubble on the node. Returns the picture that takes its colour.</summary>
    internal static SpritePicture On(Node node, string style = Stock)
    {
        node.Fill("Light").Picture(SpriteOf(style) + "-light");
        return node.Picture(SpriteOf(style));
    }
}
