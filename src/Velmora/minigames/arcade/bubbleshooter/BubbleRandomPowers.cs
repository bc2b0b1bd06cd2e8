using Newtonsoft.Json;

namespace Velmora;

/// <summary>
/// Turns some plain bubbles of a level into powers before they are created, and gives the others the style of the level. It draws from
/// the round's random numbers in the order of the level, so that both players of a duel get the same wall.
/// </summary>
internal sealed class BubbleRandomPowers(ISeededRandom random, StreakAssist streakAssist, MG_BubbleShooter.BubbleShooterConfig config)
{
    /// <summary>Initial weights of the powers. Harmful ones are excluded.</summary>
    private static readonly (string Bubble, int Weight)[] Weights =
    [
        (BubbleObjectBomb.Key, 100),
        (BubbleObjectHorizontalLine.Key, 100),
        (BubbleObjectPoints.Key, 100),
        (BubbleObjectRainbow.Key, 80),
        (BubbleObjectShotsAdder.Key, 60),
        (BubbleObjectFireBall.Key, 60),
        (BubbleObjectColorEliminator.Key, 40),
    ];

    /// <summary>Bubbles with these words in their keys stay as the maker placed them.</summary>
    private static readonly string[] Untouched = ["Special", "Hazard", "Picture", "Power"];

    private readonly BubbleGrid _grid = new(config.bubbleWidth, config.bubbleHeight);
    private float _adjustedPercent = config.randomPowerPercent;
    private int _topRow = config.topRow;

    public IReadOnlyList<ConfigurableMinigameAssetInfo> Exchange(IReadOnlyList<ConfigurableMinigameAssetInfo> level)
    {
        if (config.randomPowerPercent <= 0)
            return level;
        streakAssist.SetUp([.. Weights.Select(one => new StreakAssist.Item(one.Bubble, one.Weight, one.Weight))], 50, 20, null);
        return [.. level.Select(Exchange)];
    }

    private ConfigurableMinigameAssetInfo Exchange(ConfigurableMinigameAssetInfo info)
    {
        if (info?.key?.Contains("bubble", StringComparison.OrdinalIgnoreCase) != true || !TryRead(info, out var saved))
            return info!;
        // Every bubble may raise the top row, which holds the wall.
        var row = _grid.GetBubbleRow(saved.localPosition);
        var exchanged = Array.Exists(Untouched, info.key.Contains) ? info : Swap(info, saved, RollPower(saved));
        _topRow = Math.Max(_topRow, row);
        return exchanged;
    }

    private static bool TryRead(ConfigurableMinigameAssetInfo info, out BubbleObjectConfig saved)
    {
        saved = new();
        try
        {
            saved = ConfigurableMinigameAssetManager.DeserializeConfigJson<BubbleObjectConfig>(info.configJson) ?? saved;
        }
        // The spawner reports the error and leaves the bubble out.
        catch (JsonException)
        {
            return false;
        }
        return float.IsFinite(saved.localPosition.Length());
    }

    /// <summary>
    /// Returns a power, or null. The chance drops after a power and recovers with each miss. The top row, which holds the wall, gets no
    /// powers.
    /// </summary>
    private string? RollPower(BubbleObjectConfig saved)
    {
        var hit = random.Range(0f, 1f) <= _adjustedPercent / 100 && saved.localPosition.Y < _grid.Height * _topRow;
        if (hit)
        {
            _adjustedPercent = config.randomPowerPercent / config.streakReturnAdjust;
            return (string?)streakAssist.GetItem(random)?.GameItem;
        }
        if (_adjustedPercent < config.randomPowerPercent)
            _adjustedPercent += config.randomPowerPercent / config.streakReturnAdjust;
        return null;
    }

    private ConfigurableMinigameAssetInfo Swap(ConfigurableMinigameAssetInfo info, BubbleObjectConfig saved, string? power) =>
        new()
        {
            key = power ?? info.key,
            configJson = Json.Write(
                new BubbleObjectConfig
                {
                    localPosition = saved.localPosition,
                    bubbleObjectType = power == null ? BubbleObjectType.DefaultBubble : BubbleArt.TypeOf(power),
                    artAssetInfo = new()
                    {
                        key = BubbleArt.KeyOf(power ?? BubbleObjectDefault.Key, config.bubbleStyle),
                        configJson = saved.artAssetInfo?.configJson,
                    },
                }
            ),
        };
}
