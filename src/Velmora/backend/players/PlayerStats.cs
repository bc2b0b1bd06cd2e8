/*
 * Plain data objects for game statistics and profile decoration, filled from JSON as parts of
 * Player. TimedMinigameStats also changes its own numbers: each round or duel is counted in all
 * three periods at once.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>A number for all time, this week and this month.</summary>
public sealed class TimedInt
{
    public int allTime,
        week,
        month;
}

public sealed class BasicMinigameStats
{
    public int pvpWon,
        pvpLost,
        roundCount;

    [JsonIgnore]
    public int pvpTotal => pvpWon + pvpLost;

    /// <summary>
    /// Whole percent, rounded down: 2 wins and 1 loss give 66. Without any duels it is 0, which
    /// avoids dividing by zero.
    /// </summary>
    [JsonIgnore]
    public int pvpWinPercent => pvpTotal < 1 ? 0 : (int)(pvpWon * 100f / pvpTotal);
}

public sealed class TimedMinigameStats
{
    private const string Easy = "easy";
    /// <summary>
    /// Stands for no time yet; being so large, it loses to the first shorter time in
    /// UpdateBestTime.
    /// </summary>
    private const long NoTime = int.MaxValue;

    public BasicMinigameStats allTime = new(),
        week = new(),
        month = new();
    public Dictionary<string, long> bestTimes = new()
    {
        [Easy] = NoTime,
        ["medium"] = NoTime,
        ["hard"] = NoTime,
    };

    /// <summary>
    /// Built at each read, so it holds the current objects even after JSON has replaced them;
    /// changing them through the array changes the fields' own objects.
    /// </summary>
    private BasicMinigameStats[] Periods => [allTime, week, month];

    public void playRound()
    {
        foreach (var period in Periods)
            period.roundCount++;
    }

    public void incrementPvPStats(bool won)
    {
        foreach (var period in Periods)
        {
            if (won)
                period.pvpWon++;
            else
                period.pvpLost++;
        }
    }

    /// <summary>Keeps the shorter of the two times.</summary>
    public void UpdateBestTime(long value) => bestTimes[Easy] = Math.Min(value, bestTimes.GetValueOrDefault(Easy, NoTime));
}

public sealed class TimedTopGames
{
    public string[]? allTime,
        week,
        month;
}

public sealed class DetailedMinigameStats
{
    public Dictionary<string, TimedMinigameStats> categories = [],
        minigames = [];
    public TimedTopGames topGames = new();
}

/// <summary>The background and ornaments of a profile.</summary>
public sealed class Wardrobe
{
    public string? bg;
    public List<string>? ornaments;

    /// <summary>
    /// Also works without ornaments; then only the background can match.
    /// </summary>
    public bool HasDecoration(string key) => key == bg || ornaments?.Contains(key) == true;
}
