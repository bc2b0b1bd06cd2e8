/*
 * Holds the id of the chat partner, null until SetChatTarget runs.
 */
namespace Velmora;

[Screen("Social")]
public sealed class ChatPanel : AppPanel
{
    /// <summary>The player written to.</summary>
    public string? ChatTarget { get; private set; }

    public void SetChatTarget(string playerId) => ChatTarget = playerId;
}
