namespace Velmora;

/// <summary>The signed-in player: the public profile and the private data of the account.</summary>
public interface ILocalUser : IPlayer, IRLConfig
{
    int sessionCount { get; }
    int roundsInSession { get; }
    bool startNewMatch { get; set; }

    /// <summary>Milliseconds left of the starter offer. Set it to 0 to end the offer.</summary>
    long starterPackRemaining { get; set; }
    bool promptRateEligible { get; }

    /// <summary>The player has reached a level and not been told yet.</summary>
    bool newIQ { get; }

    /// <summary>Keys of the games that were played last, newest first.</summary>
    List<string> MiniGameShortCuts { get; }
    void CreditXP(int amount);
    bool BundleAvailable(string bundleTag);
    int VirtualGoodsOwned(string vGood);
    void UpdateVirtualGoods(string vGood, int delta);
    void UpdateAchievement(AchievementManager.AchievementProgress update);
    void UpdateMinigameStats(GameRound round);
    void UpdateMinigameStats(NewRecordMessage newRecordMessage);
    void UpdatePVPStats(PingPongGame game);
    void UpdateRecentGames(string minigameKey);
    void AddFavoriteGame(string gameKey);
    void RemoveFavoriteGame(string gameKey);
    void AddLikedGame(string gameKey);
    void RemoveLikedGame(string gameKey);
    void FireUpdate();
    int AdHideRewardedTimeMinutes { get; }

    /// <summary>Server time until which advertisements are hidden, in milliseconds.</summary>
    long AdHideExpiry { get; }
    long AdHideExpiryRemainsMs { get; }
    void SetAdHideExpiryFromNow(long msFromNow);
    int bestLoginStreak { get; }
    int loginStreak { get; }

    /// <summary>Ids of linked accounts by system: "AP" for Apple, "GP" for Google.</summary>
    Dictionary<string, string> externalIds { get; }
    bool IsAppleConnected { get; }
    bool IsGoogleConnected { get; }
    int AcceptedTOSVersion { get; }
    void UpdateLocalPlayerDetails(AccountDetailsResponse details);
    List<string> likedMinigames();
    PlayerMinigameInfo? GetPlayerMinigameInfo(string minigameKey);
    LocalUser.PlayerBotDataRecord? GetPlayerBotDataRecord(string botId);

    /// <summary>What each robot has said and will say, by the robot's id.</summary>
    IReadOnlyDictionary<string, LocalUser.PlayerBotDataRecord> PlayerBotData { get; }
}
