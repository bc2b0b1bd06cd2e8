namespace Velmora;

/// <summary>The conversation with one partner, as it is listed.</summary>
public sealed class ChatSummary(string recipientId, PlayerManager players)
{
    public string recipientId { get; } = recipientId;
    public ChatCompactMessage lastMessage { get; set; }
    public Player? recipient => players.Get(recipientId);

    /// <summary>Of two that cross, the later one is the last.</summary>
    public void Add(ChatCompactMessage message)
    {
        if (message.ts >= lastMessage.ts)
            lastMessage = message;
    }

    /// <summary>How many messages of the partner are unread. The partner's record keeps the number.</summary>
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
