namespace Velmora;

/// <summary>
/// Bubbles to paint with in the editor. Stored games refer to their keys. They are not part of <see cref="BubblePresets"/>, which are
/// created when the app starts.
/// </summary>
public static class BubblePaints
{
    public static readonly Rgba[] Colors =
    [
        Look.Coral,
        "#FF9F5A",
        Look.Gold,
        "#8EDC4A",
        Look.Mint,
        Look.Sky,
        "#7F74EE",
        "#D77BF5",
        "#FF9AC8",
        Look.Cream,
    ];

    /// <summary>Colour of harmful bubbles. No shot has it.</summary>
    public static readonly Rgba HarmfulColor = Look.Mist;

    /// <summary>Kinds of bubbles without a power.</summary>
    public static IReadOnlyList<BubblePreset> Kinds { get; } =
    [
        Bubble("Plain", BubbleObjectDefault.Key, BubbleObjectType.DefaultBubble),
        Bubble("Shell", BubbleObjectShell.Key, BubbleObjectType.ShellBubble),
        Bubble("Switch", BubbleObjectColorSwitcher.Key, BubbleObjectType.ColourSwitchBubble),
        Bubble("Duo", BubbleObjectMultiColored.Key, BubbleObjectType.MultiColoredBubble),
    ];

    public static IReadOnlyList<BubblePreset> Helpful { get; } =
    [
        Power("Bomb", BubbleObjectBomb.Key),
        Power("Row", BubbleObjectHorizontalLine.Key),
        Power("Rainbow", BubbleObjectRainbow.Key),
        Power("Fire", BubbleObjectFireBall.Key),
        Power("Aim", BubbleObjectColorEliminator.Key),
        Power("Shots", BubbleObjectShotsAdder.Key),
        Power("Points", BubbleObjectPoints.Key),
    ];

    public static IReadOnlyList<BubblePreset> Harmful { get; } =
    [Power("More bubbles", BubbleObjectBubbleAdder.Key), Power("Thief", BubbleObjectShotsStealer.Key)];

    public static bool IsHarmful(BubblePreset preset) =>
        preset.config.bubbleObjectType is BubbleObjectType.BubblesAdderBubble or BubbleObjectType.ShotsStealerBubble;

    private static BubblePreset Power(string name, string key) => Bubble(name, key, BubbleArt.TypeOf(key));

    private static BubblePreset Bubble(string name, string key, BubbleObjectType type) =>
        new()
        {
            name = name,
            key = key,
            config = new() { bubbleObjectType = type, artAssetInfo = BubbleArt.Of(key, BubbleArt.Stock, Look.Gold) },
        };
}
