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

/// <summary>The local player has said something about a game; its counters know already.</summary>
[Signal]
public sealed class CommentAddedSignal(string gameId)
{
    public string GameId { get; } = gameId;
}
