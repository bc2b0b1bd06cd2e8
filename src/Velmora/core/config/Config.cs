namespace Velmora;

/// <summary>Settings of the client with their default values. After the sign-in, the server replaces single values.</summary>
[Service]
public sealed partial class Config
{
    // Placeholders. The server of a real deployment sends these values.
    public string androidSenderId = "000000000000";
    public string supportEmail = "support@velmora.example";
    public string iTunesAppId = "000000000";

    // Player levels that unlock features.
    public int iqToUnlockLeagues = 7;
    public int iqToUnlockTournaments = 5;
    public int iqToUnlockGameLab = 5;
    public int iqToUnlockSocialFeatures = 4;
    public int iqToUnlockDailyRewards = 4;

    public int pvpWinnerPrize = 2;
    public int pvpLoserPrize = 1;
    public int turnResignCoinCost = 5;

    public string firstBotId = "b07000000000000000000001";
    public string firstBotMinigame = "speedsort";
    public string secondBotId = "b07000000000000000000002";
    public string secondBotMinigame = "speedsort";
    public int withStockPhotos;

    public int xpPerTournamentEntry = 1;
    public int xpPerSoloPlay = 10;
    public int xpPerPVPTurn = 50;

    public int pingPongRelationshipPageSize = 20;
    public int pingPongRelationshipPreloadCount = 40;
    public int pingPongRelationshipInactiveDays = 7;
    public RewardConfig pingPongPlayReward = new() { xp = 10 };
    public RewardConfig pingPongGameWinReward = new() { coins = 2 };
    public RewardConfig pingPongGameLostReward = new() { coins = 1 };

    /// <summary>Seconds before the player can unlock another item with a video.</summary>
    public float videoUnlockCooldown = 300;
    public int interstitialLevel = 4;
    public int favoriteGamesLimit = 9;
    public int recentGamesLimit = 9;

    // Versions of the records. 0 means the record that is built into the app.
    public string iqxpTableKey = "iqxpTable";
    public int iqxpTableVersion;
    public string minigamesInventoryKey = "minigamesInventory";
    public int minigamesInventoryVersion;
    public string giftListKey = "giftList";
    public int giftListVersion;
    public string emojiListKey = "emojiList";
    public int emojiListVersion;
    public string gameAssetStoreListKey = "gameAssetStoreList";
    public int gameAssetStoreListVersion;
    public string leagueDivisionsKey = "leagueDivisions";
    public int leagueDivisionsVersion;
    public string achievementsMetaKey = "achievementsMeta";
    public int achievementsMetaVersion;
    public string decorationsKey = "decorations";
    public int decorationsVersion;
    public string gameLabKey = "gamelab";
    public int gameLabVersion;
    public string virtualGoodsKey = "virtualGoods";
    public int virtualGoodsVersion;
    public string AdPacingKey = "AdConfig";
    public int AdPacingVersion;

    public int RewardedAdHideMinutes = 1;
    public int conversionRatio = 4;

    /// <summary>The player must accept the terms again if this is higher than the accepted version.</summary>
    public int currentTOSVersion;

    public string stockPhotoUrlBase = HardConfig.Current.imageHost + "/zingwell/image/upload/v1/profileStockPhotos/stock";
    public int stockPhotoStartIndex = 100;
    public int stockPhotoEndIndex = 112;
    public string minigameIconURL = HardConfig.Current.imageHost + "/zingwell/image/upload/minigames/";
    public string playerImageAssetURL = HardConfig.Current.imageHost + "/zingwell/image/upload/PlayerContent/";

    public List<string> botIds = [];

    /// <summary>URL for a stock portrait. The last part of its key becomes the file name.</summary>
    public string StockPhotoURL(string key)
    {
        // Replace the placeholder in the base URL with the name.
        const string placeholder = "stock";
        var at = stockPhotoUrlBase.LastIndexOf(placeholder, StringComparison.Ordinal);
        return stockPhotoUrlBase[..at] + key[(key.LastIndexOf('/') + 1)..] + stockPhotoUrlBase[(at + placeholder.Length)..] + ".jpg";
    }

    private long _serverOffset;

    /// <summary>The server's clock in milliseconds since 1970. It equals the device clock until the server has sent its time.</summary>
    public long serverTime
    {
        get => DeviceTime - _serverOffset;
        set
        {
            _serverOffset = DeviceTime - value;
            Vex.Log(
                $"ServerTime:{DateUtilities.DateTimeFromUnixTime(value / 1000):u} - "
                    + $"LocalUTC:{DateUtilities.DateTimeFromUnixTime(DeviceTime / 1000):u}"
            );
        }
    }

    private static long DeviceTime => App.Clock.UtcNow.ToUnixTimeMilliseconds();
}
