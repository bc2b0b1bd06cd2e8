using Newtonsoft.Json;

namespace Velmora;

/// <summary>
/// Turns some plain bubbles of a level into powers before they are made, and dresses the others in the level's style. It draws
/// from the round's random in the order of the level, so that both players of a duel meet the same wall.
/// </summary>
internal sealed class BubbleRandomPowers(ISeededRandom random, StreakAssist streakAssist, MG_BubbleShooter.BubbleShooterConfig config)
{
    /// <summary>How often each kind comes at first; nothing harmful is among them.</summary>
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

    /// <summary>These are as their maker wants them.</summary>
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
        // Everything that is a bubble may raise the row that holds the wall.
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
        // The spawner says so and leaves it out.
        catch (JsonException)
        {
            return false;
        }
        return float.IsFinite(saved.localPosition.Length());
    }

    /// <summary>The chance falls after a power and comes back with each miss. What holds the wall never becomes one.</summary>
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
