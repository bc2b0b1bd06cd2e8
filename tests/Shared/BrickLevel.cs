/*
 * Turns a drawing into a brick breaker configuration in two passes. Read first sorts the lines
 * into letter looks, settings and drawing rows, and Set writes most settings straight into the
 * config. The bricks are built after the last line, so a colour or "bricks: small" counts wherever
 * it stands in the text. DrawnLevelAttribute finds Read by its game key and calls it through a
 * delegate, so it must keep taking one string and returning a config.
 */
using System.Globalization;

namespace Velmora.Tests;

/// <summary>
/// A level of the brick breaker as text. Each letter is a cell, and two equal letters side by side are one wide brick, unless the line
/// "bricks: small" is set. Lines like "c = #FF6D63 2" before the drawing set the colour and the hits of a letter. Other lines change the
/// settings: "speed: 50000", "lives: 5", "powers: 0" (percentage of plain bricks with a power), "ground: Sea", "paddle: Log 150" (look
/// and width) and "ball: Star".
/// </summary>
public static class BrickLevel
{
    private const int Columns = 13,
        Rows = 20;
    private const float Cell = 50;

    /// <summary>
    /// Letters are case sensitive, and a letter that is not listed here becomes a normal brick.
    /// </summary>
    private static readonly Dictionary<char, string> Kinds = new()
    {
        ['#'] = WallBrickObject.Key,
        ['A'] = BallMultiplierBrickObject.Key,
        ['B'] = BombBrickObject.Key,
        ['E'] = PaddleExpansionBrickObject.Key,
        ['F'] = FireBallBrickObject.Key,
        ['K'] = PaddleShrinkBrickObject.Key,
        ['L'] = PaddleShooterBrickObject.Key,
        ['N'] = PenaltyPointsBrickObject.Key,
        ['P'] = PointsBrickObject.Key,
        ['S'] = ShieldBrickObject.Key,
    };

    [DrawnLevel("brickbreaker")]
    public static MG_brickBreaker.BrickBreakerConfig Read(string text)
    {
        var config = new MG_brickBreaker.BrickBreakerConfig
        {
            paddleConfig = { paddleWidth = 110 },
            backgroundConfig = { isSprite = true, spriteKey = "dusk-hills" },
        };
        var (rows, small) = (new List<string>(), false);
        var plain = new Dictionary<char, string[]>();
        foreach (var line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            var words = line.Split([' ', ':', '='], StringSplitOptions.RemoveEmptyEntries);
            // The '=' test comes first, and a drawing row may contain neither '=' nor ':'. Blank
            // lines are dropped and outer spaces trimmed, so empty rows and gaps at the left must
            // be drawn with dots.
            if (line.Contains('='))
                plain[line[0]] = words[1..];
            else if (words[0] == "bricks")
                small = words[1] == "small";
            else if (line.Contains(':'))
                Set(config, words);
            else
                rows.Add(line);
        }
        foreach (var (y, row) in rows.Index())
        {
            for (var x = 0; x < Math.Min(row.Length, Columns); x++)
            {
                if (row[x] == '.')
                    continue;
                // Pairs form from the left, so "aaa" is a wide brick and then a small one. Cells
                // past the last column are ignored, also as the second half of a pair.
                var width = !small && x + 1 < Math.Min(row.Length, Columns) && row[x + 1] == row[x] ? 2 : 1;
                // The position is the centre of the brick, with y growing upwards. A wide brick at
                // x = 3 in the top row gets (3 + 1) * 50 = 200 and 19.5 * 50 = 975.
                var brick = new BrickObjectConfig
                {
                    localPosition = new((x + width / 2f) * Cell, (Rows - y - 0.5f) * Cell),
                    sizeDelta = new(width * Cell, Cell),
                    xCount = width,
                    yCount = 1,
                };
                // A colour line does not change the kind: 'B' stays a bomb brick in the new
                // colour. Without a second word, hitBreakCount keeps its default.
                if (plain.TryGetValue(row[x], out var look))
                {
                    brick.artAssetInfo = new() { key = BrickArt.Key, configJson = $$"""{"tintColors":["{{look[0]}}"]}""" };
                    if (look.Length > 1)
                        brick.hitBreakCount = int.Parse(look[1], CultureInfo.InvariantCulture);
                }
                config.levelAssets.Add(
                    new() { key = Kinds.GetValueOrDefault(row[x], NormalBrickObject.Key), configJson = Json.Write(brick) }
                );
                // Skips the second cell of a wide brick, which would otherwise start a brick
                // overlapping this one.
                x += width - 1;
            }
        }
        return config;
    }

    private static void Set(MG_brickBreaker.BrickBreakerConfig config, string[] words)
    {
        // "paddle: Log 150" gives 150 here and the look in words[1]. A last word that is no number
        // gives 0, so a paddle line needs its width.
        var number = float.TryParse(words[^1], CultureInfo.InvariantCulture, out var last) ? last : 0;
        switch (words[0])
        {
            case "speed":
                config.ballSpeed = number;
                break;
            case "lives":
                config.totalLives = (int)number;
                break;
            case "powers":
                config.randomPowerPercent = number;
                break;
            case "ground":
                // First throws on an unknown name. The copy keeps changes to this level out of the
                // shared preset.
                config.backgroundConfig = Json.Copy(BrickPresets.Backgrounds.First(ground => ground.name == words[1]).config);
                break;
            case "paddle":
                config.paddleConfig.artAssetInfo = new(BrickPresets.Paddles.First(paddle => paddle.name == words[1]).config.artAssetInfo!);
                config.paddleConfig.paddleWidth = number;
                break;
            case "ball":
                config.ballConfig.artAssetInfo = new(BrickPresets.Balls.First(ball => ball.name == words[1]).config.artAssetInfo!);
                break;
            default:
                throw new ArgumentException($"A level has no '{words[0]}'");
        }
    }
}
