namespace Velmora;

/// <summary>The conversation with one partner, as shown in the list.</summary>
public sealed class ChatSummary(string recipientId, PlayerManager players)
{
    public string recipientId { get; } = recipientId;
    public ChatCompactMessage lastMessage { get; set; }
    public Player? recipient => players.Get(recipientId);

    /// <summary>Updates the last message, unless the new one is older.</summary>
    public void Add(ChatCompactMessage message)
    {
        if (message.ts >= lastMessage.ts)
            lastMessage = message;
    }

    /// <summary>Number of unread messages from the partner. It is stored in the partner's record.</summary>
    public int newMessages
    {
        get => recipient?.newMessageCount ?? 0;
        set
        {
            if (recipient is { } player)
                player.newMessageCount = value;
        }
    }
}
