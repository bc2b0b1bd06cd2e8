namespace Velmora;

// Types that signals carry and whose owners have not landed them yet.
// When you land one of them, delete its line here.

public partial interface IPlayer
{
    string? name { get; set; }
    string? photoUrl { get; set; }
    int iq { get; }
    TimedMinigameStats basicMinigameStats { get; }
    string velmoraID { get; }
}

public partial interface ILocalUser : IPlayer, IRLConfig
{
    int AcceptedTOSVersion { get; }
    int sessionCount { get; }
    void UpdateMinigameStats(NewRecordMessage record);
    void UpdateAchievement(AchievementManager.AchievementProgress achievement);
}

public partial class PlayerManager(SignalBus signalBus) : RLConfig(signalBus);

public partial interface IConnectionManager : IRLConfig
{
    bool LoggedOutFlag { get; set; }
    void UpdateDetails(
        string? displayName, System.Net.Mail.MailAddress? newEmail, Gender? gender, string? profilePhoto, string? newPassword, Action? onSuccess = null, Action<Error>? onError = null);
}

public partial class AnimatedFlair;

public partial class CurrencyToolTipPopup;

public partial class ZingwellProduct;

public partial class TransactionData;

public partial class Wardrobe;

public partial class VideoUnlockProgress;

public partial class IQXP;

public partial class PingPongRelationship;

public partial class PingPongGame;

public partial class ChatCompactMessage;

public partial class ChatMessage;

public partial class ChatSummary;

public partial class GiftChatBubbleWidget;

public partial class ChatGift;

public partial class Comment;

public partial class PlayerAsset;

public partial class DecorationsManager { public partial class Decoration; }

// What the minigame catalogue reads of the signed-in player.
public partial interface ILocalUser
{
    string? unlockedMinigames { get; set; }
    DetailedMinigameStats detailedMinigameStats { get; }
    PlayerMinigameInfo? GetPlayerMinigameInfo(string minigameKey);
}

public sealed partial class DetailedMinigameStats
{
    public Dictionary<string, TimedMinigameStats> minigames = [];
}

public sealed partial class TimedMinigameStats
{
    public BasicMinigameStats allTime = new();
    public Dictionary<string, long> bestTimes = [];
}

public partial interface IIQXPManager : IRLConfig;

public sealed partial class BasicMinigameStats
{
    public int roundCount;
}
