namespace Velmora;

// Types that signals carry and whose owners have not landed them yet.
// When you land one of them, delete its line here.

public partial class TransactionData;

public partial class ChatCompactMessage;

public partial class ChatMessage;

public partial class ChatSummary;

public partial class GiftChatBubbleWidget;

public partial class ChatGift;

public partial class Comment;
