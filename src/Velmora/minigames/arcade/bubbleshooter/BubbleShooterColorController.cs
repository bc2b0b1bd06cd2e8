namespace Velmora;

/// <summary>
/// Draws from a bucket and refills it when it is empty. The same item never comes twice in a row if there is another one.
/// </summary>
public sealed class BucketRandomizer<T>(IReadOnlyList<T> startingBucket, VelmoraRandom random)
{
    private readonly List<T> _bucket = [.. startingBucket];
    private T? _lastItemUsed;

    public T GetRandom()
    {
        var item = _bucket[random.Range(0, _bucket.Count)];
        if (Equals(item, _lastItemUsed) && _bucket.FindAll(other => !Equals(other, item)) is { Count: > 0 } others)
            item = others[random.Range(0, others.Count)];
        _bucket.Remove(item);
        if (_bucket.Count == 0)
            _bucket.AddRange(startingBucket);
        return _lastItemUsed = item;
    }
}

/// <summary>Colours a whole wall with the round's random numbers and avoids large groups of one colour.</summary>
public static class BubbleShooterColorController
{
    private const int SmallWall = 50,
        SmallCluster = 5,
        LargeCluster = 10,
        CarryEvery = 4;

    /// <summary>Palettes by the names that the editor offers.</summary>
    public static readonly IReadOnlyDictionary<string, Rgba[]> ColorLists = new Dictionary<string, Rgba[]>
    {
        ["cool"] = [Look.Sky, Look.Mint, Look.Violet, "#8EE05A"],
        ["warm"] = [Look.Coral, Look.Gold, "#FF9F45", "#FF9AE0"],
        ["random"] = [Look.Coral, Look.Gold, Look.Mint, Look.Sky, Look.Violet],
    };

    /// <param name="palette">Name of a palette. It is used if the level has fewer than two colours of its own.</param>
    public static void SetUpRandomColors<T>(SlotMap<string, T> placedBubbles, string palette, ISeededRandom rand, Rgba[] bubbleColors)
        where T : class, IWallBubble
    {
        if (bubbleColors.Length >= 2)
        {
            Paint(placedBubbles, bubbleColors, rand);
            return;
        }
        if (ColorLists.TryGetValue(palette, out var colors))
            Paint(placedBubbles, colors, rand);
        else
            Log.Error($"Color List not found with name {palette}");
    }

    private static void Paint<T>(SlotMap<string, T> placedBubbles, Rgba[] palette, ISeededRandom rand)
        where T : class, IWallBubble
    {
        var cap = placedBubbles.Count < SmallWall ? SmallCluster : LargeCluster;
        var carried = default(Rgba);
        foreach (var (i, bubble) in placedBubbles.Select(entry => entry.Value).ToList().Index())
        {
            var first = (i + 1) % CarryEvery != 0 || carried == default ? palette[rand.Range(0, palette.Length)] : carried;
            if (!SetBubbleColor(placedBubbles, bubble, first, palette, rand, cap))
                ColorBubble(bubble, first, palette, rand);
            carried = bubble.IsNegativePower ? default : bubble.BubbleColor;
        }
    }

    /// <summary>Tries the palette from this colour on, until the bubble joins no large group. False if every colour does.</summary>
    private static bool SetBubbleColor<T>(
        SlotMap<string, T> placedBubbles,
        T bubble,
        Rgba color,
        Rgba[] palette,
        ISeededRandom rand,
        int cap
    )
        where T : class, IWallBubble
    {
        for (var tries = 0; tries < palette.Length; tries++)
        {
            ColorBubble(bubble, color, palette, rand);
            // Skip harmful bubbles, whose colour never changes. Searching a wall full of them would take many seconds.
            if (
                bubble.IsNegativePower
                || BubbleShooterHelper.GetCluster(placedBubbles, bubble, matchColors: true, resetFlags: true).Count < cap
            )
            {
                return true;
            }
            color = palette[(Array.IndexOf(palette, color) + 1) % palette.Length];
        }
        return false;
    }

    private static void ColorBubble(IWallBubble bubble, Rgba color, Rgba[] palette, ISeededRandom rand)
    {
        if (bubble.IsNegativePower)
            return;
        if (bubble.IsMultiColored)
            bubble.ChangeBubbleColors(color, palette[rand.Range(0, palette.Length)]);
        else
            bubble.ChangeBubbleColor(color);
    }
}
