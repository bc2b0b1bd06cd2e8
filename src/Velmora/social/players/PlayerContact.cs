namespace Velmora;

/// <summary>Opens the conversation with a player, or the popup to block them. Shows why if a player cannot be written to.</summary>
[Service(InMainScene = true)]
public sealed class PlayerContact(DisplayManager displayManager, ChatManager chatManager, ILocalUser localUser)
{
    public void Chat(IPlayer? player)
    {
        // If the player has just reached a level, its celebration comes first.
        if (!localUser.newIQ)
            Open(player, null);
    }

    public void Gift(IPlayer? player) => Open(player, chat => chat.OpenEmojiToaster(openEmoji: false));

    public void Share(IPlayer player, MinigameDetails game) => Open(player, chat => chat.ShareMiniGameInChat(game));

    /// <param name="arrived">Runs when the conversation is open.</param>
    private void Open(IPlayer? player, Action<ChatPanel>? arrived)
    {
        if (IsChatAvailable(player))
            displayManager.PushGeneric<ChatPanel>(completion: chat => arrived?.Invoke(chat!)).SetChatTarget(player!.velmoraID);
    }

    public void Block(IPlayer? player)
    {
        if (player != null)
            displayManager.OpenAbove<ChatBlockerPopup>().Player = player;
    }

    /// <summary>Returns whether the player can be written to, and shows the reason if not.</summary>
    public bool IsChatAvailable(IPlayer? player)
    {
        if (player == null)
            return false;
        if (player.isBot)
            displayManager.OpenAbove<BotsNoChatPopup>().Bot = player;
        else if (player.IsChatGeneralBlocked)
            Block(player);
        else if (!chatManager.IsChatAvailable)
            displayManager.OpenAbove<ChatUnavailablePopup>();
        else
            return true;
        return false;
    }
}
