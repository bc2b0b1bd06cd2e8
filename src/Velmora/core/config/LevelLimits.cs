namespace Velmora;

/// <summary>
/// Limits for levels. They are higher than any real level needs and low enough for every device. The game ignores objects above
/// the limit, for both players of a duel. The server refuses larger levels.
/// </summary>
internal static class LevelLimits
{
    /// <summary>Points that one object may be worth.</summary>
    public const int Points = 10_000;

    /// <summary>
    /// Letters in a key, a message or the settings of one part. A longer text would take seconds to lay out, and gigabytes if
    /// every object refers to it.
    /// </summary>
    public const int Text = 2000;

    /// <summary>Letters in a stored game. The largest level that can be built by hand needs fewer.</summary>
    public const int Record = 900_000;

    /// <summary>Distance from the middle or the start of a level.</summary>
    public const float Farthest = 200_000;

    public const int RaceThings = 600,
        RaceTrack = 200,
        SlopeThings = 2000,
        SeaThings = 600,
        Bricks = 600,
        Bubbles = 1500;

    /// <summary>The limited lists in the configurations of the games.</summary>
    public static readonly (string Game, string List, int Most)[] All =
    [
        ("racing", "levelAssets", RaceThings),
        ("racing", "trackConfig.trackNodes", RaceTrack),
        ("skiing", "levelAssets", SlopeThings),
        ("rererazov", "LevelAssets", SeaThings),
        ("brickbreaker", "levelAssets", Bricks),
        ("bubbleshooter", "levelAssets", Bubbles),
    ];

    /// <summary>How many objects the editor of this game may place.</summary>
    public static int ThingsOf(string? game) =>
        All.Where(limit => limit.Game == game).Select(limit => limit.Most).FirstOrDefault(int.MaxValue);

    public static void Cut<T>(List<T> things, int most)
    {
        if (things.Count > most)
            things.RemoveRange(most, things.Count - most);
    }
}
