using System.Globalization;
using System.Numerics;

namespace Velmora.Tests;

/// <summary>
/// A course of the squid game as text. Each line is an item: its name, its position along the course, and its numbers.
/// <code>
/// Reef_Gap 900 -60 420 random moves   wall: middle and size of its gap
/// Pier_Bottom 1300 500                column: height of the gap
/// Puffer 1700 80 220 flip             floating obstacle: height and size
/// Item_Pearl 1500 120 100             treasure: height and points
/// </code>
/// Lines with "=" set a value for the course, or for all items after them, as in "tint = #FF6D63". "plants = 7" is the seed of random
/// plants. "steep = 200" is the maximum difference in height between a random gap and a gap 400 units before it. A wall whose gap is 400
/// or higher counts as two gaps.
/// </summary>
public static class SquidLevel
{
    private static readonly (string Kind, float Width, float Height)[] Plants =
    [
        ("Kelp", 170, 400),
        ("Grass", 160, 160),
        ("Fan", 150, 150),
        ("Tubes", 170, 170),
        ("Kelp", 130, 300),
    ];

    [DrawnLevel("rererazov")]
    public static MG_RereRazov.RereRazovConfig Read(string text)
    {
        var config = new MG_RereRazov.RereRazovConfig();
        var (end, tint, seed) = (1000f, (Rgba)"#FF6D63", 0);
        foreach (var line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            if (line.Split('=', StringSplitOptions.TrimEntries) is [var name, var value])
            {
                switch (name)
                {
                    case "water":
                        config.bgGradient = new(value.Split(' ')[1], value.Split(' ')[0]);
                        break;
                    case "squid":
                        config.heroConfig.artAssetInfo!.key = "Squid_" + value;
                        break;
                    case "weight":
                        Weigh(config.physics, value);
                        break;
                    case "floats":
                        config.physics.ReverseGravity = value == "yes";
                        break;
                    case "end":
                        end = Number(value);
                        break;
                    case "steep":
                        config.maxGapDifference = Number(value);
                        break;
                    case "tint":
                        tint = value;
                        break;
                    case "plants":
                        seed = int.Parse(value, CultureInfo.InvariantCulture);
                        break;
                    default:
                        throw new FormatException(line);
                }
                continue;
            }
            var words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            var numbers = words.Skip(1).TakeWhile(word => char.IsAsciiDigit(word[^1])).Select(Number).ToArray();
            config.LevelAssets.Add(new() { key = "RR_" + words[0], configJson = Json.Write(Record(words[0], numbers, words, tint)) });
        }
        config.finishLineConfigJson = Json.Write(new FinishLineConfig { position = end });
        if (seed > 0)
            Plant(config, end, new Random(seed));
        return config;
    }

    private static float Number(string word) => float.Parse(word, CultureInfo.InvariantCulture);

    private static void Weigh(MG_RereRazov.RereRazovPhysics physics, string weight) =>
        (physics.Thrust, physics.Gravity, physics.MaxVelocity, physics.HorizontalDrag) = weight switch
        {
            "Light" => (new Vector2(125, 350), 40, 150, 0.5f),
            "Medium" => (new Vector2(150, 500), 75, 200, 0.5f),
            _ => (new Vector2(150, 700), 200, 200, 0.5f),
        };

    private static MinigameAssetConfig Record(string key, float[] numbers, string[] words, Rgba tint)
    {
        var (x, tinted) = (numbers[0], key.StartsWith("Rings", StringComparison.Ordinal) || key == "SwimRing");
        bool Is(string word) => words.Contains(word);
        if (key.StartsWith("Item", StringComparison.Ordinal))
        {
            return new SquidItem.SquidItemConfig
            {
                localPosition = new(x, numbers[1]),
                size = new(110),
                pointsValue = (int)numbers[2],
            };
        }

        if (key.EndsWith("_Gap", StringComparison.Ordinal))
        {
            var gap = tinted ? new TintedGapObstacle.TintedGapObstacleConfig { tintColors = [tint] } : new GapObstacle.GapObstacleConfig();
            (gap.xPos, gap.gapPosition, gap.gapSize) = (x, numbers[1], numbers[2]);
            (gap.randomize, gap.gapMoves) = (Is("random"), Is("moves"));
            return gap;
        }
        if (key.Contains('_'))
        {
            var column = tinted
                ? new TintedAnchoredObstacle.TintedAnchoredObstacleConfig { tintColors = [tint] }
                : new AnchoredObstacle.AnchoredObstacleConfig();
            (column.xPos, column.gapHeight, column.randomize) = (x, numbers[1], Is("random"));
            return column;
        }
        var thing = tinted
            ? new TintedFloatingObstacle.TintedFloatingObstacleConfig { tintColors = [tint] }
            : new FloatingObstacle.FloatingObstacleConfig();
        (thing.xPos, thing.obstaclePosition, thing.obstacleSize, thing.flipX) = (x, numbers[1], numbers[2], Is("flip"));
        return thing;
    }

    private static void Plant(MG_RereRazov.RereRazovConfig config, float end, Random random)
    {
        for (var x = -420f; x < end + 500; x += 90 + random.Next(170))
        {
            var (kind, width, height) = Plants[random.Next(Plants.Length)];
            var front = kind is "Grass" or "Fan";
            // The foot reaches into the sand. Plants with a soft foot stand in front of it.
            var foot = -RereRazovTemplate.Height / 2 - (front ? 20 : 10) - (kind == "Kelp" ? 0 : random.Next(20));
            var plant = new DecorationConfig
            {
                layer = front ? 1 : 0,
                localPosition = new(MathF.Round(x), foot + height / 2),
                size = new(width, height),
                flipX = random.Next(2) == 0,
                artAssetInfo = new() { key = "RR_Weed_" + kind },
            };
            config.LevelAssets.Add(new() { key = DecorationMinigameAsset.Key, configJson = Json.Write(plant) });
        }
    }
}
