/*
 * Draws a small fixed scene of 26 bubbles, ceiling, shooter and aiming line that shows the chosen
 * options without running a level. Build creates the nodes once and stores them in the fields, so
 * it must come before ProcessConfig, which loads the art of a config into them. The places are
 * constants that depend on each other: bubble spacing, ceiling edge and line bend have to change
 * together.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Preview of the options: the lower end of a wall, and the shooter that aims at it.</summary>
public sealed class ModPreview_BubbleShooter : ConfigurableMinigameAsset<ModPreview_BubbleShooter.Config>
{
    public sealed class Config : MinigameAssetConfig
    {
        public ConfigurableMinigameAssetInfo lineAssetInfo { get; set; } = new() { key = BubbleShooterLineAsset.Stock };
        public BubbleShooterShooterConfig shooterConfig { get; set; } = new();
        public string bubbleStyle { get; set; } = BubbleArt.Stock;
        public CeilingConfig ceilingConfig { get; set; } = new();
        public Rgba[] bubbleColors { get; set; } = [];
        public BubbleShooterBackground.BubbleShooterBackgroundConfig backgroundConfig { get; set; } =
            new() { gradient = new("#7C8CFF", "#3C2F9E") };
    }

    private const float Width = 700,
        Height = 560;
    private static readonly Rgba[] StockColors = ["#8ADCF6", "#8B74F7", "#AACF57", "#F9DE76", "#EF87D2"];

    /// <summary>Small enough to show the whole shooter.</summary>
    private const float ShooterScale = 0.74f;
    /// <summary>
    /// Both the place of the shooter and the start of the line, so that the two stay joined.
    /// </summary>
    private static readonly Vector2 Muzzle = new(0, -76);

    private ArtSlot _linePreview = null!;
    private ArtSlot[] _bubblesPreview = [];
    private BubbleShooterShooterAsset _shooterPreview = null!;
    private CeilingMinigameAsset _ceilingPreview = null!;
    private BubbleShooterBackground _background = null!;

    public override Node LiveIconTexture => Node;

    public override async Task ProcessConfig()
    {
        // Null, an empty array or a single colour falls back to the stock colours, so the wall has
        // at least two entries to draw from.
        var colors = config!.bubbleColors is { Length: > 1 } chosen ? chosen : StockColors;
        var style = BubbleArt.Styles.Contains(config.bubbleStyle) ? config.bubbleStyle : BubbleArt.Stock;
        // Whole-number division makes short runs of equal colours: with five colours, bubbles 0 to
        // 9 get entries 0, 0, 1, 1, 2, 3, 3, 4, 4, 0. The remainder keeps the index inside shorter
        // palettes.
        await Task.WhenAll([
            _linePreview.Show(config.lineAssetInfo),
            _shooterPreview.Setup(config.shooterConfig),
            _ceilingPreview.Setup(config.ceilingConfig),
            _background.Setup(config.backgroundConfig),
            .. _bubblesPreview.Select(
                (bubble, i) => bubble.Show(BubbleArt.Of(BubbleObjectDefault.Key, style, colors[i * 3 / 5 % colors.Length]))
            ),
        ]);
        // Only possible after the wait, when the slot holds its art. The line bends at 312.5,
        // which is half the width, 350, less half a bubble spacing, 37.5, as if a bubble touched
        // the side there.
        if (_linePreview.Art is BubbleShooterLineAsset line)
            line.Line.Waypoints = [Muzzle, new(312.5f, 20), new(262, 48)];
        await base.ProcessConfig();
    }

    [Template("ModPreview_BubbleShooter")]
    private static Node Build()
    {
        var node = new Node("Preview");
        node.Box.Size = new(Width, Height);
        node.Add<Mask>();
        var preview = node.Add<ModPreview_BubbleShooter>();
        preview._background = BubbleShooterBackground.On(node.Fill("Background"));
        // Scale the scene to the size of the preview.
        var scene = node.Fill("Scene").PutMiddle("Stage", default, Width, Height);
        scene.Add<ScaleToFitInParent>();
        // Rows lie at heights 190, 125 and 60. The middle one spans -262.5 to 262.5; a ninth
        // bubble would sit at 337.5 and stick out past the edge at 350.
        preview._bubblesPreview =
        [
            .. Enumerable
                .Range(0, 27)
                .Select(i => (Row: i / 9, Column: i % 9))
                // The second row is shifted by half a bubble.
                .Where(cell => cell.Row != 1 || cell.Column < 8)
                .Select(cell =>
                    scene
                        .PutMiddle("Bubble", new((cell.Column - 4) * 75 + cell.Row % 2 * 37.5f, 190 - cell.Row * 65), BubbleArt.Size)
                        .Add<ArtSlot>()
                ),
        ];
        var beam = new Node("Beam", scene) { Position = new(-Look.Width / 2, 0) };
        preview._ceilingPreview = CeilingMinigameAsset.Build(beam);
        // Just above the top row, whose upper edge is at 190 + 37.5 = 227.5.
        preview._ceilingPreview.LowerEdge = 228;
        preview._linePreview = scene.PutMiddle("Line", default, 0).Add<ArtSlot>();
        preview._shooterPreview = BubbleShooterShooterAsset.Build(scene, Muzzle);
        preview._shooterPreview.Node.Scale = new(ShooterScale);
        return node;
    }
}
