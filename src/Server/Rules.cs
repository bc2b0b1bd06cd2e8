namespace Velmora.Server;

/// <summary>The numbers that belong to no feature alone. A feature keeps its own.</summary>
internal static class Rules
{
    public const int StartingCoins = 200;
    public const int StartingGems = 20;
    public const int StartingReplayTokens = 3;

    /// <summary>Raise it when the terms change: everybody is asked again.</summary>
    public const int TermsVersion = 1;

    /// <summary>So long a player is new. Anybody can be many new players, so these together may do little to others.</summary>
    private static readonly TimeSpan New = TimeSpan.FromDays(1);

    /// <summary>Whoever was created after this time, as the database has it, is new.</summary>
    public static long NewSince(DateTimeOffset now) => (now - New).ToUnixTimeMilliseconds();

    /// <summary>One new thing a level, in the order of the rewards in the level table.</summary>
    public static readonly IReadOnlyDictionary<string, int> UnlockLevels = new Dictionary<string, int>
    {
        ["iqToUnlockDailyRewards"] = 3,
        ["iqToUnlockSocialFeatures"] = 4,
        ["iqToUnlockGameLab"] = 5,
        ["iqToUnlockTournaments"] = 6,
        ["iqToUnlockLeagues"] = 7,
    };
}
