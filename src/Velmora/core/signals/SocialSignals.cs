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
    public ChatCompactMessage ccm;

    /// <summary>The same object that the conversation stores.</summary>
    public ChatMessage message = null!;
}

[Signal]
public sealed class ChatMessagesLoadedSignal
{
    public string recipientId = "";

    /// <summary>These messages are older than those already shown.</summary>
    public bool isUpdate;

    /// <summary>Newest first. Empty if there are no more messages.</summary>
    public List<ChatMessage> messages = [];

    /// <summary>The server did not reply, so the list is empty.</summary>
    public bool failed;
}

[Signal]
public sealed class ChatListLoadedSignal
{
    public List<ChatSummary> summaries = [];

    /// <summary>The server did not reply, so the list contains earlier data, if any.</summary>
    public bool failed;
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

/// <summary>The player has commented on a game. The comment counters are already updated.</summary>
[Signal]
public sealed class CommentAddedSignal(string gameId)
{
    public string GameId { get; } = gameId;
}
