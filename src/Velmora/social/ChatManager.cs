/*
 * Sends chat messages and tells whether the local player has unlocked chat. SendChatMessage cannot
 * be awaited by its callers; success reaches the program as ChatSentSignal, a failure only the
 * log.
 */
namespace Velmora;

/// <summary>Messages between two players.</summary>
[Service]
public sealed class ChatManager
{
    [Inject] private readonly ILocalUser _localUser = null!;
    [Inject] private readonly Config _config = null!;
    [Inject] private readonly IService _service = null!;
    [Inject] private readonly SignalBus _signalBus = null!;
    [Inject] private readonly ClientAnalytics _analytics = null!;
    [Inject] private readonly Lazy<PingPongManager> _duels = null!;

    /// <summary>The player's level is high enough.</summary>
    public bool IsChatAvailable => _localUser.iq >= _config.iqToUnlockSocialFeatures;

    /// <param name="type">What kind of message it is, for analytics.</param>
    public async void SendChatMessage(string recipientId, string message, string type, string info)
    {
        // An empty message ends here, without an event or a request.
        if (message.Length == 0) return;
        // Sent before the request, so the event also counts messages that the server then refuses.
        // Without a relationship to the recipient, relationshipId is null.
        _analytics.SendEvent("chat", new()
        {
            ["kind"] = type,
            ["info"] = info,
            ["messageLength"] = message.Length,
            ["relationshipId"] = _duels.Value.GetRelationshipByOpponent(recipientId)?.RelationshipId,
            ["otherUserID"] = recipientId,
        });
        var reply = await _service.Ask(new LogEventRequest_ChatRequest().Set_action("Send").Set_recipientId(recipientId).Set_text(message));
        if (reply is { HasErrors: false })
            _signalBus.Fire(new ChatSentSignal { recipientId = recipientId, message = message, kind = type });
        else
            Log.Error("ChatRequest Error: " + reply?.JSONString);
    }
}
