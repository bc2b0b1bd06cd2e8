namespace Velmora.Server;

/// <summary>The numbers the game is balanced by. The client learns those it shows from the account details.</summary>
internal static class Rules
{
    public const int StartingCoins = 200;
    public const int StartingGems = 20;
    public const int StartingReplayTokens = 3;

    public const int XpPerSoloPlay = 10;
    public const int XpPerDuelTurn = 50;
    public const int XpPerTournamentEntry = 1;
    public const int ResignedTurnCoins = 5;

    public const int FavoriteGames = 9;
    public const int RecentGames = 9;

    /// <summary>Raise it when the terms change: everybody is asked again.</summary>
    public const int TermsVersion = 1;

    public static readonly TimeSpan ResetPasswordLife = TimeSpan.FromDays(1);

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
