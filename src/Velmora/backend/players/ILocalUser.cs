namespace Velmora;

/// <summary>The signed-in player: a player like all others, and what only the owner of the account has.</summary>
public interface ILocalUser : IPlayer, IRLConfig
{
    int sessionCount { get; }
    int roundsInSession { get; }
    bool startNewMatch { get; set; }

    /// <summary>Milliseconds left of the starter offer; setting 0 ends it.</summary>
    long starterPackRemaining { get; set; }
    bool promptRateEligible { get; }

    /// <summary>A level was reached that the player has not been told of.</summary>
    bool newIQ { get; }

    /// <summary>The games played last, newest first.</summary>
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

    /// <summary>Server time until which advertisements stay hidden.</summary>
    long AdHideExpiry { get; }
    long AdHideExpiryRemainsMs { get; }
    void SetAdHideExpiryFromNow(long msFromNow);
    int bestLoginStreak { get; }
    int loginStreak { get; }

    /// <summary>Linked accounts by system: "AP", "GP".</summary>
    Dictionary<string, string> externalIds { get; }
    bool IsAppleConnected { get; }
    bool IsGoogleConnected { get; }
    int AcceptedTOSVersion { get; }
    void UpdateLocalPlayerDetails(AccountDetailsResponse details);
    List<string> likedMinigames();
    PlayerMinigameInfo? GetPlayerMinigameInfo(string minigameKey);
    LocalUser.PlayerBotDataRecord? GetPlayerBotDataRecord(string botId);

    /// <summary>What each robot has said and will say, by its id.</summary>
    IReadOnlyDictionary<string, LocalUser.PlayerBotDataRecord> PlayerBotData { get; }
}
