using System.Globalization;

namespace Velmora.Tests;

/// <summary>
/// A wall of the bubble shooter as text. Each letter is a bubble, and rows of nine and ten bubbles alternate from the top row down. Lines
/// before the drawing set the colour of a letter ("c = #FF6D63") and its kind ("B = #FF6D63 BubblePower_Bomb"). Other lines change the
/// settings: "shots: 30", "powers: 0" (percentage of random powers) and "colors: random", which colours the wall again in every round
/// with the colours of the letters.
/// </summary>
public static class BubbleLevel
{
    /// <summary>All kinds of bubbles, by their keys.</summary>
    public static readonly IReadOnlyDictionary<string, BubbleObjectType> Kinds = typeof(IBubbleObject)
        .Assembly.GetTypes()
        .Where(type => type.IsAssignableTo(typeof(IBubbleObject)) && !type.IsAbstract)
        .ToDictionary(
            type => (string)type.GetField("Key")!.GetRawConstantValue()!,
            type => ((IBubbleObject)Activator.CreateInstance(type)!).BubbleType
        );

    [DrawnLevel("bubbleshooter")]
    public static MG_BubbleShooter.BubbleShooterConfig Read(string text)
    {
        var config = new MG_BubbleShooter.BubbleShooterConfig { backgroundConfig = { gradient = new("#7C8CFF", "#3C2F9E") } };
        var letters = new Dictionary<char, (Rgba Color, string Kind)>();
        var row = BubbleGrid.defaultTopRow;
        foreach (var line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            var words = line.Split([' ', ':', '='], StringSplitOptions.RemoveEmptyEntries);
            if (line.Contains('='))
                letters[line[0]] = (words[1], words.ElementAtOrDefault(2) ?? BubbleObjectDefault.Key);
            else if (words[0] == "shots")
                config.shotCount = int.Parse(words[1], CultureInfo.InvariantCulture);
            else if (words[0] == "powers")
                config.randomPowerPercent = int.Parse(words[1], CultureInfo.InvariantCulture);
            else if (words[0] == "colors")
                config.colorControl = words[1];
            else if (words[0] == "sky")
                config.backgroundConfig.gradient = new(words[1], words[2]);
            else if (words[0] == "style")
                Dress(BubblePresets.Styles.First(style => style.name == words[1]));
            else if (words[0] == "shooter")
                Arm(BubblePresets.Shooters.First(shooter => shooter.name == words[1]));
            else
                AddRow(line, row--);
        }
        if (config.colorControl != MG_BubbleShooter.BubbleShooterConfig.KeepColors)
            config.bubbleColors = [.. letters.Values.Select(letter => letter.Color).Distinct()];
        return config;

        void Dress(BubbleStylePreset style)
        {
            config.bubbleStyle = style.config.style;
            config.ceilingConfig.sprite = BubblePresets.KeyBeside(BubblePresets.Styles, style, BubblePresets.Ceilings);
        }

        void Arm(BubbleShooterShooterPreset shooter)
        {
            config.shooterConfig.sprite = shooter.config.sprite;
            config.lineAssetInfo.key = BubblePresets.KeyBeside(BubblePresets.Shooters, shooter, BubblePresets.Lines);
        }

        void AddRow(string line, int y)
        {
            var first = BubbleGrid.IsEven(y) ? 0 : 1;
            foreach (var (i, letter) in line.Index())
            {
                if (letter == '.' || !BubbleGrid.Has((i + first, y)))
                    continue;
                var (color, kind) = letters[letter];
                config.levelAssets.Add(
                    new()
                    {
                        key = kind,
                        configJson = Json.Write(
                            new BubbleObjectConfig
                            {
                                localPosition = BubbleGrid.Stock.GetLocalPositionBasedOnRowCol(i + first, y),
                                bubbleObjectType = Kinds.GetValueOrDefault(kind),
                                artAssetInfo = BubbleArt.Of(kind, config.bubbleStyle, color),
                            }
                        ),
                    }
                );
            }
        }
    }
}
