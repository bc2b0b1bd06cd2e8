namespace Velmora.Server;

/// <summary>The numbers that belong to no feature alone. A feature keeps its own.</summary>
internal static class Rules
{
    public const int StartingCoins = 200;
    public const int StartingGems = 20;
    public const int StartingReplayTokens = 3;

    /// <summary>Raise it when the terms change: everybody is asked again.</summary>
    public const int TermsVersion = 1;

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
