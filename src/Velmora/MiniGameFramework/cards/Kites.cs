/*
 * Defines a stock collection of cards that differ only in their two colours. Presets lists the
 * colour pairs, and each preset carries the same key as the template on Build, so a single kite
 * drawing serves all cards. Build splits that drawing into two groups of panels, as many as there
 * are tint colours in a preset.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Kites in two colours. Each pair of colours appears only once, so all cards are different.</summary>
public sealed class Kites : StockCollection
{
    public const string Collection = "CardKites";
    private const string Kite = "Card_Kite";

    private static readonly Rgba[] Colors = [Look.Coral, Look.Gold, Look.Mint, "#3F8FE0", Look.Violet, Look.Ink];

    public override string Key => Collection;

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> Presets
    {
        get
        {
            var presets = new List<ConfigurableMinigameAssetPreset>();
            for (var first = 0; first < Colors.Length; first++)
            {
                // Starting at first + 1 leaves out pairs of equal colours and swapped pairs, which
                // would only mirror the kite. Six colours give 5 + 4 + 3 + 2 + 1 = 15 presets.
                for (var second = first + 1; second < Colors.Length; second++)
                    presets.Add(Preset(Colors[first], Colors[second]));
            }

            return presets;
        }
    }

    private static ConfigurableMinigameAssetPreset Preset(Rgba first, Rgba second) =>
        new ConfigurableMinigameAssetPreset<MultiTintableMinigameAsset.Config>
        {
            key = Kite,
            config = new() { tintColors = [first, second] },
        };

    [Template(Kite)]
    private static Node Build()
    {
        var node = new Node(Kite);
        node.Box.Size = new(200);
        var sail = node.Fill("Sail");
        sail.Add<FitAspect>();
        Vector2 top = new(0.5f, 0),
            left = new(0.09f, 0.4f),
            right = new(0.91f, 0.4f),
            low = new(0.5f, 0.9f),
            middle = new(0.5f, 0.4f);
        var asset = node.Add<MultiTintableMinigameAsset>();
        // Each group has an upper panel, the lower panel diagonally opposite and one half of the
        // bow below, so sail panels that share an edge belong to different groups.
        asset.ColoredGraphics =
        [
            new(Panel(top, middle, left), Panel(low, middle, right), Panel(new(0.5f, 0.94f), new(0.38f, 0.89f), new(0.38f, 0.99f))),
            new(Panel(top, middle, right), Panel(low, middle, left), Panel(new(0.5f, 0.94f), new(0.62f, 0.89f), new(0.62f, 0.99f))),
        ];
        asset.DetectSpriteRenderers();
        return node;

        Graphic Panel(params Vector2[] corners)
        {
            var panel = sail.Fill("Panel").Add<Shape>();
            panel.Outline = Shape.Polygon(corners);
            panel.Hits = false;
            return panel;
        }
    }
}
