namespace Velmora.Server;

/// <summary>
/// Numbers that belong to no feature alone. Others are constants at the top of their feature's class, or in the records of "content/records".
/// </summary>
internal static class Rules
{
    public const int StartingCoins = 200;
    public const int StartingGems = 20;
    public const int StartingReplayTokens = 3;

    /// <summary>Raise it when the terms change: all players are then asked to accept them.</summary>
    public const int TermsVersion = 1;

    /// <summary>Levels that unlock parts of the game, one part a level, in the order of the rewards in the record "iqxpTable".</summary>
    public static readonly IReadOnlyDictionary<string, int> UnlockLevels = new Dictionary<string, int>
    {
        ["iqToUnlockDailyRewards"] = 3,
        ["iqToUnlockSocialFeatures"] = 4,
        ["iqToUnlockGameLab"] = 5,
        ["iqToUnlockTournaments"] = 6,
        ["iqToUnlockLeagues"] = 7,
    };
}
