namespace Velmora;

public sealed class ChatSentSignal
{
    public string recipientId = "";
    public string message = "";
    public string kind = "";
}

public sealed class ChatReceivedSignal
{
    public string senderId = "";
    public ChatCompactMessage ccm = null!;
}

public sealed class ChatMessagesLoadedSignal
{
    public string recipientId = "";

    /// <summary>True when only messages newer than the last known one were loaded.</summary>
    public bool isUpdate;
    public List<ChatMessage> messages = [];
}

public sealed class ChatListLoadedSignal
{
    public List<ChatSummary> summaries = [];
}

public sealed class ChatUpdateSignal;

public sealed class ChatGiftOpenedSignal
{
    public GiftChatBubbleWidget widget = null!;
}

public sealed class ChatGiftPurchasedSignal
{
    public ChatGift gift = null!;
}

public sealed class CommentsLoadedSignal(List<Comment> commentsList, bool newCommentAdded)
{
    public List<Comment> Comments { get; } = commentsList;
    public bool NewCommentAdded { get; } = newCommentAdded;
}

public sealed class LoadMoreCommentsSignal;
