namespace Velmora;

[Signal]
public sealed class ChatSentSignal
{
    public string recipientId = "";
    public string message = "";
    public string kind = "";
}

[Signal]
public sealed class ChatReceivedSignal
{
    public string senderId = "";
    public ChatCompactMessage ccm = null!;
}

[Signal]
public sealed class ChatMessagesLoadedSignal
{
    public string recipientId = "";

    /// <summary>True when only messages newer than the last known one were loaded.</summary>
    public bool isUpdate;
    public List<ChatMessage> messages = [];
}

[Signal]
public sealed class ChatListLoadedSignal
{
    public List<ChatSummary> summaries = [];
}

[Signal]
public sealed class ChatUpdateSignal;

[Signal]
public sealed class ChatGiftOpenedSignal
{
    public GiftChatBubbleWidget widget = null!;
}

[Signal]
public sealed class ChatGiftPurchasedSignal
{
    public ChatGift gift = null!;
}

[Signal]
public sealed class CommentsLoadedSignal(List<Comment> commentsList, bool newCommentAdded)
{
    public List<Comment> Comments { get; } = commentsList;
    public bool NewCommentAdded { get; } = newCommentAdded;
}

[Signal]
public sealed class LoadMoreCommentsSignal;
