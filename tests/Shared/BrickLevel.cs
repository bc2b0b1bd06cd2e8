using System.Globalization;

namespace Velmora.Tests;

/// <summary>
/// A level of the brick breaker, drawn with letters: a row of text for each row of cells, two equal letters side by side are one
/// wide brick. Lines like "c = #FF6D63 2" before the drawing say colour and hits of a letter.
/// </summary>
public static class BrickLevel
{
    private const int Columns = 13,
        Rows = 20;
    private const float Cell = 50;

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
        var lines = text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
        var plain = lines
            .Where(line => line.Contains('='))
            .ToDictionary(line => line[0], line => line[(line.IndexOf('=') + 1)..].Split(' ', StringSplitOptions.RemoveEmptyEntries));
        var level = new List<ConfigurableMinigameAssetInfo>();
        foreach (var (row, y) in lines.Where(line => !line.Contains('=')).Select((row, y) => (row, y)))
        {
            for (var x = 0; x < Math.Min(row.Length, Columns); x++)
            {
                if (row[x] == '.')
                    continue;
                var width = x + 1 < Math.Min(row.Length, Columns) && row[x + 1] == row[x] ? 2 : 1;
                var config = new BrickObjectConfig
                {
                    localPosition = new((x + width / 2f) * Cell, (Rows - y - 0.5f) * Cell),
                    sizeDelta = new(width * Cell, Cell),
                    xCount = width,
                    yCount = 1,
                };
                if (plain.TryGetValue(row[x], out var look))
                {
                    config.artAssetInfo = new() { key = BrickArt.Key, configJson = $$"""{"tintColors":["{{look[0]}}"]}""" };
                    if (look.Length > 1)
                        config.hitBreakCount = int.Parse(look[1], CultureInfo.InvariantCulture);
                }
                level.Add(new() { key = Kinds.GetValueOrDefault(row[x], NormalBrickObject.Key), configJson = Json.Write(config) });
                x += width - 1;
            }
        }
        return new()
        {
            levelAssets = level,
            paddleConfig = { paddleWidth = 110 },
            backgroundConfig = { isSprite = true, spriteKey = "dusk-hills" },
        };
    }
}
