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

    /// <summary>The same as the conversation keeps it.</summary>
    public ChatMessage message = null!;
}

[Signal]
public sealed class ChatMessagesLoadedSignal
{
    public string recipientId = "";

    /// <summary>True when these are older messages than those that were shown.</summary>
    public bool isUpdate;

    /// <summary>The newest first; empty when there are none, or no older ones.</summary>
    public List<ChatMessage> messages = [];

    /// <summary>No answer could be had; then there are no messages here.</summary>
    public bool failed;
}

[Signal]
public sealed class ChatListLoadedSignal
{
    public List<ChatSummary> summaries = [];

    /// <summary>No answer could be had: these are the old ones, if there are any.</summary>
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

/// <summary>The local player has said something about a game; its counters know already.</summary>
[Signal]
public sealed class CommentAddedSignal(string gameId)
{
    public string GameId { get; } = gameId;
}
