namespace Velmora;

/// <summary>
/// How many things a level may hold, and how far out: more than anybody ever placed, and few enough for every device. The game
/// leaves out what is beyond, for both players of a duel alike; its server stores no longer levels.
/// </summary>
internal static class LevelLimits
{
    /// <summary>More than any single thing pays.</summary>
    public const int Points = 10_000;

    /// <summary>
    /// Letters of a key, a word of praise or the settings of one part. A longer one would take seconds to be laid out, and gigabytes where
    /// each thing of a level names it.
    /// </summary>
    public const int Text = 2000;

    /// <summary>Letters of a game as it is stored: more than the largest level takes that is built by hand.</summary>
    public const int Record = 900_000;

    /// <summary>From the middle of a level, or from its start.</summary>
    public const float Farthest = 200_000;

    public const int RaceThings = 600,
        RaceTrack = 200,
        SlopeThings = 2000,
        SeaThings = 600,
        Bricks = 600,
        Bubbles = 1500;

    /// <summary>The lists in the games' configurations.</summary>
    public static readonly (string Game, string List, int Most)[] All =
    [
        ("racing", "levelAssets", RaceThings),
        ("racing", "trackConfig.trackNodes", RaceTrack),
        ("skiing", "levelAssets", SlopeThings),
        ("rererazov", "LevelAssets", SeaThings),
        ("brickbreaker", "levelAssets", Bricks),
        ("bubbleshooter", "levelAssets", Bubbles),
    ];

    /// <summary>How many things the editor of that game places.</summary>
    public static int ThingsOf(string? game) =>
        All.Where(limit => limit.Game == game).Select(limit => limit.Most).FirstOrDefault(int.MaxValue);

    public static void Cut<T>(List<T> things, int most)
    {
        if (things.Count > most)
            things.RemoveRange(most, things.Count - most);
    }
}
