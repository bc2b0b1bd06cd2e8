namespace Velmora;

// Types that signals carry and whose owners have not landed them yet.
// When you land one of them, delete its line here.

public partial interface IAppPanel;

public partial interface IPlayer
{
    string? name { get; set; }
    string? gender { get; set; }
    Gender genderEnum { get; }
    string? photoUrl { get; set; }
    int iq { get; }
}

public partial interface ILocalUser : IPlayer, IRLConfig
{
    void UpdateLocalPlayerDetails(AccountDetailsResponse details);
    void FireUpdate();
}

public partial class LoginContext;

public partial class AnimatedFlair;

public partial class AlertPopup;

public partial class QueryAlertPopup;

public partial class GenericConfirmationPopup;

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

public partial class AchievementManager { public partial class AchievementConfig; }
